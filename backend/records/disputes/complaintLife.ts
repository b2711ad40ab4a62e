import { disputeKinds } from '../../../contract/disputes/complaints'
import { targets } from '../../../contract/disputes/results'
import {
  complaintStates as states,
  reportStates,
  seniorMarks,
  type ComplaintState,
} from '../../../contract/disputes/workOrders'
import { roles } from '../../../contract/people/roles'
import { isIn } from '../../../contract/states'
import { seatPay } from '../../../contract/tasks/budget'
import { payHeld, unpaid } from '../../../contract/tasks/takes'
import { withdrawMethods } from '../../../contract/money'
import type { Caller } from '../../core/caller'
import { centsOf, yuan } from '../../core/cents'
import { after, before, now } from '../../core/clock'
import { db } from '../../core/database'
import { life } from '../../core/life'
import { earn, repaidInWords, topUp } from '../../core/movements'
import { text } from '../../core/read'
import { refuse } from '../../core/refuse'
import { isSamePerson } from '../people/samePerson'
import { served } from '../people/service'
import { hasLeft } from '../people/users'
import { verdictOn } from '../tasks/decidedWork'
import { takes } from '../tasks/takeLife'
import { findTake } from '../tasks/takes'
import { taskById } from '../tasks/tasks'
import { hasWithdrawn, tell, tellOutcome } from './notices'
import { carryOut, decide, highestFine, inWordsFor, noteCompensation } from './penalties'
import { addOrder, decides, findOrder, openedNow, type StoredOrder } from './workOrders'

type Sent = Record<string, unknown>

/** Time and pay of the work stand still from here on. Both sides may complain; the work waits for the end of both. */
export function holdWork(takeId: string) {
  if (findTake(takeId)?.former_status === null) takes.pass(takeId, 'complain')
}

/** Nobody waits longer for their pay, even if nobody decides. */
const longestHold = '30d'
export const holdEnds = ({ create_time }: StoredOrder) => after(longestHold, create_time)

/** Answers whether work or pay had stood still until now, and goes on. What senior staff have decided may end it instead. */
export function letWorkGoOn({ id, take_id }: StoredOrder) {
  const held = take_id ? findTake(take_id) : undefined
  if (!held) return false
  const stoodStill = held.former_status !== null
  const other = `SELECT 1 FROM complaints WHERE take_id = ? AND id <> ? AND delivery_type = ${disputeKinds.complaint} AND end_time IS NULL AND create_time > ?`
  if (stoodStill && db.one(other, held.id, id, before(longestHold))) return false
  const take = stoodStill ? takes.pass(held.id, 'end complaint') : held
  const verdict = verdictOn(take)
  if (verdict) takes.pass(take.id, 'end decided', verdict)
  return isIn([...unpaid, ...payHeld], held.former_status) && !verdict
}

function end(order: StoredOrder) {
  letWorkGoOn(order)
  return { due_time: null, end_time: now() }
}

/** Both sides may have complained about the same work, and each reads of both. */
const tellEnd = (order: StoredOrder, userId: string, outcome: string) =>
  tellOutcome(
    order,
    userId,
    `${userId === order.user_id ? '您的投诉' : '对您的投诉'}已处理`,
    `的投诉已处理完成${outcome}`,
  )

/** Work that the other side has complained about, too, still waits. */
const goesOn = (order: StoredOrder) => (letWorkGoOn(order) ? '，暂停的工作和结算继续进行。' : '。')

function solve(order: StoredOrder, sent: Sent, caller?: Caller) {
  decide(order, sent, caller!)
  served(caller!, roles.complaints, order.id, order.user_id)
  const outcome = goesOn(order)
  for (const userId of [order.user_id, order.complaint_id]) tellEnd(order, userId, outcome)
  return end(order)
}

/** Nothing of it holds before senior staff have agreed. */
function propose(order: StoredOrder, sent: Sent, caller?: Caller) {
  decide(order, sent, caller!)
  served(caller!, roles.complaints, order.id, order.user_id)
  const { user_id, complaint_id, task_id, reason_for_complaint, explain, picture, type, customer_service_id } = order
  addOrder({
    user_id,
    complaint_id,
    task_id,
    reason_for_complaint,
    explain,
    picture,
    type,
    customer_service_id,
    parent_id: order.id,
    delivery_type: disputeKinds.seniorComplaint,
  })
  return { due_time: holdEnds(order) }
}

