import { isIn } from '../../../contract/states'
import {
  atWork,
  handedIn,
  paid,
  payHeld,
  takeStates as states,
  unpaid,
  withMerchant,
} from '../../../contract/tasks/takes'
import { taskStates } from '../../../contract/tasks/tasks'
import type { Caller } from '../../core/caller'
import { now } from '../../core/clock'
import { db, type Value } from '../../core/database'
import { life } from '../../core/life'
import { refuse } from '../../core/refuse'
import { approvePromotion, handInPromotion, returnPromotion } from '../goods/promotionWork'
import { isPlatforms } from '../goods/promotions'
import { returnCombination } from '../materials/combinations'
import { accept, apply, isUnattended, leave, reject } from './applications'
import { endDecided } from './decidedWork'
import { handIn, passSteps, returnSteps, sendSteps } from './handIn'
import { rate } from './ratings'
import {
  dismiss,
  extend,
  finish,
  hasCounted,
  hold,
  letGo,
  release,
  sendBack,
  settle,
  settlementsOf,
  settleMore,
} from './settlements'
import { closeWorkCard, tellMerchant, tellTalent } from './takeNotices'
import { planTask } from './taskLife'
import { abandonedWork, received, resumed, taken, withdrawn, type Take } from './takes'
import { isRunning, taskById } from './tasks'

const { applied, accepted, rejected, failed, submitted, underReview, returned, instalments } = states
const { settling, settled, merchantEvaluated, talentEvaluated, completed, underComplaint } = states

const newsOf = ({ task_id: about }: Take) => ({ kind: 'talentNews', about })

/**
 * Work that has begun can be left where it would hold its talent for ever, and where its merchant can't look at what
 * hasn't been begun.
 */
export function mayLeave({ task_id, status, feedback_deadline, feedback_time }: Take) {
  if (!isIn(atWork, status)) return false
  const task = taskById(task_id)
  const isOpen = isRunning(task) && !!task.is_multiple_settlement
  return isOpen || !feedback_deadline || (status === accepted && !feedback_time && isUnattended(task))
}

function withdraw(take: Take) {
  if (take.status === returned && !mayLeave(take)) refuse('工作已退回修改，请按时重新提交。')
  tellMerchant(take, '报名已取消', (work) => `取消了${work}的报名`, take.status === applied ? undefined : newsOf(take))
  closeWorkCard(take)
  // Nobody has given up what its merchant can't pay for.
  return { ...leave(take), ...(isUnattended(taskById(take.task_id)) && { accept_time: null }) }
}

function runOut(take: Take): Record<string, Value> {
  // There was nothing to fill in.
  if (take.status === accepted && hasCounted(take)) {
    tellTalent(take, '工作已提交', '的工作时间已结束，已为您提交，等商家结算。')
    const status = taskById(take.task_id).is_multiple_settlement ? instalments : submitted
    return { ...handIn(take, {}), status }
  }
  // Nobody has published it, so another talent may.
  if (!take.feedback_time) returnCombination(take.id)
  tellTalent(take, '工作失败', '的工作时间已结束，您没有按时提交。')
  if (!isPlatforms(take.task_id))
    tellMerchant(take, '达人未按时提交工作', (work) => `没有按时提交${work}`, newsOf(take))
  // Who has time without end until the merchant ends the work has promised nothing for a day, so it isn't missed.
  const { task_status, is_multiple_settlement } = taskById(take.task_id)
  const isEnded = task_status === taskStates.stopped && is_multiple_settlement
  return { status_description: isEnded ? abandonedWork : '', due_time: null }
}

function missOut(take: Take) {
  tellTalent(take, '报名未通过', '已结束招人，您这次没有被录用。', 'task')
  return { status_description: '工作已结束', ...leave(take) }
}

function evaluate(take: Take, sent: Record<string, unknown>) {
  rate(take, sent.evaluateList)
  const { free, told } = release(take)
  tellTalent(take, '商家评价了您', `的商家评价了您的工作${told && `，${told}`}。`)
  return free
}

/** Merchants who say nothing are content. */
function evaluateUnseen(take: Take) {
  rate(take, [])
  const { free, told } = release(take)
  if (told) tellTalent(take, '酬劳已到账', `的${told}。`)
  return { ...free, extend_time: 2 }
}

/** A complaint ends where it began, so the state to go back to is answered with the other columns. */
function goOn(take: Take) {
  const status = take.former_status!
  const wait = letGo(take)
  const back = { status, former_status: null }
  // The task may have ended in the meantime.
  if (status === applied && !isRunning(taskById(take.task_id))) return { ...back, due_time: now() }
  if (isIn(atWork, status)) return { ...back, ...resumed(take) }
  return isIn(payHeld, status) ? { ...back, ...wait } : back
}

/** Its talent closes the account rather than wait for the merchant any longer. */
function giveUp(take: Take): Record<string, Value> {
  tellMerchant(take, '达人已注销账号', (work) => `已注销账号，${work}不用再结算`, newsOf(take))
  // What was paid before stays paid.
  if (settlementsOf(take.id).length) return { status: settled, ...finish(take) }
  return { status_description: '达人已注销账号，没有结算酬劳。', due_time: null }
}

