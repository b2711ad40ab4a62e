/*
 * Reads work orders for staff and the two sides, and works out what is waiting and what leaves an
 * agent next. For staff lists and counts, whichFor turns the caller and a kind into an SQL
 * condition with its bound values, or into nothing when the caller has no such list. Full rows
 * come from one shared join, and answerFor shapes them for sending. The expression leavesAt serves
 * both the sorting of the list and nextToLeave, so the two agree on when an order goes. Reading as
 * an agent also has an effect, because whichFor runs passOn first.
 */
import { disputeKinds as kinds, type DisputeKind } from '../../../contract/disputes/complaints'
import {
  appealStates,
  complaintStates,
  reportStates,
  seniorMarks,
  type ComplaintState,
  type WorkOrder,
} from '../../../contract/disputes/workOrders'
import { searchedPerson } from '../../../contract/numbers'
import { isOneOf } from '../../../contract/states'
import type { AgentRole } from '../../../contract/people/agents'
import { roles } from '../../../contract/people/roles'
import { mostForInteractions } from '../../../contract/tasks/budget'
import type { Caller } from '../../core/caller'
import { yuan } from '../../core/cents'
import { after, type Duration } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { containing, page, pageOf, text, whole } from '../../core/read'
import { accountsOfPerson, isAmong } from '../people/samePerson'
import { hasColleague } from '../people/service'
import { isMemberNow } from '../people/staff'
import { shownPhone } from '../people/users'
import { dictText } from '../system/dictionaries'
import { taskById } from '../tasks/tasks'
import { passOn } from './assignment'
import { hasDecidedBefore } from './penalties'
import {
  agentOf,
  firstLineOf,
  handles,
  isInHand,
  isReported,
  mostDaysInHand,
  orderFor,
  type StoredOrder,
} from './workOrders'

/** Work orders as staff and the two sides read them. */

interface Joined extends StoredOrder {
  job_id: string | null
  /**
   * The side that filed; passive is the side it filed against. Which of them is the merchant
   * depends on type.
   */
  driving: string
  passive: string
  filingAvatar: string
  otherAvatar: string
  /**
   * Both phones stay out of the common answer. Only phonesIn puts them back, for staff who handle
   * the order.
   */
  filingPhone: string
  otherPhone: string
  total: number
  task_type: number
  task_difficulty: string
  task_title: string
  overview: string
  estimated_time: number
  expected_time_unit: string
  is_level_system_task: number
  salary_type: number
  minimum_wage: string
  maximum_salary: string
}

/** Merchants are known by the name of their shop, as long as they are meant as merchants. */
const joined = `SELECT complaints.*, job_id, task_title, overview, total, task_type, task_difficulty, estimated_time,
    expected_time_unit, is_level_system_task, salary_type, minimum_wage, maximum_salary,
    coalesce(filing_shop.shown_name, filing.realname) AS driving, coalesce(other_shop.shown_name, other.realname) AS passive,
    coalesce(filing_shop.shown_avatar_url, filing_staff.photo, '') AS filingAvatar,
    coalesce(other_shop.shown_avatar_url, other_staff.photo, '') AS otherAvatar,
    ${shownPhone('filing.phone')} AS filingPhone, ${shownPhone('other.phone')} AS otherPhone
  FROM complaints
    JOIN tasks ON tasks.id = task_id
    JOIN users AS filing ON filing.id = complaints.user_id
    JOIN users AS other ON other.id = complaint_id
    JOIN staff AS filing_staff ON filing_staff.id = filing.staff_id
    JOIN staff AS other_staff ON other_staff.id = other.staff_id
    LEFT JOIN merchants AS filing_shop ON filing_shop.id = complaints.user_id AND complaints.type = 1
    LEFT JOIN merchants AS other_shop ON other_shop.id = complaint_id AND complaints.type = 0
    LEFT JOIN agents ON agents.id = complaints.customer_service_id`

const complaintTexts: Record<ComplaintState, string> = {
  [complaintStates.filed]: '待处理',
  [complaintStates.accepted]: '已受理',
  [complaintStates.handled]: '处理中',
  [complaintStates.proposed]: '等待高级客服确认',
  [complaintStates.done]: '处理完成',
}

function progressOf({ state }: StoredOrder) {
  if (state < reportStates.handled) return { status: state, statusShow: '待处理' }
  if (state === reportStates.handled) return { status: state, statusShow: '处理中' }
  // Past handled, the status switches to the numbers of complaints: done stays done, and any other
  // state, such as an appealed report, is sent as handled. Both carry the text for a result.
  return {
    status: state === reportStates.done ? complaintStates.done : complaintStates.handled,
    statusShow: '处理结果',
  }
}