function withdraw(order: StoredOrder) {
  hasWithdrawn(order)
  tell(order, order.complaint_id, '投诉已撤销', `的投诉已由对方撤销${goesOn(order)}`)
  return end(order)
}

const { filed, accepted, handled, proposed, done } = states
const open = [filed, accepted, handled]

const who = {
  staff: decides,
  /** Reports, appeals and what lies with senior staff stand in the same table, and nobody takes those back. */
  filer: (order: StoredOrder, me: Caller) => order.delivery_type === disputeKinds.complaint && order.user_id === me.id,
}

export const complaints = life<
  StoredOrder,
  keyof typeof who,
  ComplaintState,
  'take up' | 'hand on' | 'solve' | 'propose' | 'withdraw' | 'end'
>({ table: 'complaints', column: 'complaint_status', who }, [
  { from: [filed, accepted], request: 'take up', who: 'staff', to: handled, does: openedNow },
  // Whoever gets it next takes it up anew.
  { from: handled, request: 'hand on', who: 'time', to: accepted, does: () => ({ approval_time: null }) },
  { from: open, request: 'solve', who: 'staff', to: done, does: solve },
  { from: open, request: 'propose', who: 'staff', to: proposed, does: propose },
  { from: open, request: 'withdraw', who: 'filer', to: done, does: withdraw },
  { from: proposed, request: 'end', who: 'time', to: done, does: end },
])

/** Nobody has lost more by one piece of work. What goes beyond small pays stays within the highest fine. */
const mostCompensation = ({ task_id }: StoredOrder) => Math.max(seatPay(taskById(task_id)), highestFine)

/** The platform itself makes good what the filing side has lost. */
function compensate(order: StoredOrder, sent: Sent) {
  if (Number(sent.amountCompensation) === 0) return undefined
  const cents = centsOf(sent.amountCompensation) || refuse('请输入正确的补偿金额。')
  const most = mostCompensation(order)
  if (cents > most) refuse(`补偿金额最多${yuan(most)}元。`)
  if (hasLeft(order.user_id)) refuse('投诉人已注销账号，不能再补偿，请将补偿金额改为0。')
  if (isSamePerson(order.user_id, order.complaint_id)) refuse('投诉双方是同一个人，不能补偿，请将补偿金额改为0。')
  const [key, title] = [`compensation ${order.id}`, '投诉补偿']
  if (order.type === targets.merchant)
    return topUp({ key, cents, merchant: order.user_id, title, method: withdrawMethods.available })[0]
  return earn({ key, cents, user: order.user_id, by: 'compensation', remark: `工单${order.work_order}` })[0]
}

function settle(order: StoredOrder, sent: Sent, caller?: Caller) {
  decide(order, sent, caller!)
  carryOut(order)
  const paid = text(sent.amountCompensation) ? compensate(order, sent) : undefined
  noteCompensation(order, paid?.money ?? 0)
  const complaint = findOrder(order.parent_id!)!
  complaints.pass(complaint.id, 'end')
  const inform = (userId: string, more = '') =>
    tellEnd(complaint, userId, `。处理结果：${inWordsFor(order, userId)}。${more}`)
  inform(complaint.complaint_id)
  inform(complaint.user_id, paid ? `平台补偿您${yuan(paid.money)}元${repaidInWords(paid)}。` : '')
  return { state: reportStates.done, end_time: now() }
}

const markOpened = (order: StoredOrder) => ({ ...openedNow(order), advanced_status: seniorMarks.opened })

export const seniorComplaints = life<StoredOrder, keyof typeof who, ComplaintState, 'open' | 'take up' | 'decide'>(
  { table: 'complaints', column: 'complaint_status', who },
  [
    { from: filed, request: 'open', who: 'staff', to: accepted, does: markOpened },
    { from: [filed, accepted], request: 'take up', who: 'staff', to: handled, does: markOpened },
    { from: open, request: 'decide', who: 'staff', to: done, does: settle },
  ],
)
