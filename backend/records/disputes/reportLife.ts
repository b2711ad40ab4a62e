/*
 * Takes a report from its filing to a decision, and through an appeal against it if there is one.
 * Two state machines over the same table say who may ask for what; their handlers store decisions,
 * carry out penalties, tell both sides and return the columns to change. A penalty from a report
 * is only proposed: it takes effect when the reported side accepts or its time runs out. An appeal
 * is a row of its own that points to the report, and settling it ends both.
 */
import { disputeKinds } from '../../../contract/disputes/complaints'
import {
  appealStates,
  reportStates,
  seniorMarks,
  type AppealState,
  type ReportState,
  type SeniorMark,
} from '../../../contract/disputes/workOrders'
import { roles } from '../../../contract/people/roles'
import type { Caller } from '../../core/caller'
import { after, before, now, type Duration } from '../../core/clock'
import { life } from '../../core/life'
import { needed } from '../../core/read'
import { bansOf } from '../people/bans'
import { served } from '../people/service'
import { askForAnswer, hasAnswered, tell, tellOutcome, toldToAnswer } from './notices'
import { carryOut, decide, decisionTime, inWords, inWordsFor } from './penalties'
import { addOrder, decides, findOrder, openedNow, type StoredOrder } from './workOrders'

type Sent = Record<string, unknown>

/**
 * After an appeal, `decided` is the appeal's row: the message stays about the report, but the
 * result comes from the later decision.
 */
const tellReporter = (order: StoredOrder, decided = order) =>
  tellOutcome(order, order.user_id, '举报已处理', `的举报已处理完成。处理结果：${inWordsFor(decided, order.user_id)}。`)

/**
 * With `end_time` set, the unique index on open orders no longer counts this row.
 */
const end = () => ({ due_time: null, end_time: now() })

function acquit(order: StoredOrder, sent: Sent, caller?: Caller) {
  decide(order, sent, caller!)
  served(caller!, roles.reports, order.id, order.user_id)
  tellReporter(order)
  return end()
}

const answerTime: Duration = '3d'
const longestWait: Duration = '180d'

/**
 * The reported side has three days to answer, and is reminded on the last. Whoever can't sign in has them afterwards, and
 * nobody has less time than they were told.
 */
export function answerEnds(order: StoredOrder) {
  // Bans are sorted by start, and one that begins before the three days are over moves their
  // beginning to its end. Decided on the 1st, with a ban from the 2nd to the 9th, the answer is
  // due on the 12th; another ban from the 11th to the 20th makes it the 23rd.
  const decided = decisionTime(order) ?? now()
  const bans = bansOf(order.complaint_id, decided).filter(({ barred_from }) => barred_from === 'signing in')
  const free = bans
    .toSorted((one, other) => one.start_time_sealing.localeCompare(other.start_time_sealing))
    .reduce(
      (from, { start_time_sealing: start, end_time_sealing: end }) =>
        start < after(answerTime, from) && end > from ? end : from,
      decided,
    )
  // The cap is on the start of the three days, so bans alone can't push the end beyond 183 days
  // after the decision.
  const latest = after(longestWait, decided)
  const until = after(answerTime, free < latest ? free : latest)
  const told = toldToAnswer(order)
  return told && told > until ? told : until
}

export const reminderOf = (until: string) => before('1d', until)

/**
 * The decision must be stored first, because the deadline counts from it and the notice reads its
 * penalties. The order next falls due a day before the deadline, for the reminder.
 */
function punish(order: StoredOrder, sent: Sent, caller?: Caller) {
  decide(order, sent, caller!)
  served(caller!, roles.reports, order.id, order.user_id)
  const until = answerEnds(order)
  askForAnswer(order, '您被举报', until)
  return { due_time: reminderOf(until) }
}

