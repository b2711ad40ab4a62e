/*
 * Takes in the disputes that talents and merchants file about each other, and shows merchants the
 * complaints of a task. Both filing requests end in complain, which finds out the caller's side
 * and checks the work, earlier filings and room. Only then does it write the work order, give it
 * to an agent, tell those concerned and, for a complaint, hold the work. What becomes of a
 * complaint later is up to its life in complaintLife, which the withdrawal here asks. Closing an
 * account waits for the disputes about its owner.
 */
import {
  complaintRequests,
  disputeKinds as kinds,
  disputeLimits,
  taskComplaintStates as standings,
  type TaskComplaint,
  type TaskComplaintForm,
} from '../../../contract/disputes/complaints'
import { complaintStates } from '../../../contract/disputes/workOrders'
import { withMerchant } from '../../../contract/tasks/takes'
import type { Caller } from '../../core/caller'
import { before } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse, refuseUnknown } from '../../core/endpoint'
import { owned } from '../../core/owned'
import { needed, page, text, whole } from '../../core/read'
import { needRoom } from '../../core/room'
import { addressesOf } from '../files/addresses'
import { whenClosing } from '../people/closing'
import { hasBeenPaid, patience, talentName, wasCompensated, withdrawn, type Take } from '../tasks/takes'
import { findTask, isPublic } from '../tasks/tasks'
import { assign } from './assignment'
import { complaints, holdWork } from './complaintLife'
import { repliesTo } from './dialogue'
import { answerButton, tell } from './notices'
import { addOrder, findOrder, type StoredOrder } from './workOrders'

/** How talents and merchants turn to the platform about each other. */

const bySide = { talent: 0, merchant: 1 }

const mostPictures = 6
const longest = disputeLimits.explain

/** What follows from them, the staff's proposals and appeals, always finds room. */
const open = {
  of: 'user_id',
  where: 'end_time IS NULL',
  most: 50,
  full: '您有50个投诉或举报还在处理，请等结果出来再提交。',
}

const filedBy = owned<{ id: string }>('complaints', 'user_id')

/** The merchant still lets the talent's work wait for its pay. */
const wasInVain = `EXISTS (SELECT 1 FROM takes WHERE takes.id = take_id AND status IN (${withMerchant.join()})
  AND feedback_time <= ? AND NOT ${hasBeenPaid})`

/** So often talents can complain about the same work in any case, and then only while all was in vain. */
const mostComplaints = 3
/**
 * Judges one earlier complaint. While that is open its end_time is NULL, so this can't be true,
 * and filed lets it block another. With two filed, a third can follow once the wait is over; after
 * three, only while wasInVain holds. The question marks stand for the end of the wait, first for
 * end_time and then for feedback_time, so filed passes that moment twice.
 */
const mayComplainAgain = `delivery_type = ${kinds.complaint} AND type = ${bySide.talent} AND end_time <= ?
  AND NOT EXISTS (SELECT 1 FROM takes WHERE takes.id = take_id AND ${wasCompensated})
  AND (${wasInVain} OR ${mostComplaints} >
    (SELECT count(*) FROM mine AS others WHERE others.task_id = mine.task_id AND others.delivery_type = mine.delivery_type))`

/** Once about each, but talents can complain again once that is long over. */
const filed = (caller: Caller, taskId: unknown, about: string, kind: number) =>
  filedBy.of(caller).all(
    `SELECT id FROM mine
     WHERE task_id = ? AND ? IN ('', complaint_id) AND delivery_type = ?
       AND NOT coalesce(${mayComplainAgain}, 0)`,
    text(taskId),
    about,
    kind,
    before(patience),
    before(patience),
  ).length > 0

// True means that nothing filed earlier stands in the way.
endpoint(
  'GET /complaints/getRepetitionData',
  { for: 'user' },
  (caller, sent) => !filed(caller, sent.task_id, text(sent.complaint_id), whole(sent.delivery_type)),
)

/** The work that the complaint is about; a talent can also report a task that they haven't taken. */
const takeBetween = (taskId: string, talentId: string) =>
  db.one<Take>(
    `SELECT * FROM takes WHERE task_id = ? AND user_id = ? AND status <> ${withdrawn} ORDER BY id DESC LIMIT 1`,
    taskId,
    talentId,
  )

/**
 * Said of a task that doesn't exist as well as of one that isn't open to the caller, so the answer
 * doesn't tell them apart.
 */
const missing = '没有找到这项工作，请返回后重试。'

/** Whom a report is about learns of it only once it is decided. */
function announce(order: StoredOrder) {
  // Here complaint_id is the user whom the order is about, not the id of a complaint.
  const { user_id: by, complaint_id: about } = order
  if (order.delivery_type === kinds.report)
    return tell(order, by, '举报已提交', '的举报已提交，客服会尽快核实，有结果后通知您。')
  const door = { ...answerButton(order, by), button_name: '查看进度' }
  tell(order, by, '投诉已提交', '的投诉已提交，客服会尽快处理，您可以随时查看进度。', door)
  const title = order.type === bySide.talent ? `${talentName(by)}投诉了您` : '商家投诉了您'
  const said = '的投诉已转给客服。处理期间，这项工作和酬劳结算会暂停，您可以在详情中说明情况。'
  tell(order, about, title, said, answerButton(order, about))
}

