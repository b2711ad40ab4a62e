/*
 * Fills the card lists of the sample people. Current cards are written out per person as `Told`
 * entries with ages instead of timestamps, and older finished ones are kept in a shorter tuple
 * form. The `story` step goes through `lists`, puts a person's history before the current cards
 * and hands each card to `told`, which works out the real times and calls `addCard`. Customer and
 * article ids come from the other seeds, so those records and these cards stay matched.
 */
import { cardButtons, cardObjects, cardStates, cardTitles } from '../../contract/messages'
import { payoutHours } from '../../contract/money'
import { after, before, type Duration } from '../core/clock'
import { otherApp } from '../records/messages/otherApps'
import { pathOf } from '../records/messages/pagePaths'
import { addCard, type NewCard } from '../records/messages/processingCards'
import { triggers } from '../records/customers/scripts'
import { customerIds } from './customers'
import { people } from './people'
import { science } from './scienceArticles'
import { story } from './story'

/**
 * Ties the keys of `lists` and `finished` to `people`, so a card for an unknown person does not
 * compile.
 */
type Name = keyof typeof people

/**
 * A card as it is written here. The three time fields are taken out of `NewCard` because `told`
 * computes them from the ages below. Set at most one of `due` and `missed`: with both, `due` wins,
 * and with neither the card has no end time.
 */
interface Told extends Omit<NewCard, 'task_start_time' | 'task_end_time' | 'completion_time'> {
  /**
   * How long ago the card arrived; this becomes its start time.
   */
  came: Duration
  /** How long it still has time. */
  due?: Duration
  /** How long its time has been over. */
  missed?: Duration
  /**
   * How long ago it was finished, so it should not be longer than `came`. Setting it also puts the
   * card in the done state.
   */
  done?: Duration
}

/**
 * The name includes the folder below `images` but not the extension, as in 'pages_mine/kf'.
 */
const icon = (name: string) => `/static/images/${name}.png`
const json = JSON.stringify

/**
 * Shared fields for cards about a customer. Entries spread this first so that their own fields can
 * replace it, as the card about 孙悦 does with an empty `button_path`.
 */
const customer = {
  profile_picture: icon('pages_circle/avatar_1'),
  task_object: cardObjects.customer,
  button_type: '3',
  button_path: '/pages/tabBar/message/index',
}
/**
 * Builds the parameters as JSON text, because the card stores a string: 'Product' with `language:
 * 1` gives {"pop_flag":"Product","language":1}.
 */
const popup = (flag: string, more = {}) => json({ pop_flag: flag, ...more })

/**
 * Covers cards with a deadline, without one, and already finished. The first card's
 * `help_article_id` is the fixed id of the lesson 种草视频发布教程 in the course seed, so change both
 * together. The text on withdrawals takes its hours from `payoutHours` and follows the contract
 * when that changes.
 */
