import { isPromotion, promotionKinds } from '../../../contract/goods/promotion'
import { usesCombinations } from '../../../contract/tasks/checks'
import { isFirstVersion } from '../../../contract/tasks/firstVersion'
import { reviewLists } from '../../../contract/tasks/reviews'
import { stepStatus } from '../../../contract/tasks/steps'
import { atWork, headStartMinutes, paid, takeStates as states, withMerchant } from '../../../contract/tasks/takes'
import type { Caller } from '../../core/caller'
import { after, before, now, today, type Duration } from '../../core/clock'
import { db, type Value } from '../../core/database'
import { newId } from '../../core/ids'
import { isSwitchedOn } from '../../core/operator'
import { needed, text } from '../../core/read'
import { refuse } from '../../core/refuse'
import { bannedUntil } from '../people/bans'
import { isSamePerson } from '../people/samePerson'
import { isMemberNow, staffHas } from '../people/staff'
import { areClose, isBlockedBy } from '../people/relations'
import { deliver } from './deliveries'
import { firstWork, handIn, stepsOf } from './handIn'
import { beginPromotion, withTimeForSample } from '../goods/promotionWork'
import { isPlatforms } from '../goods/promotions'
import { handOutCombination, hasCombination, returnCombination } from '../materials/combinations'
import { dayInWords, momentInWords, sentence } from '../messages/notifications'
import { resumeFor } from './resumes'
import { needPunctual } from './missedWork'
import { canPay, hasCounted } from './settlements'
import { tellMerchant, tellTalent } from './takeNotices'
import { findTake, hasBeenPaid, liveTake, until, withdrawn, type Take } from './takes'
import { isRunning, promotesGoods, seatsTaken, taskById, taskNow, type StoredTask } from './tasks'

const headStart: Duration = `${headStartMinutes}m`

const levelOf = ({ staffId }: Caller) =>
  db.one<{ work_level: number }>('SELECT work_level FROM staff WHERE id = ?', staffId)!.work_level

/** Whether the talent has applied lately for other work of this kind that wants no more for three days. */
const appliedLately = ({ id }: Caller, { id: taskId, merchant_id, task_type }: StoredTask) =>
  !!db.one(
    `SELECT 1 FROM takes JOIN tasks ON tasks.id = task_id
     WHERE takes.merchant_id = ? AND takes.user_id = ? AND takes.create_time > ? AND task_id <> ? AND task_type = ?
       AND three_day_restriction = 1 AND takes.status <> ${withdrawn}`,
    merchant_id,
    id,
    before('3d'),
    taskId,
    task_type,
  )

/** Each application and each withdrawal is told to the merchant, who would read of nothing else. */
const mostWithdrawals = 5
const withdrewTooOften = ({ id }: Caller, task: StoredTask) =>
  db.one<{ count: number }>(
    `SELECT count(*) AS count FROM takes WHERE task_id = ? AND user_id = ? AND status = ${withdrawn}`,
    task.id,
    id,
  )!.count >= mostWithdrawals

const isMember = (caller: Caller) => staffHas(caller, isMemberNow('staff'))

/**
 * Work without a review is anybody's at once. Whoever has finished nothing yet shows first that they do it, or one
 * person takes all the seats that there are. What is handed in keeps its seat, too, and may be nothing that a merchant
 * pays for.
 */
const firstSeats = 5
const seatsForEach = 3
const handedInForEach = 2
function needHands({ id }: Caller) {
  const { underWay, waiting, finished } = db.one<{ underWay: number; waiting: number; finished: number }>(
    `SELECT count(*) FILTER (WHERE status IN (${atWork.join()})) AS underWay,
       count(*) FILTER (WHERE status IN (${withMerchant.join()}) AND NOT ${hasBeenPaid}) AS waiting,
       count(*) FILTER (WHERE status IN (${paid.join()}) OR ${hasBeenPaid}) AS finished
     FROM takes JOIN tasks ON tasks.id = task_id WHERE user_id = ? AND NOT ${promotesGoods}`,
    id,
  )!
  const most = firstSeats + seatsForEach * finished
  if (underWay >= most) refuse(`您还有${underWay}项工作没有提交，请先完成后再报名这类直接录用的工作。`)
  if (waiting >= most * handedInForEach)
    refuse(`您有${waiting}项工作在等商家验收，有工作结算后就能再报名这类直接录用的工作。`)
}

/** Members may apply for first-version work before all others. */
const isForMembersYet = (task: StoredTask) =>
  isFirstVersion(task) && !!task.release_time && after(headStart, task.release_time) > now()

/** Nobody could pay for it. */
export const isUnattended = ({ id, merchant_id }: StoredTask) =>
  !isPlatforms(id) && !!bannedUntil(merchant_id, 'signing in')

/** A seat that nothing is left to pay for, or nothing to publish, is nobody's. */
export const hasFreeSeat = (task: StoredTask) =>
  seatsTaken(task.id) < task.employed_num && canPay(task) && (!usesCombinations(task) || hasCombination(task))

/** The platform judges it by a command. The samples have such work all the same, so this is no obstacle to `apply`. */
export const isUnjudged = ({ task_classification }: StoredTask) => !isSwitchedOn() && isPromotion(task_classification)

