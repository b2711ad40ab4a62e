import { disputeKinds } from '../../../contract/disputes/complaints'
import { complaintStates, reportStates } from '../../../contract/disputes/workOrders'
import { after, afterWorkingDay, before, now } from '../../core/clock'
import { db } from '../../core/database'
import { asTimePasses } from '../../core/passing'
import { isThere } from '../people/service'
import { handOn } from './assignment'
import { complaints, holdEnds, letWorkGoOn } from './complaintLife'
import { tellBoth } from './notices'
import { reports } from './reportLife'
import { findOrder, firstLineOf, type StoredOrder } from './workOrders'

/** What time alone does to work orders. Nothing waits for an agent who isn't there. */

const longestHandling = '7d'

/** Whoever has opened it and is there keeps it for a while. */
const isInHand = ({ delivery_type, customer_service_id, given_time }: StoredOrder, isOpened: boolean) =>
  isOpened &&
  isThere(firstLineOf(delivery_type)!.role, customer_service_id) &&
  (given_time ?? '') > before(longestHandling)

function look(order: StoredOrder, life: typeof complaints | typeof reports, isOpened: boolean) {
  if (isInHand(order, isOpened)) return { due_time: afterWorkingDay() }
  if (!handOn(order)) return { due_time: after('1h') }
  if (isOpened) life.pass(order.id, 'hand on')
}

function releaseWork(order: StoredOrder) {
  if (letWorkGoOn(order)) tellBoth(order, '工作继续进行', '的投诉仍在处理，工作和酬劳先恢复正常，有结果后会通知您。')
}

function passComplaint(order: StoredOrder) {
  const { complaint_status: status } = order
  if (holdEnds(order) <= now()) releaseWork(order)
  return status >= complaintStates.proposed
    ? { due_time: null }
    : look(order, complaints, status === complaintStates.handled)
}

function passReport(order: StoredOrder) {
  const { id, state } = order
  if (state === reportStates.decided) return void reports.pass(id, 'accept')
  return look(order, reports, state === reportStates.handled)
}

/** One work order's trouble must not stop everybody. */
function tryToPass(id: string) {
  try {
    db.transaction(() => {
      const order = findOrder(id)!
      const isComplaint = order.delivery_type === disputeKinds.complaint
      db.update('complaints', id, (isComplaint ? passComplaint : passReport)(order) ?? {})
    })
  } catch (error) {
    console.error(`The work order ${id} can't go on:`, error)
    db.update('complaints', id, { due_time: after('1h') })
  }
}

asTimePasses(() => {
  const due = db.all<{ id: string }>('SELECT id FROM complaints WHERE due_time <= ? ORDER BY due_time LIMIT 20', now())
  due.forEach(({ id }) => tryToPass(id))
})