const talent: Told[] = [
  {
    came: '40m',
    due: '10h',
    title: '今晚前发布一条种草视频',
    task_content: '“轻语”蓝牙耳机的试用视频还差3条。拍好后发布到抖音，带上话题#通勤好物。',
    profile_picture: icon('pages_mine/iconDouyin'),
    button_name: '去发布',
    button_path: otherApp('snssdk1128://', 'com.ss.android.ugc.aweme'),
    front_end_parameters: json({ progress_bar: 1, under_num: 2, stop_num: 5 }),
    show_help: 1,
    help_article_id: '1780000000000040001',
  },
  {
    came: '3h',
    due: '3d',
    title: '任务大厅上新了',
    task_content: '取名、打卡、转发……每个只要几分钟，审核通过后酬劳转入您的余额。',
    profile_picture: icon('pages_mine/rw'),
    button_name: '去看看',
    button_path: '/pages_dodadev/task/taskHall/index',
  },
  {
    came: '6h',
    due: '18h',
    title: '领取您的达人礼包',
    task_content: '连续3周按时完成工作，送您一份达人礼包。在小程序里填好地址，免费寄到家。',
    profile_picture: icon('employees/visit_icon_04'),
    button_name: '去领取',
    button_type: '4',
    button_path: 'pages/gift/index?_envVersion=release&from=card',
  },
  {
    came: '1d',
    title: '带货素材已更新',
    task_content: '本周主推的5款好物新增了脚本和原始视频，直接下载剪辑，省下一半拍摄时间。',
    profile_picture: icon('employees/visit_icon_08'),
    button_name: '领取素材',
    button_path: '/pages_savemoney/mall/product/claimMaterial',
  },
  {
    came: '2d',
    title: '周末也能提现',
    task_content: `提现到支付宝预计${payoutHours.alipay}小时内到账，提现到银行卡预计${payoutHours.bankCard}小时内到账，周末也一样。`,
  },
  {
    came: '5d',
    done: '4d',
    title: '反馈寄样商品的使用感受',
    task_content: '您收到的保温杯用得怎么样？写下三句话，商家会根据反馈安排下一批寄样。',
    profile_picture: icon('employees/visit_icon_09'),
  },
]

/**
 * The first card has no `button_path`. It carries an interface path and its parameters instead,
 * and the parameters are JSON text even when there is nothing to pass, hence '{}'.
 */
const merchant: Told[] = [
  {
    came: '2h',
    title: '把未读通知全部标为已读',
    task_content: '您有几条通知还没有看过。都处理好了的话，可以在这里一次标为已读。',
    profile_picture: icon('employees/visit_icon_08'),
    button_name: cardButtons.confirm,
    trigger_interface_button: '/sms/clear/unread',
    trigger_interface_parameters_button: '{}',
  },
  {
    came: '8h',
    title: '设置常用语，回复快一倍',
    task_content: '达人常问“什么时候结算”“样品怎么寄”。把答案存成常用语，点一下就能回复。',
    profile_picture: icon('pages_mine/helpFeedback'),
    button_name: '去设置',
    button_path: '/pages_message/usefulExpressions/quickReplyList',
  },
  {
    came: '4d',
    done: '3d',
    title: '补充营业执照信息',
    task_content: '营业执照的有效期已经更新，感谢您的配合。',
    profile_picture: icon('employees/visit_icon_03'),
  },
]

/**
 * The health review takes its title and button label from the contract instead of spelling them
 * out, so they stay equal to the shared constants. Its details travel as JSON text in
 * `interface_parameter_transmission`.
 */
const agent: Told[] = [
  {
    came: '15m',
    due: '5h',
    title: cardTitles.healthReview,
    task_content: '客户王女士上传了家人的睡眠改善记录，请核对姓名、电话和健康状况，今天下班前给出结果。',
    profile_picture: icon('employees/visit_icon_02'),
    button_name: cardButtons.review,
    button_type: '3',
    button_path: '/pages/tabBar/message/index',
    interface_parameter_transmission: json({
      customer_name: '静静的湖',
      shared_name: '王静',
      shared_phone: '13900000021',
      relationship: '母亲',
      health_status: '入睡困难，夜里常醒',
      unique_id: '1780000000000090001',
    }),
  },
  {
    came: '3h',
    title: '给投诉用户回个电话',
    task_content: '达人刘先生反映酬劳少了12元，已核实并补发。请电话告知处理结果，通话后到客服中心登记。',
    profile_picture: icon('pages_mine/kf'),
    trigger_id: '2121133826692165634',
    front_end_parameters: json({ customer_phone: '139-0000-0022' }),
    button_name: '去登记',
    button_path: '/pages_mine/customerServiceCenter/customerServiceCenter',
  },
  {
    came: '9h',
    title: '企业微信里有新的客户消息',
    task_content: '3位客户在企业微信给您留言，请尽快回复。',
    profile_picture: icon('my/wx'),
    button_name: '去回复',
    button_path: '/pages_function/office/assetAnalysis/toolbox',
  },
  {
    came: '2d',
    title: '上月客服结算单已出',
    task_content: '每一笔结算都在明细里，可以逐笔核对。',
    profile_picture: icon('employees/visit_icon_06'),
    button_name: '查看明细',
    button_path: '/pages_mine/customerServiceCenter/customerServiceSettlementDetails',
  },
  {
    came: '6d',
    done: '5d',
    title: '学习新版投诉处理规范',
    task_content: '高级投诉须在48小时内给出结果，处罚前先联系双方核实。',
    profile_picture: icon('pages_mine/video_rule'),
  },
]

