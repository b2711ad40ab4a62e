import { randomInt } from 'node:crypto'
import { disputeKinds as kinds, type DisputeKind, type TaskComplaintForm } from '../../../contract/disputes/complaints'
import {
  complaintStates,
  reportStates,
  type AppealState,
  type ComplaintState,
  type ReportState,
  type SeniorMark,
} from '../../../contract/disputes/workOrders'
import { agentStates, type AgentRole } from '../../../contract/people/agents'
import { roles } from '../../../contract/people/roles'
import type { Caller } from '../../core/caller'
import { now, today } from '../../core/clock'
import { db, type Value } from '../../core/database'
import { newId } from '../../core/ids'
import { letPass } from '../../core/passing'
import { text } from '../../core/read'
import { refuse } from '../../core/refuse'
import { schema } from '../../core/schema'
import { isSamePerson } from '../people/samePerson'

/**
 * Work orders of customer service: what one side of a task has against the other, and what follows from it. While it
 * looks into a complaint, the take waits. `due_time` is the moment from which time alone decides.
 */
schema('complaints', [
  `CREATE TABLE complaints (
    id TEXT PRIMARY KEY,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    complaint_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    task_id TEXT NOT NULL REFERENCES tasks (id) ON DELETE CASCADE,
    take_id TEXT REFERENCES takes (id) ON DELETE SET NULL,
    reason_for_complaint TEXT,
    explain TEXT NOT NULL,
    picture TEXT NOT NULL,
    type INTEGER NOT NULL,
    delivery_type INTEGER NOT NULL,
    create_time TEXT NOT NULL
  ) STRICT;
  CREATE UNIQUE INDEX one_complaint ON complaints (user_id, task_id, complaint_id, delivery_type)`,
  `ALTER TABLE complaints ADD COLUMN work_order TEXT NOT NULL DEFAULT '';
  ALTER TABLE complaints ADD COLUMN parent_id TEXT REFERENCES complaints (id) ON DELETE CASCADE;
  ALTER TABLE complaints ADD COLUMN customer_service_id TEXT REFERENCES agents (id) ON DELETE SET NULL;
  ALTER TABLE complaints ADD COLUMN approval_time TEXT;
  ALTER TABLE complaints ADD COLUMN complaint_status INTEGER NOT NULL DEFAULT 0;
  ALTER TABLE complaints ADD COLUMN state INTEGER NOT NULL DEFAULT 0;
  ALTER TABLE complaints ADD COLUMN advanced_status INTEGER NOT NULL DEFAULT 0;
  ALTER TABLE complaints ADD COLUMN due_time TEXT;
  ALTER TABLE complaints ADD COLUMN end_time TEXT;
  UPDATE complaints SET work_order = 'GD' || substr(id, -12);
  CREATE UNIQUE INDEX complaints_by_number ON complaints (work_order);
  CREATE UNIQUE INDEX complaints_by_parent ON complaints (parent_id) WHERE parent_id IS NOT NULL;
  CREATE INDEX complaints_of_agent ON complaints (delivery_type, customer_service_id);
  CREATE INDEX complaints_open ON complaints (delivery_type, customer_service_id) WHERE end_time IS NULL;
  CREATE INDEX complaints_about ON complaints (complaint_id, end_time);
  CREATE INDEX complaints_of_task ON complaints (task_id, delivery_type);
  CREATE INDEX complaints_of_take ON complaints (take_id) WHERE take_id IS NOT NULL;
  CREATE INDEX complaints_due ON complaints (due_time) WHERE due_time IS NOT NULL`,
  // Since when the order is its agent's.
  `ALTER TABLE complaints ADD COLUMN given_time TEXT;
  UPDATE complaints SET given_time = create_time WHERE customer_service_id IS NOT NULL`,
  // From now on time looks after all that wait for agents or hold somebody's work.
  `UPDATE complaints SET due_time = create_time
   WHERE end_time IS NULL AND due_time IS NULL
     AND (delivery_type = 0 OR delivery_type = 1 AND state < 30)`,
  `DROP INDEX one_complaint;
  CREATE UNIQUE INDEX one_open_complaint ON complaints (user_id, task_id, complaint_id, delivery_type)
    WHERE end_time IS NULL;
  CREATE INDEX complaints_of_user ON complaints (user_id, task_id)`,
])

