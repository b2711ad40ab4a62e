/*
 * Decides which two standing cards a user gets: one that points to a page they may not know, and
 * one that reminds them of unfinished first steps. The first goes through `pages` in order and
 * takes the first that concerns the caller, was not shown before and is not linked by another
 * card. What was shown, and when it was opened, is read from `processing_cards`, so nothing is
 * remembered here between calls. Both callbacks return the card, or something falsy where there is
 * none. The order of `pages` is therefore the order in which people discover them.
 */
import { promotionKinds } from '../../../contract/goods/promotion'
import { invitationTarget } from '../../../contract/partners/activation'
import { taskStates } from '../../../contract/tasks/tasks'
import type { Caller } from '../../core/caller'
import { before, today } from '../../core/clock'
import { db } from '../../core/database'
import { isSwitchedOn } from '../../core/operator'
import { isBoss } from '../boss/teams'
import { pathOf } from '../messages/pagePaths'
import { standingCard, type StandingCard } from '../messages/processingCards'
import { isPartner, partnerAccount } from '../partners/accounts'
import { hasSmallTasks } from '../tasks/pointsTasks'
import { takesCounted } from '../tasks/tasks'

interface Page extends StandingCard {
  /**
   * Recognises the page among the cards a user already has. It must be unique and stay the same:
   * under a new name, a page that was seen would come again.
   */
  about: string
  /** Whom it concerns, when that isn't everybody. */
  for?: (caller: Caller) => boolean
}

/**
 * The query needs exactly one placeholder, for the caller's id, and must end where a LIMIT can
 * follow.
 */
const has = (sql: string) => (caller: Caller) => !!db.one(`${sql} LIMIT 1`, caller.id)
const hasBroughtFriends = has(
  "SELECT 1 FROM customers WHERE partner_id = ? AND standing = 'kept' AND invited_by IS NOT NULL",
)
const knowsSmallTasks = has('SELECT 1 FROM points_proofs WHERE userid = ?')
/**
 * Not about the caller: it asks whether any approved and released task runs today and has a seat
 * left. With `employed_num` 5, four counted takes leave one and five leave none.
 */
const hasGoodsWork = () =>
  !!db.one(
    `SELECT 1 FROM tasks WHERE task_classification = '${promotionKinds.source}' AND task_status = ${taskStates.approved}
       AND release_time IS NOT NULL AND ? BETWEEN start_date AND end_date AND ${takesCounted.seats} < employed_num LIMIT 1`,
    today(),
  )
/**
 * Any such take counts, whatever became of it.
 */
const knowsGoodsWork = has('SELECT 1 FROM takes JOIN promotion_works ON take_id = takes.id WHERE user_id = ?')