/**
 * The only list with a missed card: the one about 郑雪 came 3 days ago and ran out 1 day ago, so its
 * end time lies in the past and it has no completion time. Cards about customers take their ids
 * from `customerIds`, and the article card builds its path from `science`.
 */
const partner: Told[] = [
  {
    ...customer,
    came: '2h',
    due: '8h',
    title: '邀请李强评价蛋白粉',
    task_content: '李强的蛋白粉已经用了两周，请他打个分，并上传聊天截图。',
    button_name: '去评价',
    trigger_id: triggers.evaluation,
    front_end_parameters: popup('Product', { language: 1 }),
    interface_parameter_transmission: json({
      customer_id: customerIds.liqiang,
      product_id: '1780000000000060001',
      product_name: '乳清蛋白粉',
    }),
  },
  {
    came: '5h',
    due: '28h',
    title: '发布今天的朋友圈素材',
    task_content: '“肠道养护”科普文章已经准备好，创建后到企业微信一键发布给您的客户。',
    profile_picture: icon('my/wx'),
    button_name: '去创建',
    button_path: otherApp('wxwork://', 'com.tencent.wework', { type: 1 }),
    result_verification_method: '2',
    interface_parameter_transmission: json({
      popular_science_id: '1780000000000070001',
      staff_id: people.partner.staffId,
    }),
  },
  {
    came: '10h',
    title: '上传推广截图',
    task_content: '把昨天群发后的聊天截图传上来，让平台看到客户怎么说。',
    profile_picture: icon('employees/visit_icon_05'),
    button_name: '去上传',
    button_type: '3',
    button_path: '/pages/tabBar/message/index',
    front_end_parameters: popup('General'),
  },
  {
    came: '4d',
    title: '整理一下您的客户来源',
    task_content: '邀请、认领和分配来的客户都在一张表里，看看哪种方式最适合您。',
    profile_picture: icon('employees/visit_icon_08'),
    button_name: '去看看',
    button_path: '/pages_circle/claimCustomerList',
  },
  {
    came: '5d',
    title: '老客户为您带来了新朋友',
    task_content: '两位老客户邀请的朋友已经注册，打个招呼，让他们知道您在。',
    profile_picture: icon('pages_circle/circle_card_02'),
    button_name: '看看是谁',
    button_path: '/pages_circle/juniorFission',
  },
  {
    came: '6d',
    title: '先读一遍再转给客户',
    task_content: '新的科普文章讲早餐后喝什么好。读完再转发，客户问起来您就能答上。',
    profile_picture: icon('employees/visit_icon_08'),
    button_name: '读文章',
    button_path: pathOf(['popularScienceDetails', { detailId: science.goods, id: science.article }]),
  },
  {
    ...customer,
    came: '1d',
    done: '2h',
    title: '回访客户孙悦',
    task_content: '孙悦反馈包装有破损，已补发。她对处理速度很满意。',
    button_path: '',
    interface_parameter_transmission: json({ customer_id: customerIds.sunyue }),
  },
  {
    ...customer,
    came: '3d',
    missed: '1d',
    title: '提醒郑雪按时服用',
    task_content: '郑雪的维生素C已经到货，请告诉她每天一片、随餐服用。',
    button_name: '去跟进',
    trigger_id: triggers.newcomer,
    front_end_parameters: popup('FollowUp', { language: 1 }),
    interface_parameter_transmission: json({ customer_id: customerIds.zhengxue }),
  },
  {
    came: '4d',
    done: '3d',
    title: '客户反馈了一个问题',
    task_content: '客户反映订单少发了一件赠品，已经补寄。点“查看详情”可以看到完整的反馈。',
    profile_picture: icon('pages_mine/helpFeedback'),
    button_path: '/pages_message/feedbackDetails',
    front_end_parameters: json({
      problem_type: '商品问题',
      problem_suggestion: '少了一件赠品 & 外包装有压痕 #急',
      images: '',
      order_sn: 'T20260001',
      goods_name: '益生菌固体饮料',
      contact_info: '13900000023',
    }),
  },
]