/**
 * The done state is tested first, so a decided order reads as finished whatever its senior mark
 * still says.
 */
const seniorText = ({ state, advanced_status }: StoredOrder) =>
  state === appealStates.done ? '处理完成' : advanced_status === seniorMarks.fresh ? '待处理' : '处理中'

const otherStaff = '待其他客服决定'

/** Which of the two sides is the merchant. */
function merchantIn(row: Joined) {
  // With type 0 a user filed against a merchant; otherwise the merchant filed. For type 0, user_id
  // 'u1' and complaint_id 'm7', the merchant is 'm7' and its name is passive. The shop joins in
  // the query follow the same rule, so change them together.
  const isAccused = row.type === 0
  return {
    merchant_uinid: isAccused ? row.complaint_id : row.user_id,
    merchantName: isAccused ? row.passive : row.driving,
    merchantAvatar: isAccused ? row.otherAvatar : row.filingAvatar,
  }
}

const phonesIn = ({ type, filingPhone, otherPhone }: Joined) =>
  type === 0
    ? { userPhone: filingPhone, merchantPhone: otherPhone }
    : { userPhone: otherPhone, merchantPhone: filingPhone }

function answerFor(row: Joined, name: string, caller: Caller): WorkOrder {
  // Phones and avatars are taken out here because what remains is spread into the answer. Of
  // these, only the merchant's avatar returns, through merchantIn.
  const { filingAvatar: _one, otherAvatar: _other, filingPhone: _phone, otherPhone: _otherPhone, ...known } = row
  const {
    job_id,
    driving,
    passive,
    total,
    task_type,
    task_difficulty,
    salary_type,
    minimum_wage,
    maximum_salary,
    ...rest
  } = known
  // These times and take_id are not sent. Neither is end_time, which is kept just long enough to
  // work out needs_other_staff. A new column that must stay inside has to be taken out here too,
  // or the spread sends it.
  const { take_id: _take, given_time: _given, due_time: _due, end_time, ...order } = rest
  // While the order is open, this replaces both status texts with the one saying that other staff
  // must decide. Once it has ended, the real texts show again.
  const needs_other_staff = !end_time && hasDecidedBefore(row, caller)
  return {
    ...order,
    ...progressOf(row),
    job_id: job_id ?? '',
    needs_other_staff,
    complaintStatus: needs_other_staff ? otherStaff : complaintTexts[row.complaint_status],
    advancedStatusShow: needs_other_staff ? otherStaff : seniorText(row),
    drivingUserName: driving,
    drivingMerchantName: driving,
    userName: driving,
    passiveUserName: passive,
    passiveMerchantName: passive,
    passiveName: passive,
    ...merchantIn(row),
    userPhone: '',
    merchantPhone: '',
    name,
    NAME: dictText('dict_ptrwmbb_task_difficulty', task_difficulty),
    task_total: yuan(total),
    interaction_pay: yuan(mostForInteractions(taskById(row.task_id))),
    task_type_name: dictText('dict_jfrw_task_type', task_type),
    salaryType: salary_type,
    minimumWage: minimum_wage,
    maximumSalary: maximum_salary,
    salaryUnit: '次',
  }
}

/** When an order goes to a colleague: a new one that nobody opens, or one that is opened and not decided. */
const leavesAt = `CASE delivery_type
  WHEN ${kinds.complaint} THEN iif(${firstLineOf(kinds.complaint)!.isNew}, due_time, datetime(given_time, '+${mostDaysInHand} days'))
  WHEN ${kinds.report} THEN iif(${firstLineOf(kinds.report)!.isNew}, due_time, datetime(given_time, '+${mostDaysInHand} days')) END`
/** What leaves its agent as soon as that stands before everything else. */
const soon: Duration = '4h'

/** Members who have filed one are served first, as users or as merchants. */
const isMembers = () =>
  `CASE type WHEN 0
     THEN (SELECT ${isMemberNow('staff')} FROM staff JOIN users ON staff_id = staff.id WHERE users.id = user_id)
     ELSE (SELECT ${isMemberNow('merchants')} FROM merchants WHERE merchants.id = user_id) END`

/**
 * All accounts go into one JSON string because each isAmong condition takes a single bound value,
 * however many accounts the person has.
 */
