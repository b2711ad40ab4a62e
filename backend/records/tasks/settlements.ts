import { paysByFigures, pricesInteractions, seatPay } from '../../../contract/tasks/budget'
import { later } from '../../../contract/tasks/checks'
import { isFirstVersion } from '../../../contract/tasks/firstVersion'
import { beyondMost, duePay, evaluationDays, expectedPay, extensionDays, mostTimes } from '../../../contract/tasks/pay'
import { firstReturnDay } from '../../../contract/tasks/reviews'
import type { SharedLink } from '../../../contract/tasks/steps'
import { takeStates } from '../../../contract/tasks/takes'
import { isInvitation, isShared } from '../../../contract/tasks/workKinds'
import { centsOf, yuan } from '../../core/cents'
import { after, isDay, now, today, type Duration } from '../../core/clock'
import { db } from '../../core/database'
import { booked, frozenFor, whenFree, type Bill } from '../../core/ledger'
import { repaidInWords } from '../../core/movements'
import { text, whole } from '../../core/read'
import { refuse } from '../../core/refuse'
import { schema } from '../../core/schema'
import { holdPay, isPayFrozen, pay, postponePay, releasePay, takeBackPay } from '../../core/taskMoney'
import { promotionPaid } from '../goods/promotionIncome'
import { dayInWords, daysInWords, momentInWords, sentence } from '../messages/notifications'
import { areCurrent, figuresOf } from './figures'
import { reopened, stepsOf } from './handIn'
import { tellTalent } from './takeNotices'
import { abandonedWork, dayIn, findTake, isUnpaid, stolenWork, until, type Take } from './takes'
import { paidTask } from './taskFunds'
import { taskById, type StoredTask } from './tasks'

type Sent = Record<string, unknown>

/** What a take has been paid, one row for each payment. Its place in the row is part of the payment's key in the ledger. */
schema('settlements', [
  `CREATE TABLE settlements (
    take_id TEXT NOT NULL REFERENCES takes (id) ON DELETE CASCADE,
    number INTEGER NOT NULL,
    cents INTEGER NOT NULL,
    create_time TEXT NOT NULL,
    period_start TEXT,
    period_end TEXT,
    PRIMARY KEY (take_id, number)
  ) STRICT, WITHOUT ROWID`,
])

interface Settlement {
  take_id: string
  number: number
  cents: number
  create_time: string
}

export const settlementsOf = (takeId: string) =>
  db.all<Settlement>('SELECT * FROM settlements WHERE take_id = ? ORDER BY number', takeId)

/** By its merchant or, for work that promotes goods, by the platform. */
export const paidFor = (takeId: string) =>
  settlementsOf(takeId).reduce((sum, { cents }) => sum + cents, promotionPaid(takeId))

const keyOf = ({ take_id, number }: Pick<Settlement, 'take_id' | 'number'>) => `take ${take_id} ${number}`
const takeOf = ({ movement, key }: Bill) => (movement === 'pay' && /^take (\S+) /.exec(key)?.[1]) || ''

/** The pays that the talent can't use yet. Time may have freed some already; work without pay has none. */
const waitingPays = (take: Take) =>
  settlementsOf(take.id).filter((settlement) => settlement.cents && isPayFrozen(keyOf(settlement)))

const confirmation: Duration = `${evaluationDays}d`
const extension: Duration = `${extensionDays}d`

/** How long a merchant may take to evaluate before the pay is free by itself. */
const frozenUntil = (freeze_end_time: string) => ({ freeze_end_time, due_time: freeze_end_time })

/**
 * What the task has set aside for one talent, also for one who is still to come. Open work can be paid again and
 * again: what others at work there are to get first stays for them, and the merchant's available money pays the rest.
 */
export function setAsideFor(task: StoredTask, takeId = '') {
  const { others } = db.one<{ others: number }>(
    `SELECT count(*) AS others FROM takes WHERE task_id = ? AND id <> ? AND ${isUnpaid}
       AND NOT EXISTS (SELECT 1 FROM settlements WHERE take_id = takes.id AND cents > 0)`,
    task.id,
    takeId,
  )!
  return Math.max(frozenFor(task.id) - others * seatPay(task), 0)
}

/** Payments for open work may have used up what was meant for its free seats. */
export const canPay = (task: StoredTask, takeId?: string) => setAsideFor(task, takeId) >= seatPay(task)

/**
 * Which part of a pay comes from available money. The merchant has confirmed the parts that the page showed: none when
 * everything was to come from what the task has set aside, else what is beyond the expected pay, or beyond what is left.
 */
