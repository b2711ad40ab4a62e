/*
 * Plays out reports and complaints between talents and the merchant, each stopped at a different
 * point, from just filed to decided by senior staff. The helper dispute files one and then runs
 * its later events, handing each the id that it finds again in the database. The events go through
 * the same ask, say and complain functions with the caller whose turn it is, so they have to be
 * listed in an order that the work order can follow. At the end come complaints about the platform
 * itself, which use functions of their own.
 */
import { disputeKinds as kinds } from '../../contract/disputes/complaints'
import { penaltyKinds, results, targets } from '../../contract/disputes/results'
import type { Caller } from '../core/caller'
import type { Duration } from '../core/clock'
import { db } from '../core/database'
import { complaints, seniorComplaints } from '../records/disputes/complaintLife'
import { complain } from '../records/disputes/complaints'
import { say } from '../records/disputes/dialogue'
import { appeals, reports } from '../records/disputes/reportLife'
import { findOrder, followUpOf } from '../records/disputes/workOrders'
import { answerComplaint, complainAboutPlatform } from '../records/people/platformComplaints'
import { people } from './people'
import { happened, story } from './story'
import { more, photos, workers } from './takes'
import { callerOf, taskIds } from './tasks'

/** What people have against each other: a work order in each state, for agents, for senior staff and for both sides. */

const { lin, chen, su, ma, he } = workers
const agent = () => callerOf(people.agent)
const senior = () => callerOf(people.senior)
const merchant = () => callerOf(people.merchant)
/**
 * People are passed as functions, so that the caller is looked up when an event runs and not while
 * the disputes are being listed.
 */
type Person = () => Caller

interface Filed {
  who: Person
  task: string
  kind: number
  about?: Person
  reason: string
  explain: string
  picture?: string
}

/**
 * Filer, task and kind together have to single out one row, so the same person can't file the same
 * kind twice on one task here. The row must exist already, because a missing one is not handled.
 */
const idOf = ({ who, task, kind }: Filed) =>
  db.one<{ id: string }>(
    'SELECT id FROM complaints WHERE user_id = ? AND task_id = ? AND delivery_type = ?',
    who().id,
    task,
    kind,
  )!.id

/** Somebody files something, and each of the events is told its id. */
function dispute(ago: Duration, filed: Filed, ...events: [ago: Duration, happens: (id: string) => unknown][]) {
  const { who, task, kind, about, reason, explain, picture = '' } = filed
  happened(ago, () =>
    complain(who(), {
      task_id: task,
      delivery_type: kind,
      reason_for_complaint: reason,
      explain,
      picture,
      complaint_id: about?.().id ?? '',
    }),
  )
  // The id is looked up inside the event, since the row is only there once the filing has run.
  // Each event therefore needs a shorter duration than the filing.
  for (const [ago, happens] of events) happened(ago, () => happens(idOf(filed)))
}

/**
 * Only a penalty carries a punishment list; for other results the spread adds nothing. The penalty
 * is always a stop to the merchant's withdrawals, with the value '3' unless another is given, such
 * as '7' for the scarf.
 */
const decision = (punishment_type: number, describes: string, violation_type = '', value = '3') => ({
  punishment_type,
  describes,
  ...(punishment_type === results.penalty && {
    punishment_list: [
      {
        target_punishment: targets.merchant,
        punishment_type: penaltyKinds.noWithdrawal,
        penalty_value: value,
        violation_type,
      },
    ],
  }),
})

/**
 * For reports only; complaints are taken up through their own object.
 */
const takenUp = (id: string) => reports.ask(agent(), id, 'take up')