/** What else they have finished lately. */
const finished: Partial<Record<Name, [came: Duration, done: Duration, title: string, content: string][]>> = {
  talent: [
    ['7d', '6d', '完善个人简历', '简历完整度已达到100%，商家会优先看到您。'],
    ['9d', '9d', '提交耳机试用初稿', '初稿已通过商家审核，可以开始正式拍摄。'],
    ['11d', '10d', '确认寄样地址', '样品已按您确认的地址寄出。'],
  ],
  merchant: [
    ['6d', '6d', '结算上周的酬劳', '12位达人的酬劳已经结算，感谢您准时付款。'],
    ['8d', '7d', '评价合作过的达人', '您的评价能帮助更多商家找到合适的人。'],
  ],
  agent: [
    ['4d', '4d', '处理3条用户举报', '3条举报均已核实处理，并告知了双方。'],
    ['8d', '8d', '完成昨日的入驻审核', '5家商家的入驻申请已全部审核。'],
  ],
  partner: [
    ['5d', '5d', '群发周末优惠', '优惠信息已送达86位客户。'],
    ['7d', '6d', '更新客户标签', '本周新增的12位客户都已分好类。'],
    ['9d', '9d', '领取合伙人课程', '课程已放进您的学堂，随时可以学习。'],
  ],
}

/**
 * The keys decide who gets cards at all; a name found only in `finished` would be passed over.
 * `nameless` has an empty list and no finished entries, so it ends up with no cards, not even the
 * welcome.
 */
const lists: Partial<Record<Name, Told[]>> = { talent, merchant, agent, partner, nameless: [] }

/** Whoever has been here for long has the beginner's cards behind them. */
const welcome: Told = {
  came: '100d',
  done: '100d',
  beginner: 1,
  title: '欢迎加入Tarvo合伙',
  task_content: '这里会告诉您接下来该做什么，做完的消息会移到下方。',
}

/**
 * Takes the four ages out of the entry so that only real card fields reach `addCard`, then turns
 * them into times. A card with `came` '5d' and `done` '4d' starts 5 days ago, is completed 4 days
 * ago and has a null end. Without `done`, neither the completion time nor the state is passed.
 */
function told(name: Name, { came, due, missed, done, ...card }: Told) {
  addCard(people[name].id, {
    ...card,
    task_start_time: before(came),
    task_end_time: due ? after(due) : missed ? before(missed) : null,
    ...(done && { completion_time: before(done), task_state: cardStates.done }),
  })
}

story(() => {
  // `Object.keys` returns plain strings, so the cast is needed to index `people` and `finished`.
  for (const name of Object.keys(lists) as Name[]) {
    // Turns the short tuples into the shape `told` expects; for someone without finished entries
    // this stays undefined.
    const last = finished[name]?.map(([came, done, title, task_content]) => ({ came, done, title, task_content }))
    // The welcome card comes only with a history, so the two are added or left out together.
    const history = last ? [welcome, ...last] : []
    // History goes in first, then the current cards. The talent gets ten: the welcome, three
    // finished and six from the list.
    for (const card of [...history, ...(lists[name] ?? [])]) told(name, card)
  }
})
