import { disputeKinds, type DisputeKind } from '../../../contract/disputes/complaints'
import { afterWorkingDay, today, now } from '../../core/clock'
import { db } from '../../core/database'
import { lookAnew } from '../messages/processingCards'
import { accountsOfPerson } from '../people/samePerson'
import { isThere, nextAgent, onDutyFor } from '../people/service'
import { complaints } from './complaintLife'
import { reports } from './reportLife'
import { firstLineOf, isInHand, type StoredOrder } from './workOrders'

type Dispute = Pick<StoredOrder, 'delivery_type' | 'user_id' | 'complaint_id'>

/** Nobody handles their own dispute. */
function agentFor({ delivery_type, user_id, complaint_id }: Dispute, notThis = '') {
  const { role, waits } = firstLineOf(delivery_type)!
  const loadOf = (agentId: string) =>
    db.one<{ open: number; today: number }>(
      `SELECT count(*) FILTER (WHERE end_time IS NULL AND ${waits}) AS open, count(*) FILTER (WHERE given_time >= ?) AS today
       FROM complaints WHERE delivery_type = ? AND customer_service_id = ?`,
      today(),
      delivery_type,
      agentId,
    )!
  return nextAgent(role, [user_id, complaint_id, notThis].flatMap(accountsOfPerson), loadOf)
}

const userOf = (agentId: string | null) =>
  db.one<{ user_id: string }>('SELECT user_id FROM agents WHERE id = ?', agentId)?.user_id

/** Gives a work order to the agent whose turn it is, who has a working day to open it. */
export function assign(order: Dispute & { id: string }, agent = agentFor(order)) {
  db.update('complaints', order.id, { customer_service_id: agent, given_time: now(), due_time: afterWorkingDay() })
  const user = userOf(agent)
  if (user) lookAnew(user)
}

/** What somebody else has opened is new to its next agent. */
function reassign(order: StoredOrder, agent = agentFor(order)) {
  assign(order, agent)
  const life = order.delivery_type === disputeKinds.complaint ? complaints : reports
  if (isInHand(order)) life.pass(order.id, 'hand on')
}

/** Gives it to a colleague who is there. Answers whether there is one. */
export function handOn(order: StoredOrder) {
  const colleague = agentFor(order, userOf(order.customer_service_id))
  if (!isThere(firstLineOf(order.delivery_type)!.role, colleague)) return false
  reassign(order, colleague)
  return true
}

/** What agents leave behind goes to those who are there. */
export function passOn(kind: DisputeKind) {
  const { role, waits } = firstLineOf(kind)!
  const left = db.all<StoredOrder>(
    `SELECT * FROM complaints WHERE delivery_type = ? AND end_time IS NULL AND ${waits}
       AND (customer_service_id IS NULL OR customer_service_id NOT IN (SELECT value FROM json_each(?)))`,
    kind,
    JSON.stringify(onDutyFor(role).map(({ id }) => id)),
  )
  left.forEach((order) => reassign(order))
}
