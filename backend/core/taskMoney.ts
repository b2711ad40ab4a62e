import { merchantBillTypes as types, moneyStates, movedBack, walletBillKinds } from '../../contract/money'
import { db } from './database'
import { book, booked, change, frozenFor, type Entry } from './ledger'
import { funds, income, methods, wallet, type Movement } from './movements'
import { refuse } from './refuse'

/** The task that money belongs to, as its bills name it. */
export interface PaidTask {
  id: string
  name: string
  number: string
  merchantId: string
  merchantName: string
}

const ofTask = ({ id, name, number, merchantId, merchantName }: PaidTask) => ({
  ...funds(merchantId),
  task_id: id,
  task_name: name,
  task_number: number,
  merchant_name: merchantName,
})

interface TaskMovement extends Movement {
  task: PaidTask
}

/** Sets money aside for a task; `gift` is the part of it that gift money pays. */
export const freeze = ({ key, cents, gift = 0, task }: TaskMovement & { gift?: number }) =>
  book('freeze', key, [
    {
      ...ofTask(task),
      type: types.freeze,
      title: '工作冻结金额',
      method: methods.available,
      money: cents - gift,
      available: gift - cents,
      gift: -gift,
      frozen: cents,
    },
  ])

/** Gift money has paid its share of what was spent, and comes back with its share of the rest. */
function giftIn(taskId: string, cents: number) {
  const { gift, whole } = db.one<{ gift: number; whole: number }>(
    `SELECT coalesce(-sum(gift), 0) AS gift, coalesce(sum(frozen), 0) AS whole FROM bills
     WHERE task_id = ? AND task_id <> '' AND account = 'funds' AND movement <> 'pay'`,
    taskId,
  )!
  return whole ? Math.floor((gift * cents) / whole) : 0
}

function unfrozen(task: PaidTask, cents: number) {
  const gift = giftIn(task.id, cents)
  const money = cents - gift
  return { ...ofTask(task), method: methods.frozen, money, available: money, gift, frozen: -cents }
}

/** A running task needs less than was set aside for it. */
export const moveBack = ({ key, cents, task }: TaskMovement) =>
  book('move back', key, [{ ...unfrozen(task, cents), type: types.freeze, title: movedBack }])

/** A task has ended: what it hasn't spent goes back. */
export function refund({ key, task }: Omit<TaskMovement, 'cents'>) {
  const left = frozenFor(task.id)
  if (!left) return booked('refund', key)
  return book('refund', key, [{ ...unfrozen(task, left), type: types.refund, title: '工作冻结金额退回' }])
}

interface Pay extends TaskMovement {
  talent: string
  /** The part of it that the merchant pays beyond what was set aside. */
  fromAvailable?: number
  /** When the talent can use it; at once without. */
  thawTime?: string
}

/** A merchant pays a talent for a task. */
export function pay({ key, cents, task, talent, fromAvailable = 0, thawTime }: Pay) {
  const settlement = { ...ofTask(task), type: types.settlement, title: '工作酬劳', thaw_time: thawTime ?? null }
  const fromFrozen = cents - fromAvailable
  const entries: Entry[] = [
    { ...settlement, method: methods.frozen, money: fromFrozen, frozen: -fromFrozen },
    { ...settlement, method: methods.available, money: fromAvailable, available: -fromAvailable },
  ]
  const earned = { type: walletBillKinds.task, title: '工作结算', way: '赏金任务' }
  return book('pay', key, [
    ...entries.filter(({ money }) => money),
    { ...ofTask(task), ...wallet(talent), ...earned, ...income(cents, moneyStates.frozenPay, thawTime) },
  ])
}

const payOf = (key: string) => booked('pay', key).find(({ account }) => account === 'wallet') ?? refuse('没有这笔酬劳。')

/** The merchant has confirmed a pay for good: the talent can use it before its time. */
export const releasePay = (key: string) => change(payOf(key).id, 'thaw')

/** A pay waits until `releasePay` or `takeBackPay`. */
export const holdPay = (key: string) => change(payOf(key).id, 'hold')

/** A pay that the talent can't use yet goes back to the merchant. */
export function takeBackPay(key: string) {
  const { id, money, task_id, task_name, task_number } = payOf(key)
  const merchant = booked('pay', key)[0]!.owner_id
  change(id, 'take back')
  return book('pay taken back', key, [
    { ...funds(merchant), task_id, task_name, task_number, type: types.refund, title: '工作酬劳退回', money, available: money },
  ])
}

/** The platform's fee for a task. */
export const takeFee = ({ key, cents, task }: TaskMovement) =>
  book('fee', key, [
    {
      ...ofTask(task),
      type: types.settlement,
      title: '技术服务费支出',
      method: methods.available,
      money: cents,
      available: -cents,
    },
  ])
