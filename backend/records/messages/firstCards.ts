import { pathOf } from './pagePaths'
import type { NewCard } from './processingCards'

/** What a newcomer finds on the message tab, the first step last: the newest card stands at the top. */
export const firstCards: NewCard[] = [
  {
    kind: 'firstWork',
    title: '找一份适合您的工作',
    profile_picture: '/static/images/pages_mine/rw.png',
    task_content:
      '短视频种草、试用测评、朋友圈分享……先看看有哪些工作正在招人，喜欢就报名，完成后按约定结算到您的余额。',
    button_name: '去看看',
    button_path: '/pages_dodadev/dodadevSearch/index',
  },
  {
    kind: 'realName',
    title: '完成实名认证',
    profile_picture: '/static/images/employees/visit_icon_02.png',
    task_content: '根据法律法规要求，收入提现前需要完成实名认证。只需姓名和身份证号，一分钟就好。',
    button_name: '去认证',
    button_path: pathOf(['cash-withdrawal-index', { form: 'realName' }]),
    result_verification_method: '2',
  },
  {
    kind: 'profile',
    title: '完善个人资料',
    profile_picture: '/static/images/employees/visit_icon_01.png',
    task_content: '填写性别和年龄，让别人认识您。商家更愿意录用资料完整的达人。',
    button_name: '去完善',
    button_path: pathOf(['personalInformationDetails', { titleNav: '我的信息' }]),
    result_verification_method: '2',
  },
  {
    title: '欢迎加入Tarvo合伙',
    task_content:
      '很高兴认识您！这里会告诉您接下来该做什么：每条消息都是一件小事，做完它就会移到下方的已处理消息里。先从完善资料开始吧。',
  },
]
