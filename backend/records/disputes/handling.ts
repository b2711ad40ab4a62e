/*
 * Lets staff and the two sides of a dispute move a work order forward and read what was decided.
 * Requests load the order through orderFor, choose a step name from its kind and the values sent,
 * and pass that step to ask on the matching life: complaints, reports, appeals or
 * seniorComplaints. Rules about which step may follow which are therefore not repeated here. The
 * approval time is the exception, written straight to the table.
 */
import { disputeKinds as kinds, disputeLimits } from '../../../contract/disputes/complaints'
import { longestExplanation, results, type ResultOf } from '../../../contract/disputes/results'
import { complaintStates, reportStates, seniorMarks } from '../../../contract/disputes/workOrders'
import { roles } from '../../../contract/people/roles'
import type { Caller } from '../../core/caller'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse, refuseUnknown } from '../../core/endpoint'
import { text, whole } from '../../core/read'
import { complaints, seniorComplaints } from './complaintLife'
import { decisionOf, outcomeOf, resultIn } from './penalties'
import { appeals, reports } from './reportLife'
import { agentOf, decides, firstLineOf, handles, isReported, orderFor, type StoredOrder } from './workOrders'

/** What staff and the reported side do with a work order. Which steps there are, the lives of its kinds say. */

type Sent = { readonly [field: string]: unknown }

/** Staff open a work order. Lists are older than what others have done since, so what is done already is no mistake. */
function takeUp(
  caller: Caller,
  order: StoredOrder,
  wanted: { state: number; column: 'complaint_status' | 'state' | 'advanced_status' },
) {
  // This comes before the early return, so a caller who does not handle the order is refused even
  // when it is long finished.
  if (!handles(order, caller)) refuse('您没有权限进行此操作。')
  // Comparing with >= relies on the numbers in these columns growing as the work proceeds.
  if (order.end_time || order[wanted.column] >= wanted.state) return
  const { id, delivery_type } = order
  // Senior staff who look in leave it to its agent.
  if (firstLineOf(delivery_type) && order.customer_service_id !== agentOf(caller)) return
  if (delivery_type === kinds.complaint) complaints.ask(caller, id, 'take up')
  else if (delivery_type === kinds.report) reports.ask(caller, id, 'take up')
  else {
    // Only the opened mark in advanced_status becomes 'open'. For appeals and senior complaints,
    // any other accepted value asks for 'take up'.
    const step = wanted.column === 'advanced_status' && wanted.state === seniorMarks.opened ? 'open' : 'take up'
    ;(delivery_type === kinds.appeal ? appeals : seniorComplaints).ask(caller, id, step)
  }
}

const columns = ['complaint_status', 'state', 'advanced_status'] as const
/**
 * The numbers staff may send for each column. Any other number is refused as unknown, apart from
 * the two answers of the reported side in state.
 */
const opening = {
  complaint_status: [complaintStates.handled],
  state: [reportStates.handled],
  advanced_status: [seniorMarks.opened, seniorMarks.takenUp],
} as Record<string, number[]>

function answerReport(caller: Caller, order: StoredOrder, sent: Sent) {
  if (order.delivery_type !== kinds.report) refuseUnknown()
  // Anything but the appealed state counts as accepting, so callers must narrow the state first,
  // as both endpoints using this do.
  reports.ask(caller, order.id, whole(sent.state) === reportStates.appealed ? 'appeal' : 'accept', { ...sent })
}

endpoint(
  'POST /complaints/taskComplaintFormUpdateStatus',
  { for: 'user', long: { explain: disputeLimits.explain } },
  (caller, sent) => {
    const order = orderFor(caller, sent.id)
    // Fields without text count as not sent. If a second column is filled as well, an opening is
    // refused.
    const [column, second] = columns.filter((one) => text(sent[one]))
    const state = column && whole(sent[column])
    if (column === 'state' && (state === reportStates.appealed || state === reportStates.done))
      answerReport(caller, order, sent)
    else if (column && !second && opening[column]!.includes(state!)) takeUp(caller, order, { column, state: state! })
    else refuseUnknown()
    return true
  },
)

endpoint('POST /operation/task/giveUp', { for: 'user' }, (caller, sent) => {
  // Only this fixed state is handed on, so no other field of the request reaches the life of the
  // report.
  answerReport(caller, orderFor(caller, sent.id), { state: reportStates.done })
  return null
})

endpoint('POST /complaints/updateApprovaltime', { for: 'user' }, (caller, sent) => {
  const order = orderFor(caller, sent.id)
  // The first time stays: a repeated call, or one from somebody who does not handle the order,
  // changes nothing and still answers null.
  if (handles(order, caller) && !order.approval_time) db.update('complaints', order.id, { approval_time: now() })
  return null
})

const long = { describes: longestExplanation.seniors }

/** What agents decide, as the step that it is in the life of the work order. */
const complaintSteps: Record<ResultOf<typeof kinds.complaint>, 'solve' | 'propose'> = {
  [results.solved]: 'solve',
  [results.penalty]: 'propose',
  [results.closed]: 'propose',
}
/**
 * Being a Record over the possible results, this stops compiling when the contract gains one
 * without a step. Unlike a complaint, a report has no step that merely proposes.
 */
const reportSteps: Record<ResultOf<typeof kinds.report>, 'acquit' | 'punish'> = {
  [results.none]: 'acquit',
  [results.penalty]: 'punish',
}

endpoint(
  'POST /customer/service/report/result',
  { for: [roles.complaints, roles.reports, roles.operations], long },
  (caller, sent) => {
    const order = orderFor(caller, sent.task_complaint_form_id)
    const { id, delivery_type } = order
    // Handling an order is wider than deciding it, so staff who may read and reply can still be
    // stopped here.
    if (handles(order, caller) && !decides(order, caller)) refuse('这条工单由负责它的客服处理，您可以查看和回复。')
    if (delivery_type === kinds.complaint)
      complaints.ask(caller, id, complaintSteps[resultIn(delivery_type, sent)], sent)
    else if (delivery_type === kinds.report) reports.ask(caller, id, reportSteps[resultIn(delivery_type, sent)], sent)
    else refuse('该工单由高级客服处理。')
    return null
  },
)

endpoint('POST /operation/task/report/result', { for: roles.operations, long }, (caller, sent) => {
  const { id, delivery_type } = orderFor(caller, sent.task_complaint_form_id)
  // The mirror image of the endpoint above: each accepts the two kinds that the other refuses.
  if (delivery_type === kinds.appeal) appeals.ask(caller, id, 'decide', sent)
  else if (delivery_type === kinds.seniorComplaint) seniorComplaints.ask(caller, id, 'decide', sent)
  else refuse('该工单由初级客服处理。')
  return null
})

/** Staff read what was decided about this very work order unless they ask for what holds in the end, as the two sides do. */
endpoint('POST /complaints/punishData', { for: 'user' }, (caller, sent) => {
  const order = orderFor(caller, sent.complaint_form_id)
  // Only the boolean true counts, and only for an ended order that follows up no other.
  const isFinal = !order.parent_id && !!order.end_time && sent.in_the_end === true
  if (handles(order, caller) && !isFinal) return decisionOf(order)
  // While the order is open, the reported side goes on to its outcome, and others who do not
  // handle it get an empty list.
  if (!order.end_time && !isReported(order, caller)) return []
  return outcomeOf(order, caller)
})
