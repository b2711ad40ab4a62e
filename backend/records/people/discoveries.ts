import { today } from '../../core/clock'
import { db } from '../../core/database'
import { standingCard } from '../messages/processingCards'

/** Pages that are worth knowing and that nothing else leads to. Their cards stay in the list, so each is found again. */
const pages = [
  {
    about: 'ranking',
    title: '看看谁的收入涨得最快',
    task_content: '收入排行榜每天更新。看看全国和您所在的城市里，谁走在最前面。',
    profile_picture: '/static/images/employees/visit_icon_07.png',
    button_name: '看排行榜',
    button_path: '/pages/tabBar/rankPage',
  },
  {
    about: 'levels',
    title: '等级越高，能接的工作越多',
    task_content: '完成新手任务和工作就能升级。看看下一级还差什么，每一级又有哪些权益。',
    profile_picture: '/static/images/pages_mine/rw.png',
    button_name: '看等级规则',
    button_path: '/pages_mine/vipLevel/index',
  },
  {
    about: 'pointsTasks',
    title: '几分钟就能做完的小任务',
    task_content: '打卡、转发、提建议……任务大厅里的小任务人人能做，审核通过就有报酬。',
    profile_picture: '/static/images/pages_mine/rw.png',
    button_name: '去任务大厅',
    button_path: '/pages_dodadev/task/taskHall/index',
  },
  {
    about: 'invitation',
    title: '邀请好友一起来赚钱',
    task_content: '把您的邀请码发给好友，TA注册后会出现在“我的好友”里。',
    profile_picture: '/static/images/pages_circle/circle_card_02.png',
    button_name: '去邀请',
    button_path: '/pages_mine/inviteFriends/index',
  },
  {
    about: 'goods',
    title: '为好物拍素材，也能赚钱',
    task_content: '领一份样品，拍下照片和视频。审核通过后有报酬，样品的价格也会返还。',
    profile_picture: '/static/images/employees/visit_icon_10.png',
    button_name: '看看有哪些',
    button_path: '/pages_dodadev/newTaskType/sourceMaterialTask?type=1&title=原始素材任务',
  },
  {
    about: 'media',
    title: '管理您的自媒体账号',
    task_content: '绑定微信和各平台的账号，看看自己的影响力，也是升级的条件之一。',
    profile_picture: '/static/images/pages_mine/iconDouyin.png',
    button_name: '去绑定',
    button_path: '/pages_mine/myMedia/index',
  },
  {
    about: 'square',
    title: '去广场看看短视频',
    task_content: '探店、拆箱、学摄影：上下滑动，看看其他达人最近在拍什么。',
    profile_picture: '/static/images/employees/visit_icon_04.png',
    button_name: '去广场',
    button_path: '/pages/tabBar/squareIndex',
  },
]

interface Known {
  about: string
  complete_status: number
  day: string
}

const isNewToday = (userId: string) =>
  !!db.one('SELECT 1 FROM users WHERE id = ? AND create_time >= ?', userId, today())

/** Whoever has this much to see to isn't sent sightseeing. The first steps have a card of their own, below. */
const isBusy = (userId: string) =>
  db.one<{ count: number }>(
    'SELECT count(*) AS count FROM processing_cards WHERE user_id = ? AND complete_status = 0 AND NOT beginner',
    userId,
  )!.count >= 5

/** Who is no longer new gets one at a time: the next comes on the day after the one before was opened. */
standingCard('discovery', ({ id }) => {
  const known = db.all<Known>(
    `SELECT about, complete_status, substr(coalesce(completion_time, ''), 1, 10) AS day
     FROM processing_cards WHERE user_id = ? AND kind = 'discovery'`,
    id,
  )
  const open = known.find((card) => !card.complete_status)
  const isNextDay = known.every(({ day }) => day < today())
  if (!open && (!isNextDay || isNewToday(id) || isBusy(id))) return
  const next = pages.find(({ about }) => (open ? open.about === about : !known.some((card) => card.about === about)))
  return next && { ...next, result_verification_method: '1' }
})

/** Whoever has left the first steps for later is reminded once they are no longer new. */
standingCard('firstSteps', ({ id }) => {
  const [first] = db.all<{ count: number; since: string }>(
    `SELECT count(*) AS count, min(task_start_time) AS since FROM processing_cards
     WHERE user_id = ? AND complete_status = 0 AND beginner`,
    id,
  )
  return (
    !!first?.count &&
    first.since < today() && {
      title: `新手任务还差${first.count}步`,
      task_content: '新手任务都收在一页里，全部完成后才能升级，领取更多工作。',
      profile_picture: '/static/images/pages_mine/video_rule.png',
      button_name: '打开清单',
      button_path: '/pages/tabBar/message/beginner-task',
    }
  )
})