/** Why somebody can't apply for a task; the first reason that holds is told. */
const obstacles: [
  holds: (caller: Caller, task: StoredTask) => boolean,
  told: string | ((task: StoredTask) => string),
][] = [
  [({ id }, task) => isSamePerson(task.merchant_id, id), '不能报名自己发布的任务'],
  [(_, task) => !isRunning(task) || task.end_date < today(), '该工作已停止报名。'],
  [(_, { start_date }) => start_date > today(), ({ start_date }) => `该工作从${start_date}开始报名。`],
  [(_, task) => isUnattended(task), '该工作的商家暂时不能审核和结算，请先看看其他工作。'],
  [({ id }, { merchant_id }) => isBlockedBy(merchant_id, id), '您暂时不能报名该商家的工作。'],
  [(caller, task) => isForMembersYet(task) && !isMember(caller), `非VIP用户${headStartMinutes}分钟后可领取该任务`],
  [(caller, { id }) => !!liveTake(caller.id, id), '您已经报名过该工作。'],
  [withdrewTooOften, '您已多次取消报名该工作，不能再次报名。'],
  [
    (caller, { task_level, task_skill_level: highest }) =>
      levelOf(caller) < task_level || (highest > 0 && levelOf(caller) > highest),
    '您的用户等级不符合该工作的要求。',
  ],
  [
    ({ id }, task) => !!task.task_limited_audience && !areClose(id, task.merchant_id),
    '该工作只对关注商家的用户开放，请先关注商家再报名。',
  ],
  [appliedLately, '您三天内报名过该商家的同类工作，请过几天再报名。'],
  [(_, task) => !hasFreeSeat(task), '该工作的席位已满，看看其他工作吧。'],
]

/** Answers the new take; nothing when the talent has no resume that could go along. */
export function apply(caller: Caller, taskId: string, orDefault: boolean): Take | undefined {
  const task = taskNow(taskId)
  const obstacle = obstacles.find(([holds]) => holds(caller, task))?.[1]
  if (obstacle) refuse(typeof obstacle === 'string' ? obstacle : obstacle(task))
  needPunctual(caller, task)
  if (task.is_register_review && !isPromotion(task.task_classification)) needHands(caller)
  const resume = resumeFor(caller, `${task.task_type}`, orDefault || isPromotion(task.task_classification))
  if (!resume) return
  const id = newId()
  db.insert('takes', {
    id,
    task_id: task.id,
    merchant_id: task.merchant_id,
    user_id: caller.id,
    status: states.applied,
    create_time: now(),
    delivery_id: deliver(resume, task.merchant_id),
    ...firstWork(task),
  })
  const take = findTake(id)!
  if (isPromotion(task.task_classification)) beginPromotion(take, caller)
  if (!task.is_register_review) tellMerchant(take, '收到新的报名', (work) => `报名了${work}`, reviewLists.applications)
  return take
}

/** Work that goes on for ever gives none until its merchant ends it. */
const deadlineOf = ({ is_multiple_settlement, work_end_date: day }: StoredTask) => (is_multiple_settlement ? null : day)

export function accept(take: Take) {
  const task = taskById(take.task_id)
  if (!isRunning(task)) refuse('该工作已停止，不能再录用。')
  if (isSamePerson(take.merchant_id, take.user_id)) refuse('不能录用自己的账号，请录用其他达人。')
  const banned = bannedUntil(take.user_id, 'signing in')
  if (banned) refuse(`这位达人的账号已封号，${momentInWords(banned)}后才能录用。`)
  // This one is counted already.
  if (seatsTaken(task.id) > task.employed_num) refuse('录用人数已满，可以先增加录用人数。')
  if (!canPay(task, take.id)) refuse('该工作的冻结金额不够支付新录用的达人，请先续费并增加录用人数。')
  const planned = deadlineOf(task)
  if (planned && planned < today()) refuse('该工作的有效期已过，请先延长工作有效期。')
  const deadline = planned && task.task_classification === promotionKinds.source ? withTimeForSample(planned) : planned
  if (usesCombinations(task) && !handOutCombination(task, take.id))
    refuse('该商品没有未使用的作品组合了，请先添加作品组合再录用。')
  tellTalent(
    take,
    '报名已通过',
    deadline ? `的商家录用了您，最晚${dayInWords(deadline)}提交。` : '的商家录用了您，可以开始工作了。',
    'to do',
  )
  return { accept_time: now(), ...until(deadline) }
}

export function reject(take: Take, sent: Record<string, unknown>): Record<string, Value> {
  const task = taskById(take.task_id)
  // Of first-version work merchants may reject applications at once.
  const reason = isFirstVersion(task) ? text(sent.status_description) : needed(sent.status_description, '请填写原因。')
  const isDismissal = take.status !== states.applied
  // Their merchant would keep what has passed, and pay nothing for it.
  if (stepsOf(take).some(({ examineStatus }) => examineStatus === stepStatus.passed))
    refuse('这位达人已有步骤通过审核，不能再取消报名。请等达人提交成果，或终止工作。')
  if (isDismissal && hasCounted(take)) {
    if (!task.is_multiple_settlement) refuse('这位达人的推广已有成果，不能再取消报名。请等达人提交后结算，或终止工作。')
    // Open work has no day on which it would be handed in by itself, and whoever vanished would keep the seat.
    tellTalent(take, '工作已提交', '的商家想取消您的报名。您的推广已有成果，已为您提交，等商家结算。')
    return { ...handIn(take, {}), status: states.instalments }
  }
  tellTalent(
    take,
    isDismissal ? '报名已被取消' : '报名未通过',
    `的商家${isDismissal ? '取消了您的报名' : '没有录用您'}${reason ? `，说明如下：${sentence(reason)}` : '。'}`,
    'task',
  )
  return { status_description: reason, ...leave(take) }
}

/** What a talent who leaves was given is free for somebody else, unless they have published it. */
export function leave(take: Take) {
  if (!take.feedback_time) returnCombination(take.id)
  return until(null)
}