export interface StoredOrder extends TaskComplaintForm {
  take_id: string | null
  work_order: string
  parent_id: string | null
  customer_service_id: string | null
  given_time: string | null
  approval_time: string | null
  complaint_status: ComplaintState
  state: ReportState | AppealState
  advanced_status: SeniorMark
  due_time: string | null
  end_time: string | null
}

export const findOrder = (id: string) => db.one<StoredOrder>('SELECT * FROM complaints WHERE id = ?', id)

export const followUpOf = ({ id }: StoredOrder) =>
  db.one<StoredOrder>('SELECT * FROM complaints WHERE parent_id = ?', id)

/** The two sides by what they are to the task. */
export const sidesOf = ({ type, user_id, complaint_id }: StoredOrder) =>
  type === 0 ? { user: user_id, merchant: complaint_id } : { user: complaint_id, merchant: user_id }

function newNumber(): string {
  const number = `GD${today().replaceAll('-', '').slice(2)}${randomInt(100_000, 1_000_000)}`
  return db.one('SELECT 1 FROM complaints WHERE work_order = ?', number) ? newNumber() : number
}

export function addOrder<Row extends Record<string, Value>>(row: Row) {
  const order = { id: newId(), create_time: now(), ...row }
  db.insert('complaints', { ...order, work_order: newNumber() })
  return order
}

/** What agents work through. Everything else belongs to senior staff. */
const firstLine: Partial<Record<DisputeKind, { role: AgentRole; waits: string; isNew: string }>> = {
  [kinds.complaint]: {
    role: roles.complaints,
    waits: `complaint_status < ${complaintStates.proposed}`,
    isNew: `complaint_status < ${complaintStates.handled}`,
  },
  [kinds.report]: {
    role: roles.reports,
    waits: `state < ${reportStates.decided}`,
    isNew: `state < ${reportStates.handled}`,
  },
}
export const firstLineOf = (kind: DisputeKind) => firstLine[kind]

/** Whether its agent has opened it and not yet decided. */
export const isInHand = ({ delivery_type, complaint_status, state }: StoredOrder) =>
  delivery_type === kinds.complaint ? complaint_status === complaintStates.handled : state === reportStates.handled

/** Since when staff look after it. It stays when others open it later. */
export const openedNow = ({ approval_time }: StoredOrder) => ({ approval_time: approval_time ?? now() })

/** How long an agent keeps what they have opened. */
export const mostDaysInHand = 7

export const agentOf = ({ id }: Pick<Caller, 'id'>) =>
  db.one<{ id: string }>('SELECT id FROM agents WHERE user_id = ? AND state = ?', id, agentStates.onDuty)?.id

const isSide = ({ user_id, complaint_id }: StoredOrder, { id }: Pick<Caller, 'id'>) =>
  user_id === id || complaint_id === id

/** Agents look after what was given to them, senior staff after everything. Nobody does after their own dispute. */
export function handles(order: StoredOrder, me: Caller) {
  if ([order.user_id, order.complaint_id].some((side) => isSamePerson(side, me.id))) return false
  if (me.roles.includes(roles.operations)) return true
  const role = firstLineOf(order.delivery_type)?.role
  return !!role && me.roles.includes(role) && !!order.customer_service_id && order.customer_service_id === agentOf(me)
}

/** What lies with an agent is theirs to decide: senior staff have the second word, and one person never both. */
export const decides = (order: StoredOrder, me: Caller) =>
  handles(order, me) &&
  (!firstLineOf(order.delivery_type) || !order.customer_service_id || order.customer_service_id === agentOf(me))

/** Whom a report is about. They mustn't learn who has filed it. */
export const isReported = ({ delivery_type, complaint_id }: StoredOrder, { id }: Pick<Caller, 'id'>) =>
  delivery_type === kinds.report && complaint_id === id

const missing = '没有找到这条工单，请返回后重试。'

/** For staff, and for the two sides. What goes on among staff is nothing for these. */
export function orderFor(me: Caller, id: unknown) {
  letPass('complaints', text(id))
  const order = findOrder(text(id)) ?? refuse(missing)
  const line = firstLineOf(order.delivery_type)
  if (handles(order, me) || (line && isSide(order, me))) return order
  return refuse(line && me.roles.includes(line.role) ? '这条工单已转给其他客服。' : missing)
}