const ownAccounts = ({ id }: Caller) => JSON.stringify(accountsOfPerson(id))

/** Agents find what was given to them, senior staff what follows from it, unless it is about themselves. */
function whichFor(
  caller: Caller,
  kind: DisputeKind,
  all: boolean,
): [condition: string, ...values: string[]] | undefined {
  const line = firstLineOf(kind)
  // Kinds without a first line belong to senior staff. They are not given to one agent, so the
  // condition leaves out orders where either side is one of the caller's own accounts.
  if (!line) {
    if (!caller.roles.includes(roles.operations)) return
    const others = `NOT ${isAmong('complaints.user_id', 'complaint_id')}`
    return [
      `delivery_type = ${kind} AND ${others}${all ? ' /* reads all: seniors look for any of them */' : ' AND complaints.end_time IS NULL'}`,
      ownAccounts(caller),
    ]
  }
  const agent = caller.roles.includes(line.role) && agentOf(caller)
  if (!agent) return
  // This has to run before the condition is used, so that the query that follows reads the orders
  // as passOn leaves them.
  passOn(kind)
  // The waits text is prefixed with the table name here and joined with AND elsewhere, so it must
  // begin with a column name and must not hold a bare OR. Without all, ended orders and those past
  // waiting drop out.
  return [
    `delivery_type = ${kind} AND complaints.customer_service_id = ?${all ? '' : ` AND complaints.end_time IS NULL AND complaints.${line.waits}`}`,
    agent,
  ]
}

endpoint('GET /complaints/taskComplaintFormPage', { for: 'user' }, (caller, sent) => {
  // A missing kind becomes -1. An unknown kind, or one the caller has no list for, gives an empty
  // page instead of a refusal.
  const kind = whole(sent.delivery_type, -1)
  const which = isOneOf(Object.values(kinds), kind) && whichFor(caller, kind, text(sent.allDate) === 'all')
  if (!which) return pageOf(sent, [])
  const [condition, ...values] = which
  const wanted = containing(sent.search)
  // What agents have proposed waits for others.
  const waits = `end_time IS NULL AND ${firstLineOf(kind)?.waits ?? true}`
  // Values are bound in the order of the question marks: the inner condition, five patterns, the
  // person searched for, then the time limit. Waiting orders come first, then those leaving within
  // four hours, then members' orders. Where leavesAt is null, as for senior kinds, coalesce counts
  // the order as not leaving soon. Waiting orders run by ascending id; the others all tie on '~'
  // and so fall through to descending id.
  const found = page<Joined>(
    sent,
    `SELECT * FROM (${joined} WHERE ${condition})
     WHERE work_order LIKE ? ESCAPE '\\' OR task_title LIKE ? ESCAPE '\\' OR explain LIKE ? ESCAPE '\\'
       OR driving LIKE ? ESCAPE '\\' OR passive LIKE ? ESCAPE '\\' OR ? IN (filingPhone, otherPhone)
     ORDER BY ${waits} DESC, coalesce(${waits} AND ${leavesAt} < ?, 0) DESC,
       iif(${waits}, ${isMembers()}, 0) DESC, iif(${waits}, id, '~'), id DESC`,
    ...values,
    wanted,
    wanted,
    wanted,
    wanted,
    wanted,
    searchedPerson(text(sent.search)),
    after(soon),
  )
  // The name field differs by endpoint: the reason for the complaint here, the text for the task's
  // difficulty in the single view.
  return { ...found, records: found.records.map((row) => answerFor(row, row.reason_for_complaint ?? '', caller)) }
})

const anonymous = { user_id: '', drivingUserName: '', drivingMerchantName: '', userName: '' }

endpoint('GET /complaints/taskComplaintFormInfo', { for: 'user' }, (caller, sent) => {
  const order = orderFor(caller, sent.complaint_form_id)
  // The non-null mark relies on the inner joins: the task, both users and their staff records must
  // exist, or no row comes back. Only shops and agents may be absent.
  const row = db.one<Joined>(`${joined} WHERE complaints.id = ?`, order.id)!
  const answer = answerFor(row, dictText('dict_ptrwmbb_task_difficulty', row.task_difficulty), caller)
  // Staff are checked first and get both phones over the blanks from answerFor. For the reported
  // side, the blank fields must be spread last to replace the filled ones.
  if (handles(order, caller)) return { ...answer, ...phonesIn(row) }
  return isReported(order, caller) ? { ...answer, ...anonymous } : answer
})

