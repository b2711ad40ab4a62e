import { now } from '../../core/clock'
import { db } from '../../core/database'
import { firstLineOf, type StoredOrder } from './workOrders'

/** Agents on duty who may handle a kind of work order; whoever is frozen, has left or can't sign in isn't among them. */
const serving = `SELECT agents.id FROM agents JOIN agent_grants ON agent_id = agents.id AND agent_grants.state = 1
  WHERE agents.state = 0 AND role_id = ? AND NOT EXISTS (SELECT 1 FROM bans
    WHERE bans.user_id = agents.user_id AND barred_from = 'signing in' AND end_time_sealing > ? AND start_time_sealing <= ?)`

type Dispute = Pick<StoredOrder, 'delivery_type' | 'user_id' | 'complaint_id'>

/** Whoever is online and has the least to do. Nobody handles their own dispute. */
export const agentFor = ({ delivery_type, user_id, complaint_id }: Dispute) =>
  db.one<{ id: string }>(
    `${serving} AND agents.user_id NOT IN (?, ?)
     ORDER BY working_state, (SELECT count(*) FROM complaints
       WHERE delivery_type = ? AND customer_service_id = agents.id AND end_time IS NULL), agents.id LIMIT 1`,
    firstLineOf(delivery_type)!.role,
    now(),
    now(),
    user_id,
    complaint_id,
    delivery_type,
  )?.id ?? null

/** What agents leave behind goes to those who are there. */
export function passOn(kind: number) {
  const { role, waits } = firstLineOf(kind)!
  const left = db.all<StoredOrder>(
    `SELECT * FROM complaints WHERE delivery_type = ? AND end_time IS NULL AND ${waits}
       AND (customer_service_id IS NULL OR customer_service_id NOT IN (${serving}))`,
    kind,
    role,
    now(),
    now(),
  )
  for (const order of left) db.update('complaints', order.id, { customer_service_id: agentFor(order) })
}