function fromAvailable(take: Take, cents: number, sent: Sent) {
  const task = taskById(take.task_id)
  const shown = centsOf(text(sent.moneyAvailable) || '0')
  // Not every dialog counts what interactions add, and the figures may have changed since.
  const pays = [expectedPay(task), expectedPay(task, figuresOf(take))]
  if (!shown && cents > seatPay(task)) refuse('不能超过工作设置金额')
  if (cents > Math.max(seatPay(task), ...pays.map((pay) => pay * mostTimes))) refuse(beyondMost)
  const held = setAsideFor(task, take.id)
  if ([seatPay(task), ...pays].some((pay) => cents - Math.min(cents, pay, held) === shown)) return shown
  return cents > held && !shown
    ? refuse(`工作的冻结金额只够支付${yuan(held)}元，其余要从可用金额支付。请刷新后单独给这位达人结算。`)
    : refuse('付款金额的组成已变化，请刷新后重新确认。')
}

/** What the work has earned by now and hasn't been paid. */
export const dueFor = (take: Take, task = taskById(take.task_id)) =>
  duePay(task, {
    figures: figuresOf(take),
    links: JSON.parse(take.work || '[]') as SharedLink[],
    paid: paidFor(take.id),
  })

/** Friends who have joined, or readers who are paid for: work that needs no word of its talent. */
export function hasCounted(take: Take) {
  const task = taskById(take.task_id)
  return isInvitation(task) ? take.invite_num > 0 : isShared(task) && dueFor(take, task) > 0
}

/** The days that are paid, where the dialog asks for them. */
function periodOf(sent: Sent) {
  const [period_start, period_end] = [text(sent.settlement_start_time), text(sent.settlement_end_time)]
  if (!period_start && !period_end) return
  if (!isDay(period_start)) refuse('请选择结算起始日期')
  return isDay(period_end) ? { period_start, period_end } : refuse('请选择结算结束日期')
}

function payOut(take: Take, sent: Sent) {
  const before = settlementsOf(take.id).length
  // Whoever sends a payment again, since the line was bad, has seen fewer of them than there are.
  if (whole(sent.settledBefore) < before) refuse('这项工作刚刚又结算了一笔，请核对后再决定是否继续付款。')
  const task = taskById(take.task_id)
  if (paysByFigures(task) && !areCurrent(figuresOf(take))) refuse('作品数据已有变化，请重新点击“立即结算”。')
  const period = periodOf(sent)
  const forWhat = pricesInteractions(task)
    ? `（按互动数据应得${yuan(dueFor(take, task))}元）`
    : period
      ? `（${daysInWords(period.period_start, period.period_end)}）`
      : ''
  const cents = centsOf(sent.income)
  const available = fromAvailable(take, cents, sent)
  const settlement = { take_id: take.id, number: before + 1, cents, create_time: now() }
  db.insert('settlements', { ...settlement, ...period })
  const thawTime = after(confirmation)
  // Shared links may have no pay at all.
  if (cents)
    pay({
      key: keyOf(settlement),
      cents,
      fromAvailable: available,
      task: paidTask(task),
      talent: take.user_id,
      thawTime,
    })
  tellTalent(
    take,
    '工作已结算',
    `的商家结算了${yuan(cents)}元${forWhat}。商家评价后即可提现；商家没有评价的，${momentInWords(thawTime)}起可以提现。`,
  )
  return thawTime
}

export const settle = (take: Take, sent: Sent) => ({ settle_time: now(), ...frozenUntil(payOut(take, sent)) })

/** The work goes on, and may be paid again. */
export function settleMore(take: Take, sent: Sent) {
  payOut(take, sent)
  return { settle_time: now() }
}

const billsOf = (pays: Settlement[]) => pays.flatMap((settlement) => booked('pay', keyOf(settlement)))

/** Nothing more is to come; the merchant still evaluates what was paid. Each pay has a day of its own, or has arrived. */
export function finish(take: Take) {
  const task = taskById(take.task_id)
  const due = pricesInteractions(task) ? dueFor(take, task) : 0
  const told = due ? `还有${yuan(due)}元没有结算。如有异议，可以在工作详情中投诉。` : '感谢您的付出。'
  tellTalent(take, '工作已结束', `已结束，${told}`)
  const arrivals = billsOf(settlementsOf(take.id)).map((bill) => bill.end_time ?? bill.thaw_time ?? '')
  const due_time = after(confirmation)
  return { due_time, freeze_end_time: arrivals.toSorted().at(-1) || due_time }
}

