/*
 * Registers one rule for each kind of waiting work: which records are open, since when they wait,
 * how long they may, and what is then decided. The callback gets a record's id and goes through
 * bySamples, which looks for a staff member to act as the caller. Merchants, tasks and forms are
 * approved, complaints are solved, reports and appeals end without punishment, and senior
 * complaints follow the agent's proposal. Importing the module is enough to register the rules.
 */
import { applyStatus, auditTypes } from '../../../contract/forms/descriptions'
import { disputeKinds as kinds } from '../../../contract/disputes/complaints'
import { results } from '../../../contract/disputes/results'
import { complaintStates, reportStates } from '../../../contract/disputes/workOrders'
import { roles, type RoleId } from '../../../contract/people/roles'
import { taskStates } from '../../../contract/tasks/tasks'
import type { Caller } from '../../core/caller'
import { before } from '../../core/clock'
import { db } from '../../core/database'
import { attempt } from '../../core/passing'
import { complaints, seniorComplaints } from '../disputes/complaintLife'
import { decisionOf } from '../disputes/penalties'
import { appeals, reports } from '../disputes/reportLife'
import { findOrder } from '../disputes/workOrders'
import { approvalOf, approvals, nodeOf, requestOf } from '../forms/approvals'
import { entries } from '../merchants/entry'
import { isToAudit } from '../merchants/merchants'
import { isSamePerson } from '../people/samePerson'
import { callerById } from '../people/users'
import { askTask } from '../tasks/taskLife'
import { taskById } from '../tasks/tasks'
import { begun, isPlayed, unlessPlayed } from './unplayed'

/**
 * Whoever tries the app alone meets the sample staff. Where nobody signs in to play them, and nobody else has the role,
 * they decide by themselves after some days. Who has applied themselves can't decide, so they don't count.
 */
function bySamples(role: RoleId, act: (me: Caller) => void, applicant = '') {
  // The values are bound in the order of the text: the start for create_time, the five days for
  // the placeholder that isPlayed brings along, then the role. Moving a condition means moving its
  // value too.
  const holders = db.all<{ id: string; isThere: number }>(
    `SELECT users.id, users.create_time > ? OR ${isPlayed('users.id')} AS isThere
     FROM user_roles JOIN users ON users.id = user_id WHERE role_id = ? ORDER BY users.id -- reads all: only staff hold roles`,
    begun() ?? '',
    before('5d'),
    role,
  )
  const others = holders.filter(({ id }) => !isSamePerson(applicant, id))
  // One holder who is there leaves the matter to people, however many samples share the role.
  if (others.some((holder) => holder.isThere)) return
  // Tries the holders by id and stops at the first for whom attempt returns something truthy.
  others.some(({ id }) => attempt(() => act(callerById(id)!)))
}

/** What the samples had sent before everybody was on their own, and have sent again, waits from then on. */
const orBegun = (since: string) =>
  `iif(version > 1, max(${since}, (SELECT coalesce(min(since), '') FROM sample_merchants)), ${since})`

// Applicants are promised an answer within 24 hours.
const entered = { table: 'merchants', where: isToAudit, since: orBegun('coalesce(payment_time, create_time)') }
// 23 hours keep an hour in hand before the promised 24. The wait counts from the payment where
// there is one.
unlessPlayed('23h', entered, (id) => bySamples(roles.entryAudit, (me) => void entries.ask(me, id, 'approve')))

/**
 * INDEXED BY makes SQLite reject the query if that index can't serve it, so index and condition
 * must change together. A task of version 1 waits from its create_time, a later version from the
 * earliest sample_merchants entry if that is more recent.
 */
const submitted = {
  table: 'tasks INDEXED BY tasks_to_audit',
  where: `task_status = ${taskStates.audit}`,
  since: orBegun('create_time'),
}
// The version is read inside the callback, so it is the one the task has when the sample approves
// it.
unlessPlayed('1d', submitted, (id) =>
  bySamples(roles.taskAudit, (me) => askTask(me, id, 'approve', { version: taskById(id).version })),
)

/**
 * Both arguments become part of the SQL text, so they must be constants of the program, never
 * input.
 */
const ordersOf = (kind: number, isOpen = 'true') => ({
  table: 'complaints',
  where: `delivery_type = ${kind} AND end_time IS NULL AND ${isOpen}`,
  since: 'create_time',
})

// Once an agent has proposed something, the complaint no longer matches here; its follow-up is
// decided by the rule for senior complaints.
unlessPlayed('5d', ordersOf(kinds.complaint, `complaint_status < ${complaintStates.proposed}`), (id) =>
  bySamples(roles.complaints, (me) => {
    complaints.ask(me, id, 'solve', { punishment_type: results.solved, describes: '已和双方沟通，工作继续进行。' })
  }),
)
unlessPlayed('5d', ordersOf(kinds.report, `state < ${reportStates.decided}`), (id) =>
  bySamples(roles.reports, (me) => {
    reports.ask(me, id, 'acquit', { punishment_type: results.none, describes: '已提醒商家，暂未发现需要处罚的情况。' })
  }),
)

/** What the agent has proposed, as the form would send it. */
function asProposed(id: string) {
  // The proposal hangs on the parent order, so this needs the id of an order that has one. Rows
  // without a punishment_type are dropped, and value and punishType go back to the names the form
  // uses.
  const punishment_list = decisionOf(findOrder(findOrder(id)!.parent_id!)!)
    .filter(({ punishment_type }) => punishment_type)
    .map(({ value, punishType, ...penalty }) => ({ ...penalty, penalty_value: value, violation_type: punishType }))
  // With no penalty left in the list, the case is closed instead of punished.
  return { punishment_type: punishment_list.length ? results.penalty : results.closed, punishment_list }
}
unlessPlayed('5d', ordersOf(kinds.seniorComplaint), (id) =>
  bySamples(roles.operations, (me) => {
    seniorComplaints.ask(me, id, 'decide', { ...asProposed(id), describes: '同意客服的处理意见。' })
  }),
)
unlessPlayed('5d', ordersOf(kinds.appeal), (id) =>
  bySamples(roles.operations, (me) => {
    appeals.ask(me, id, 'decide', { punishment_type: results.none, describes: '已核实申诉内容，本次不处罚。' })
  }),
)

/**
 * The wait runs from the latest submission in the log, so sending a form in again starts it anew.
 */
const forms = {
  table: 'approvals',
  where: "code = 'YGXX' AND state = 'waiting'",
  since: `(SELECT max(create_time) FROM approval_log WHERE approval_id = approvals.id AND audit_type = ${auditTypes.submitted})`,
}
unlessPlayed('1d', forms, (id) => {
  // Read before a sample is chosen, since the form's current node names the role and its applicant
  // must be left out.
  const approval = approvalOf(id)!
  const pass = (me: Caller) => void approvals.ask(me, id, requestOf(approval, applyStatus.pass))
  bySamples(nodeOf(approval).role, pass, approval.apply_user_id)
})