type Who = 'talent' | 'merchant'
type Request =
  | ('withdraw' | 'accept' | 'reject' | 'send steps' | 'pass steps' | 'return steps' | 'hand in' | 'hand in a part')
  | ('send back' | 'settle' | 'settle more' | 'finish' | 'dismiss' | 'extend' | 'evaluate' | 'run out')
  | ('complain' | 'end complaint' | 'end decided' | 'give up')
  | ('hand in promotion' | 'approve promotion' | 'return promotion')

/** The one life of a take, for talent and merchant. */
const lives = life<Take, Who, Take['status'], Request>(
  {
    table: 'takes',
    column: 'status',
    who: { talent: taken.isOf, merchant: (take, caller) => received.isOf(take, caller) && !isPlatforms(take.task_id) },
  },
  [
    { from: [applied, accepted, returned], request: 'withdraw', who: 'talent', to: withdrawn, does: withdraw },
    { from: applied, request: 'accept', who: 'merchant', to: accepted, does: accept },
    // Work that needs no review of applications.
    { from: applied, request: 'accept', who: 'time', to: accepted, does: accept },
    { from: [applied, accepted], request: 'reject', who: 'merchant', to: rejected, does: reject },
    { from: applied, request: 'run out', who: 'time', to: rejected, does: missOut },

    { from: atWork, request: 'send steps', who: 'talent', to: underReview, does: sendSteps },
    { from: underReview, request: 'pass steps', who: 'merchant', to: accepted, does: passSteps },
    { from: underReview, request: 'return steps', who: 'merchant', to: returned, does: returnSteps },
    { from: atWork, request: 'hand in', who: 'talent', to: submitted, does: handIn },
    { from: atWork, request: 'hand in a part', who: 'talent', to: instalments, does: handIn },
    { from: atWork, request: 'run out', who: 'time', to: failed, does: runOut },
    { from: handedIn, request: 'send back', who: 'merchant', to: returned, does: sendBack },

    // Work that promotes goods is the platform's own, and its staff have no page for it.
    { from: atWork, request: 'hand in promotion', who: 'talent', to: submitted, does: handInPromotion },
    { from: submitted, request: 'approve promotion', who: 'time', to: settling, does: approvePromotion },
    { from: submitted, request: 'return promotion', who: 'time', to: returned, does: returnPromotion },
    { from: settling, request: 'run out', who: 'time', to: completed, does: () => ({ due_time: null }) },

    { from: submitted, request: 'settle', who: 'merchant', to: settled, does: settle },
    { from: instalments, request: 'settle more', who: 'merchant', to: instalments, does: settleMore },
    { from: instalments, request: 'finish', who: 'merchant', to: settled, does: finish },
    { from: instalments, request: 'dismiss', who: 'merchant', to: failed, does: dismiss },
    { from: withMerchant, request: 'give up', who: 'talent', to: failed, does: giveUp },

    { from: settled, request: 'extend', who: 'merchant', to: settled, does: extend },
    { from: talentEvaluated, request: 'extend', who: 'merchant', to: talentEvaluated, does: extend },
    { from: settled, request: 'evaluate', who: 'merchant', to: merchantEvaluated, does: evaluate },
    { from: talentEvaluated, request: 'evaluate', who: 'merchant', to: completed, does: evaluate },
    { from: settled, request: 'run out', who: 'time', to: merchantEvaluated, does: evaluateUnseen },
    { from: talentEvaluated, request: 'run out', who: 'time', to: completed, does: evaluateUnseen },
    { from: settled, request: 'evaluate', who: 'talent', to: talentEvaluated },
    { from: merchantEvaluated, request: 'evaluate', who: 'talent', to: completed },

    {
      from: [applied, rejected, failed, ...unpaid, ...paid],
      request: 'complain',
      who: 'time',
      to: underComplaint,
      does: hold,
    },
    { from: underComplaint, request: 'end complaint', who: 'time', to: underComplaint, does: goOn },
    { from: [...unpaid, ...payHeld], request: 'end decided', who: 'time', to: failed, does: endDecided },
  ],
)

/** Every step may be the last thing that kept a task from ending. */
function moved(take: Take) {
  planTask(take.task_id)
  return take
}

const payments: readonly Request[] = ['settle', 'settle more']

export const takes = {
  ask(caller: Caller, id: string, request: Request, sent?: Record<string, unknown>) {
    const take = moved(lives.ask(caller, id, request, sent))
    if (!payments.includes(request)) db.update('takes', id, { version: take.version + 1 })
    return take
  },
  pass: (id: string, request: Request, sent?: Record<string, unknown>) => moved(lives.pass(id, request, sent)),
}

/** Answers the take as it stands then: work that needs no review of applications begins at once. */
export function applyFor(...application: Parameters<typeof apply>) {
  const take = apply(...application)
  return take && taskById(take.task_id).is_register_review ? takes.pass(take.id, 'accept') : take
}