dispute('3h', {
  who: su,
  task: taskIds.announcement,
  kind: kinds.report,
  reason: '索要个人信息',
  explain: '报名后商家让我提供身份证正反面照片，说是“备案”，工作说明里没有这一项。',
})
dispute(
  '26h',
  {
    who: ma,
    task: taskIds.visit,
    kind: kinds.report,
    reason: '私下交易',
    explain: '商家要求加微信，说私下转账可以多给20元。',
    picture: photos('note'),
  },
  ['20h', takenUp],
)
dispute(
  '38h',
  {
    who: he,
    task: taskIds.film,
    kind: kinds.report,
    reason: '要求缴纳押金',
    explain: '开拍前要求先交100元道具押金，说拍完退还。',
    picture: photos('palette', 'camera'),
  },
  ['36h', takenUp],
  [
    '30h',
    (id) =>
      reports.ask(
        agent(),
        id,
        'punish',
        decision(results.penalty, '聊天记录显示商家确实要求先付押金。', '要求缴纳押金'),
      ),
  ],
)
// Ends with the merchant's appeal, which nobody has decided yet.
dispute(
  '5d',
  {
    who: su,
    task: more.scarf,
    kind: kinds.report,
    reason: '虚假工作',
    explain: '围巾一直没有寄出，页面却写着“已发货”。',
  },
  ['110h', takenUp],
  [
    '4d',
    (id) =>
      reports.ask(agent(), id, 'punish', decision(results.penalty, '物流单号查询不到寄送记录。', '虚假工作', '7')),
  ],
  [
    '2d',
    (id) =>
      reports.ask(merchant(), id, 'appeal', { explain: '快递公司丢件，我们已经重新寄出，可以提供两张快递底单。' }),
  ],
)
// The full course of a report: punished, appealed and decided. The appeal is a work order of its
// own that follows the report, so the senior acts on the follow-up's id and not on the one handed
// to the event.
dispute(
  '12d',
  {
    who: chen,
    task: more.candle,
    kind: kinds.report,
    reason: '内容违法违规',
    explain: '蜡烛的宣传语用了“治疗失眠”，属于虚假宣传。',
  },
  [
    '11d',
    (id) => reports.ask(agent(), id, 'punish', decision(results.penalty, '宣传语中有医疗功效用语。', '内容违法违规')),
  ],
  [
    '10d',
    (id) => reports.ask(merchant(), id, 'appeal', { explain: '宣传语在举报前一天就已经改掉了，后台有修改记录。' }),
  ],
  [
    '9d',
    (id) =>
      appeals.ask(
        senior(),
        followUpOf(findOrder(id)!)!.id,
        'decide',
        decision(results.none, '核实修改记录属实，撤销处罚。'),
      ),
  ],
)
dispute(
  '9d',
  {
    who: lin,
    task: taskIds.live,
    kind: kinds.report,
    reason: '其他',
    explain: '直播时间和工作说明里写的不一样，临时改到了深夜。',
  },
  [
    '8d',
    (id) => reports.ask(agent(), id, 'acquit', decision(results.none, '商家提前一天通知了所有达人，并可以免责退出。')),
  ],
)

dispute('2h', {
  who: ma,
  task: more.coffee,
  kind: kinds.complaint,
  reason: '工作要求与描述不符',
  explain: '到店后才说要自带咖啡机，没法完成，结果算我超时失败。',
})
// Filed 72 hours ago, taken up at 70h, talked over at 60h and 58h, and with a penalty proposed at
// 48h that no senior has decided on.
dispute(
  '3d',
  {
    who: chen,
    task: taskIds.video,
    kind: kinds.complaint,
    reason: '未按约定结算',
    explain: '约定260元，只结算了180元，多次沟通没有回复。',
    picture: photos('storefront', 'coffee'),
  },
  ['70h', (id) => complaints.ask(agent(), id, 'take up')],
  ['60h', (id) => say(agent(), id, '您好，请补充一下当时约定金额的聊天截图。')],
  ['58h', (id) => say(chen(), id, '已经上传在投诉图片里了。')],
  [
    '2d',
    (id) =>
      complaints.ask(
        agent(),
        id,
        'propose',
        decision(results.penalty, '商家未按约定金额结算，建议暂停提现并补足差额。', '未按约定结算'),
      ),
  ],
)
// The other direction: the merchant complains about a talent, so about has to name her. The
// proposal to close creates the follow-up that the senior decides on a day later.
dispute(
  '10d',
  {
    who: merchant,
    about: lin,
    task: more.breakfast,
    kind: kinds.complaint,
    reason: '反馈内容不实',
    explain: '照片不是当天早上拍的，修改期限过了也没有补交。',
  },
  ['230h', (id) => say(agent(), id, '已收到投诉，正在联系达人核实。')],
  ['228h', (id) => say(lin(), id, '照片是当天拍的，原图里有拍摄时间。')],
  [
    '9d',
    (id) => complaints.ask(agent(), id, 'propose', decision(results.closed, '原图的拍摄时间与约定一致，申请关闭。')),
  ],
  [
    '8d',
    (id) =>
      seniorComplaints.ask(senior(), followUpOf(findOrder(id)!)!.id, 'decide', decision(results.closed, '同意关闭。')),
  ],
)

// The talent's complaint about the poster stands among the works.
happened('90h', () => {
  // Filed elsewhere, so it has to be there by 90 hours ago. The lookup reads only person, task and
  // kind; the empty texts just complete the type.
  const id = idOf({ who: lin, task: more.market, kind: kinds.complaint, reason: '', explain: '' })
  complaints.ask(agent(), id, 'take up')
  say(agent(), id, '您好，我们正在和商家核对改稿次数，请稍等。')
})

story(() => {
  const picture = photos('note')
  const { staffId } = people.talent
  // Carries the id from the first event to the answer two days later. The answer reads it inside
  // its callback, as it is still empty while the events are being registered.
  let answered = ''
  happened('23d', () => {
    answered = complainAboutPlatform(staffId, {
      complaint_type: 3,
      feedback_content: '希望收入明细可以按月导出，报税的时候用得上。',
      complaint_image: [picture],
    })
  })
  happened('21d', () => answerComplaint(answered, '感谢建议！按月导出已经排进下个版本，上线后会在公告里通知您。'))
  happened('5h', () =>
    complainAboutPlatform(staffId, {
      complaint_type: 2,
      feedback_content: '上周提现的30元到现在还没有到账，银行说没有收到。',
      complaint_image: [picture],
    }),
  )
})
