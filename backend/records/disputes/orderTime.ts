import { disputeKinds } from '../../../contract/disputes/complaints'
import { complaintStates, reportStates } from '../../../contract/disputes/workOrders'
import { after, afterWorkingDay, before, now } from '../../core/clock'
import { db } from '../../core/database'
import { whenDue } from '../../core/passing'
import { keepsWork } from '../people/service'
import { handOn } from './assignment'
import { holdEnds, letWorkGoOn } from './complaintLife'
import { askForAnswer, tellBoth } from './notices'
import { answerEnds, reminderOf, reports } from './reportLife'
import { findOrder, firstLineOf, isInHand, mostDaysInHand, type StoredOrder } from './workOrders'

/** What time alone does to work orders. Nothing waits for an agent who isn't there. */

/** Whoever has opened it and hasn't left keeps it for a while. */
const isKept = (order: StoredOrder) =>
  isInHand(order) &&
  keepsWork(firstLineOf(order.delivery_type)!.role, order.customer_service_id) &&
  (order.given_time ?? '') > before(`${mostDaysInHand}d`)

function look(order: StoredOrder) {
  if (isKept(order)) return { due_time: afterWorkingDay() }
  if (!handOn(order)) return { due_time: after('1h') }
}

function releaseWork(order: StoredOrder) {
  if (letWorkGoOn(order))
    tellBoth(order, '工作继续进行', '的投诉仍在处理。暂停的工作和结算先继续进行，有结果后会通知您。')
}

function passComplaint(order: StoredOrder) {
  if (holdEnds(order) <= now()) releaseWork(order)
  return order.complaint_status >= complaintStates.proposed ? { due_time: null } : look(order)
}

function passReport(order: StoredOrder) {
  if (order.state !== reportStates.decided) return look(order)
  const until = answerEnds(order)
  if (until <= now()) return void reports.pass(order.id, 'accept')
  const reminder = reminderOf(until)
  // They can't sign in meanwhile, and find the new day when they are back.
  const isPutOff = reminder > now()
  askForAnswer(order, isPutOff ? '您被举报' : '处罚即将执行', until)
  return { due_time: isPutOff ? reminder : until }
}

whenDue('complaints', { own: ['user_id = ?', 'complaint_id = ?'] }, ({ id }) => {
  const order = findOrder(id)!
  const isComplaint = order.delivery_type === disputeKinds.complaint
  db.update('complaints', id, (isComplaint ? passComplaint : passReport)(order) ?? {})
})