export function dismiss(take: Take, sent: Sent) {
  const reason = text(sent.status_description) || text(sent.reason)
  const told = reason && `原因：${sentence(reason)}`
  tellTalent(take, '工作已停止', `已由商家停止，没有结算酬劳。${told}如有异议，可以在工作详情中投诉。`)
  // No merchant is blamed for work that has failed for one of these reasons.
  const isReserved = [abandonedWork, stolenWork].includes(reason)
  return { status_description: isReserved || !reason ? '商家已停止该工作。' : reason, due_time: null }
}

export function sendBack(take: Take, sent: Sent) {
  if (settlementsOf(take.id).length) refuse('该工作已经结算过，不能退回。')
  const [day, reason] = [text(sent.work_end_date), text(sent.reason)]
  const task = taskById(take.task_id)
  if (!reason.trim() && isFirstVersion(task)) refuse('请输入退回原因')
  if (!isDay(day)) refuse('请选择反馈时限')
  if (day < today()) refuse('反馈时限不能早于今天，请重新选择。')
  const deadline = later(day, firstReturnDay(task, dayIn))
  const told = `需要修改，最晚${dayInWords(deadline)}重新提交。${reason && `原因：${sentence(reason)}`}`
  tellTalent(take, '工作被退回', told, 'to do')
  const work = take.work && JSON.stringify(reopened(stepsOf(take)))
  return { status_description: reason, work, ...until(deadline) }
}

const isOpen = (take: Take) => !!taskById(take.task_id).is_multiple_settlement

/** What talents read once they can use it. */
const arrivedInWords = (bills: Bill[]) => {
  const cents = bills.reduce((sum, { account, money }) => sum + (account === 'wallet' ? money : 0), 0)
  return `${yuan(cents)}元酬劳已转入可提现余额${repaidInWords(...bills)}`
}

/** Open work may go on for long after a pay has become free: no step of its life tells the talent then. */
whenFree((bill) => {
  const take = findTake(takeOf(bill))
  if (!take || !isOpen(take)) return
  tellTalent(take, '酬劳已到账', `的${arrivedInWords([bill])}。`)
})

/**
 * The merchant has evaluated, or the time for it is over: the talent can use the money. `told` says where it is now;
 * it's empty for work without pay, and for pays that the talent has been told of.
 */
export function release(take: Take) {
  const waiting = waitingPays(take)
  waiting.map(keyOf).forEach(releasePay)
  const bills = billsOf(isOpen(take) ? waiting : settlementsOf(take.id))
  const planned = take.freeze_end_time
  return {
    told: bills.length ? arrivedInWords(bills) : '',
    free: { due_time: null, freeze_end_time: planned && planned < now() ? planned : now() },
  }
}

export function extend(take: Take, sent: Sent) {
  if (take.extend_time) refuse('该笔酬劳已经延期过一次。')
  const waiting = waitingPays(take)
  if (isOpen(take) && !waiting.length) refuse('酬劳已经到账，不能再延期。')
  const moment = after(extension, take.freeze_end_time!)
  waiting.forEach((pay) => postponePay(keyOf(pay), moment))
  const reason = text(sent.remark).trim()
  tellTalent(
    take,
    '酬劳延期支付',
    `的商家将酬劳延期到${momentInWords(moment)}支付。${reason ? `原因：${sentence(reason)}` : '如有疑问，请联系商家。'}`,
  )
  return { extend_time: 1, ...frozenUntil(moment) }
}

/** While people disagree about the work, neither its time nor its pay moves on. Steps under review wait already. */
export function hold(take: Take) {
  waitingPays(take).map(keyOf).forEach(holdPay)
  const pause_time = take.status === takeStates.underReview ? take.pause_time : now()
  return { former_status: take.status, pause_time, due_time: null }
}

/** Nothing is paid any more. What the talent can use already stays theirs. */
export function takeBackPays(take: Take) {
  for (const pay of waitingPays(take)) {
    takeBackPay(keyOf(pay))
    db.run('DELETE FROM settlements WHERE take_id = ? AND number = ?', take.id, pay.number)
  }
}

/**
 * Nobody gets a pay sooner or later by a complaint that is taken back at once. If its day has passed meanwhile, the
 * merchant has time again to evaluate before it is free by itself.
 */
export function letGo(take: Take) {
  const next = (planned: string) => (planned > now() ? planned : after(confirmation))
  const planned = take.freeze_end_time
  const waiting = waitingPays(take)
  for (const pay of waiting) postponePay(keyOf(pay), next(planned ?? after(confirmation, pay.create_time)))
  const wait = frozenUntil(next(planned ?? ''))
  return planned && isOpen(take) && !waiting.length ? { ...wait, freeze_end_time: planned } : wait
}