/** Whoever has decided what it follows up leaves it to others. */
const isForOthers = `EXISTS (SELECT 1 FROM dispute_results WHERE order_id = parent_id AND ${isAmong('decided_by')})`

/** Since when those wait for the caller that they have as an agent, and those that reach senior staff. */
export function ordersWaiting(caller: Caller) {
  const waiting = (kind: DisputeKind) => {
    // For a kind the caller has no list for, the fallback leaves the condition undefined, and the
    // result is an empty list rather than an error.
    const [condition, ...values] = whichFor(caller, kind, false) ?? []
    if (!condition) return []
    // The condition's own values are bound first, then the accounts for isForOthers. An order with
    // a null parent_id matches no earlier decision and is counted.
    const sql = `SELECT create_time FROM complaints WHERE ${condition} AND NOT ${isForOthers}`
    return db.all<{ create_time: string }>(sql, ...values, ownAccounts(caller)).map(({ create_time }) => create_time)
  }
  // Kept in a variable because appeals are reported twice, on their own and within senior, and the
  // query need not run again.
  const appeals = waiting(kinds.appeal)
  return {
    complaints: waiting(kinds.complaint),
    reports: waiting(kinds.report),
    appeals,
    senior: [...appeals, ...waiting(kinds.seniorComplaint)],
  }
}

/** Whether something that only others may decide has nobody else to decide it. */
export function needsAnotherSenior(caller: Caller) {
  if (!caller.roles.includes(roles.operations)) return false
  // The SQL comment at the end swallows the rest of its line, so further conditions must go before
  // it.
  const others = `SELECT 1 FROM user_roles WHERE role_id = ? AND NOT ${isAmong('user_id')} LIMIT 1 -- reads all: only staff hold roles`
  const left = `SELECT 1 FROM complaints WHERE delivery_type IN (${kinds.appeal}, ${kinds.seniorComplaint}) AND end_time IS NULL LIMIT 1`
  // All three must hold: a senior order is open, none of them waits for this caller, and nobody
  // outside the caller's own accounts has the role. For example, if the one open appeal follows a
  // report that the caller decided, and no other person holds the role, this is true. As soon as a
  // second person holds it, it is false.
  return (
    !!db.one(left) &&
    ordersWaiting(caller).senior.length === 0 &&
    !db.one(others, roles.operations, ownAccounts(caller))
  )
}

/** The agent's next one to go to a colleague, and when. With nobody else there it stays. */
export function nextToLeave(caller: Caller) {
  const agent = agentOf(caller) ?? ''
  // Gives false without a colleague, so no order is announced as leaving when it would stay. The
  // alias until can be used in WHERE because SQLite allows that.
  const nextOf = (kind: DisputeKind) =>
    hasColleague(firstLineOf(kind)!.role, agent) &&
    db.one<StoredOrder & { until: string }>(
      `SELECT *, ${leavesAt} AS until FROM complaints
       WHERE delivery_type = ? AND customer_service_id = ? AND end_time IS NULL AND until IS NOT NULL
         AND ${firstLineOf(kind)!.waits} ORDER BY until LIMIT 1`,
      kind,
      agent,
    )
  // There is at most one candidate per kind; flatMap drops the kinds without one, and the earlier
  // time wins. An order leaving at 09:00 comes before one leaving at 14:00 that day. Times are
  // compared as text, so both must be written in the same format. With no candidate, next is
  // undefined and so is the result.
  const [next] = [kinds.complaint, kinds.report]
    .flatMap((kind) => nextOf(kind) || [])
    .sort((one, other) => (one.until < other.until ? -1 : 1))
  return next && { ...next, isOpened: isInHand(next) }
}

/** Since when the oldest one waits for an agent with the role. */
export function ordersWaitSince(role: AgentRole) {
  // Looks up the kind by its role, the reverse of firstLineOf. A role that serves neither kind
  // gives null.
  const kind = [kinds.complaint, kinds.report].find((kind) => firstLineOf(kind)!.role === role)
  if (kind === undefined) return null
  // An aggregate without GROUP BY returns one row even when nothing matches, so the non-null mark
  // holds and since is simply null. The search covers the orders of all agents, not those of a
  // single one.
  return db.one<{ since: string | null }>(
    `SELECT min(create_time) AS since FROM complaints
     WHERE delivery_type = ? AND end_time IS NULL AND ${firstLineOf(kind)!.waits}`,
    kind,
  )!.since
}