/** Pages that are worth knowing and that nothing else leads to. Their cards stay in the list, so each is found again. */
const pages: Page[] = [
  {
    about: 'articles',
    for: isPartner,
    title: '客户常问的问题，都写成了文章',
    task_content: '睡眠、肠道、早餐……科普文章随时可以翻看，读完转给客户，问起来您就能答上。',
    profile_picture: '/static/images/pages_mine/video_rule.png',
    button_name: '看文章',
    button_path: '/pages_mine/popularScience/index',
  },
  {
    about: 'phrases',
    for: isPartner,
    title: '把常说的话存成常用语',
    task_content: '打招呼、介绍商品、约回访的话，写一次就存在这里，跟进客户时不用再想。',
    profile_picture: '/static/images/pages_mine/helpFeedback.png',
    button_name: '去设置',
    button_path: '/pages_message/usefulExpressions/quickReplyList',
  },
  {
    about: 'broughtFriends',
    for: hasBroughtFriends,
    title: '老客户为您带来了新朋友',
    task_content: '老客户邀请来的朋友都在一张表里。打个招呼，让他们知道您在。',
    profile_picture: '/static/images/pages_circle/circle_card_02.png',
    button_name: '看看是谁',
    button_path: '/pages_circle/juniorFission',
  },
  {
    about: 'teamLevels',
    for: ({ id }) => isBoss(id),
    title: '团队升级有新权益',
    task_content: '看看销售额满多少可以升级，能邀请几位成员，提成有多少。',
    profile_picture: '/static/images/pages_boss/hotBrand.png',
    button_name: '看规则',
    button_path: '/pages_boss/bossClassRule',
  },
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
    // Dropped as soon as the user has sent in a first proof, and held back while there are no
    // small tasks to find.
    for: (caller) => !knowsSmallTasks(caller) && hasSmallTasks(),
    title: '几分钟就能做完的小任务',
    task_content: '打卡、转发、提建议……任务大厅里的小任务人人能做，审核通过就有酬劳。',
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
    about: 'partnership',
    for: (caller) => !partnerAccount(caller),
    title: '成为合伙人，完成每月指标有保底补贴',
    task_content: `邀请${invitationTarget}位好友就能免费开通。看看合伙人做什么、每月能得多少。`,
    profile_picture: '/static/images/employees/visit_icon_07.png',
    button_name: '去了解',
    button_path: '/pages_mine/subsidy/subsidy-info',
  },
  {
    about: 'goods',
    // All three are needed: the switch is on, the user has never taken such work, and there is
    // some to take today. Otherwise the card would lead to an empty list or tell them nothing new.
    for: (caller) => isSwitchedOn() && !knowsGoodsWork(caller) && hasGoodsWork(),
    title: '为好物拍素材，也能赚钱',
    task_content: '先买一份样品，确认收货后拍下照片和视频。审核通过后有酬劳，样品的费用也会返还。',
    profile_picture: '/static/images/employees/visit_icon_10.png',
    button_name: '看看有哪些',
    button_path: pathOf(['sourceMaterialTask', { type: 1, title: '原始素材任务' }]),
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

/**
 * `day` is the date on which the card was completed, and empty while it is open.
 */
interface Known {
  about: string
  complete_status: number
  day: string
}

/**
 * The day itself is included: who registered today is new since today.
 */
const isNewSince = (userId: string, day: string) =>
  !!db.one('SELECT 1 FROM users WHERE id = ? AND create_time >= ?', userId, day)

/** Whoever has this much to see to isn't sent sightseeing every day. The first steps have a card of their own, below. */
const isBusy = (userId: string) =>
  db.one<{ count: number }>(
    'SELECT count(*) AS count FROM processing_cards WHERE user_id = ? AND complete_status = 0 AND NOT beginner',
    userId,
  )!.count >= 5

/** Another card leads there, or has done so. */
const isToldOtherwise = (userId: string, path: string) =>
  !!db.one(
    "SELECT 1 FROM processing_cards WHERE user_id = ? AND kind <> 'discovery' AND button_path = ? LIMIT 1",
    userId,
    path,
  )

/**
 * Who is no longer new gets one at a time: the next comes on the day after the one before was opened, and to busy people
 * a week after it.
 */
standingCard('discovery', (caller) => {
  const { id } = caller
  // The empty string for an open card sorts before every date, so it never looks like one
  // completed lately.
  const known = db.all<Known>(
    `SELECT about, complete_status, substr(coalesce(completion_time, ''), 1, 10) AS day
     FROM processing_cards WHERE user_id = ? AND kind = 'discovery'`,
    id,
  )
  const open = known.find((card) => !card.complete_status)
  // The last day that still counts as recent. For a card opened on the 10th, the next is due on
  // the 11th; with five or more open cards the 10th still counts on the 17th, and the next is due
  // on the 18th.
  const since = isBusy(id) ? before('7d').slice(0, 10) : today()
  // An open card skips the waiting and is looked up again below. Without one, a card completed
  // since that day or an account created since then means nothing yet.
  if (!open && (known.some(({ day }) => day >= since) || isNewSince(id, since))) return
  // While a card is open only its own page can match, so no second one joins it. Its conditions
  // are checked anew, though: once the user has become a partner, the open card about partnership
  // is no longer returned. Without an open card, the first page never shown wins.
  const next = pages.find(
    ({ about, button_path, for: concerns = () => true }) =>
      (open ? open.about === about : !known.some((card) => card.about === about)) &&
      concerns(caller) &&
      !isToldOtherwise(id, button_path!),
  )
  if (!next) return
  // `for` is a function and no part of the card. `about` stays in, since later calls recognise the
  // page by it.
  const { for: _whom, ...card } = next
  return { ...card, can_wait: 1, result_verification_method: '1' }
})

/** Whoever has left the first steps for later is reminded once they are no longer new. */
standingCard('firstSteps', ({ id }) => {
  // An aggregate gives a row even when nothing matches, with a count of 0 and `since` null.
  const [first] = db.all<{ count: number; since: string }>(
    `SELECT count(*) AS count, min(task_start_time) AS since FROM processing_cards
     WHERE user_id = ? AND complete_status = 0 AND beginner`,
    id,
  )
  // The count is checked first, as `since` is null without open steps. The times are compared as
  // text: a step begun yesterday sorts before today's date, one begun this morning after it. So
  // nobody is reminded on the day their earliest open step began.
  return (
    !!first?.count &&
    first.since < today() && {
      can_wait: 1,
      title: `新手任务还差${first.count}步`,
      task_content: '新手任务都收在一页里，全部完成后才能升级，领取更多工作。',
      profile_picture: '/static/images/pages_mine/video_rule.png',
      button_name: '打开清单',
      button_path: '/pages/tabBar/message/beginner-task',
    }
  )
})
