import { today, now } from '../../core/clock'
import { db } from '../../core/database'
import { nextAgent, onDutyFor } from '../people/service'
import { firstLineOf, type StoredOrder } from './workOrders'

type Dispute = Pick<StoredOrder, 'delivery_type' | 'user_id' | 'complaint_id'>

/** Nobody handles their own dispute. */
function agentFor({ delivery_type, user_id, complaint_id }: Dispute) {
  const { role, waits } = firstLineOf(delivery_type)!
  const loadOf = (agentId: string) =>
    db.one<{ open: number; today: number }>(
      `SELECT count(*) FILTER (WHERE end_time IS NULL AND ${waits}) AS open, count(*) FILTER (WHERE given_time >= ?) AS today
       FROM complaints WHERE delivery_type = ? AND customer_service_id = ?`,
      today(),
      delivery_type,
      agentId,
    )!
  return nextAgent(role, [user_id, complaint_id], loadOf)
}

/** Gives a work order to the agent whose turn it is. */
export const assign = (order: Dispute & { id: string }) =>
  db.update('complaints', order.id, { customer_service_id: agentFor(order), given_time: now() })

/** What agents leave behind goes to those who are there. */
export function passOn(kind: number) {
  const { role, waits } = firstLineOf(kind)!
  const left = db.all<StoredOrder>(
    `SELECT * FROM complaints WHERE delivery_type = ? AND end_time IS NULL AND ${waits}
       AND (customer_service_id IS NULL OR customer_service_id NOT IN (SELECT value FROM json_each(?)))`,
    kind,
    JSON.stringify(onDutyFor(role).map(({ id }) => id)),
  )
  left.forEach(assign)
}