export function complain(
  caller: Caller,
  sent: { readonly [Field in keyof TaskComplaintForm]?: unknown },
): TaskComplaintForm {
  const task = findTask(text(sent.task_id)) ?? refuse(missing)
  const isMerchant = task.merchant_id === caller.id
  // A merchant has to name the talent, while a talent's other side is the task's merchant,
  // whatever was sent.
  const about = isMerchant ? text(sent.complaint_id) : task.merchant_id
  const kind = whole(sent.delivery_type)
  if (kind !== kinds.complaint && (kind !== kinds.report || isMerchant)) refuseUnknown()
  const take = takeBetween(task.id, isMerchant ? about : caller.id)
  // Without a take only a report gets past this line and the next, and only on a public task.
  if (!take && !isPublic(task)) refuse(missing)
  if (kind === kinds.complaint && !take) refuse('只有参与该工作的双方可以投诉。')
  if (filed(caller, task.id, about, kind)) refuse(kind === kinds.report ? '您已经举报过了' : '您已经投诉过了')
  const explain = needed(sent.explain, '补充说明不能为空！')
  if (explain.length > longest) refuse(`补充说明最多${longest}个字。`)
  needRoom('complaints', open, caller.id)
  const complaint = addOrder({
    user_id: caller.id,
    complaint_id: about,
    delivery_type: kind,
    task_id: task.id,
    reason_for_complaint: text(sent.reason_for_complaint) || null,
    explain,
    picture: addressesOf(sent.picture, mostPictures).join(),
    type: isMerchant ? bySide.merchant : bySide.talent,
  })
  // Stays NULL for a report on a task that the talent hasn't taken. letWorkGoOn later finds the
  // held work by it.
  db.update('complaints', complaint.id, { take_id: take?.id ?? null })
  assign(complaint)
  // Read anew, since the work and the agent were written after the order was added.
  announce(findOrder(complaint.id)!)
  // A complaint without a take was refused above. Where the other side's complaint already holds
  // the work, holdWork leaves it as it is.
  if (kind === kinds.complaint) holdWork(take!.id)
  return complaint
}

endpoint(
  'POST /complaints/saveComplaint',
  { for: 'user', most: 20, long: { explain: longest, picture: 3000 } },
  complain,
)

endpoint(
  'GET /common/tasks/complaint',
  { for: 'user', long: { content: longest, attachmentUrl: 3000 } },
  (caller, sent) => {
    if (!text(sent.taskId) || !text(sent.userId)) refuse('请从工作详情中选择要投诉的达人。')
    complain(caller, {
      task_id: sent.taskId,
      complaint_id: sent.userId,
      delivery_type: kinds.complaint,
      explain: sent.content,
      picture: sent.attachmentUrl,
    })
    return null
  },
)

/** Customer service has been given the work order when it was filed. */
endpoint('GET /customer/service/uin/id/add', { for: 'user' }, () => null)

// The status only has to be a known one; whichever it is, the complaint is withdrawn. Its life
// allows that to the filer alone, and no longer once a proposal lies with senior staff.
endpoint('GET /common/tasks/changeTaskComplaintStatus', { for: 'user' }, (caller, sent) => {
  const { id } = findOrder(text(sent.complaintId)) ?? refuse('没有找到这条投诉，请返回后重试。')
  if (!Object.values<number>(complaintRequests).includes(whole(sent.status))) refuseUnknown()
  complaints.ask(caller, id, 'withdraw')
  return null
})

type Read = StoredOrder & { realname: string; photo: string }

/**
 * Whether it has ended is looked at first. The comparison after that relies on the states before a
 * proposal having lower numbers than proposed.
 */
function readByMerchant({ id, type, photo, realname, ...order }: Read): TaskComplaint {
  return {
    id,
    time: order.create_time,
    complaintContent: order.explain,
    attachment: order.picture,
    type: type === bySide.talent ? 2 : 1,
    status: order.end_time
      ? standings.ended
      : order.complaint_status < complaintStates.proposed
        ? standings.open
        : standings.withSeniors,
    avatar: photo,
    nickname: realname,
    childPage: { records: repliesTo(id) },
  }
}

/** What the merchant and the talents of a task have against each other. */
export function complaintsIn(taskId: string, sent: { pageNo?: unknown; pageSize?: unknown }) {
  // Whichever side filed, the join finds the talent, whose name and photo are shown. Reports are
  // left out, so the merchant doesn't learn of them here.
  const found = page<Read>(
    sent,
    `SELECT complaints.*, realname, photo FROM complaints
       JOIN users ON users.id = iif(type = ${bySide.talent}, complaints.user_id, complaint_id)
       JOIN staff ON staff.id = staff_id
     WHERE task_id = ? AND delivery_type = ${kinds.complaint} ORDER BY complaints.id DESC`,
    taskId,
  )
  return { ...found, records: found.records.map(readByMerchant) }
}

/** Nobody escapes a decision by closing their account. */
whenClosing(({ id }) => {
  // Proposals to senior staff have a parent and are skipped: the complaint they came from stays
  // open until they are decided, and blocks the closing itself. Having filed a dispute doesn't
  // keep anybody from closing their account here.
  const open = 'SELECT 1 FROM complaints WHERE complaint_id = ? AND end_time IS NULL AND parent_id IS NULL LIMIT 1'
  if (db.one(open, id)) refuse('您还有未处理完的投诉或举报，请处理完后再注销。')
})