/** Whoever says nothing is punished from the moment on at which the three days were over, and hears of it. */
function accept(order: StoredOrder, _sent: Sent, caller?: Caller) {
  // Read before `hasAnswered` finishes the card, which holds the promised deadline. If time gets
  // here on the 6th for a deadline on the 4th, a ban of three days still ends on the 7th; an early
  // acceptance counts from now.
  const until = answerEnds(order)
  carryOut(order, until < now() ? until : now())
  if (caller) hasAnswered(order)
  else tell(order, order.complaint_id, '处罚已执行', `被举报，您没有在三天内申诉，处罚已生效：${inWords(order)}。`)
  tellReporter(order)
  return end()
}

/** What the reporter has said stays in the report; the appeal has a text of its own. */
function appeal(order: StoredOrder, sent: Sent) {
  // The sides swap places and `type` flips between 0 and 1 with them, so `sidesOf` finds the same
  // talent and merchant in both rows.
  const { task_id, reason_for_complaint, picture, customer_service_id } = order
  addOrder({
    user_id: order.complaint_id,
    complaint_id: order.user_id,
    task_id,
    reason_for_complaint,
    picture,
    customer_service_id,
    explain: needed(sent.explain, '您还未填写申诉原因'),
    type: 1 - order.type,
    parent_id: order.id,
    delivery_type: disputeKinds.appeal,
  })
  hasAnswered(order)
  // Without a due time the proposed penalty can't take effect by silence while the appeal is open.
  return { due_time: null }
}

const { filed, accepted, handled, decided, appealed, done } = reportStates

const who = {
  staff: decides,
  reported: (order: StoredOrder, me: Caller) => order.complaint_id === me.id,
}

type ReportRequest = 'take up' | 'hand on' | 'acquit' | 'punish' | 'accept' | 'appeal' | 'end'

export const reports = life<StoredOrder, keyof typeof who, ReportState, ReportRequest>(
  { table: 'complaints', column: 'state', who },
  [
    { from: [filed, accepted], request: 'take up', who: 'staff', to: handled, does: openedNow },
    // Whoever gets it next takes it up anew.
    { from: handled, request: 'hand on', who: 'time', to: accepted, does: () => ({ approval_time: null }) },
    { from: [filed, accepted, handled], request: 'acquit', who: 'staff', to: done, does: acquit },
    { from: [filed, accepted, handled], request: 'punish', who: 'staff', to: decided, does: punish },
    { from: decided, request: 'accept', who: 'reported', to: done, does: accept },
    // The app asks for it in two ways, one after the other.
    { from: done, request: 'accept', who: 'reported', to: done },
    { from: decided, request: 'accept', who: 'time', to: done, does: accept },
    { from: decided, request: 'appeal', who: 'reported', to: appealed, does: appeal },
    { from: appealed, request: 'end', who: 'time', to: done, does: end },
  ],
)

/** Only what senior staff have decided is carried out; the first decision is void. */
function settle(order: StoredOrder, sent: Sent, caller?: Caller) {
  // `carryOut` reads the penalties that `decide` has just stored under the appeal.
  decide(order, sent, caller!)
  carryOut(order)
  const report = findOrder(order.parent_id!)!
  reports.pass(report.id, 'end')
  tellOutcome(report, report.complaint_id, '申诉已处理', `的申诉已处理完成。处罚结果：${inWords(order)}。`)
  tellReporter(report, order)
  return { advanced_status: seniorMarks.takenUp, end_time: now() }
}

const markAs = (advanced_status: SeniorMark) => (order: StoredOrder) => ({ ...openedNow(order), advanced_status })
const unsettled = [appealStates.filed, appealStates.accepted, appealStates.handled]

export const appeals = life<StoredOrder, keyof typeof who, AppealState, 'open' | 'take up' | 'decide'>(
  { table: 'complaints', column: 'state', who },
  [
    {
      from: appealStates.filed,
      request: 'open',
      who: 'staff',
      to: appealStates.accepted,
      does: markAs(seniorMarks.opened),
    },
    {
      from: [appealStates.filed, appealStates.accepted],
      request: 'take up',
      who: 'staff',
      to: appealStates.handled,
      does: markAs(seniorMarks.takenUp),
    },
    { from: unsettled, request: 'decide', who: 'staff', to: appealStates.done, does: settle },
  ],
)
