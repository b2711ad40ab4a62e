import {
  merchantBillTypes as types,
  moneyStates,
  movedBack,
  walletBillKinds,
  withdrawMethods as methods,
} from '../../contract/money'
import { db } from './database'
import { book, booked, change, frozenFor, type Entry } from './ledger'
import { funds, income, wallet, type Movement } from './movements'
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

/**
 * Gift money bears its share of what a task spends, so it has the same share in whatever comes back. A broken
 * cent stays a gift: it must never turn into money that can be withdrawn.
 */
function parted(taskId: string, cents: number) {
  const { given, whole } = db.one<{ given: number; whole: number }>(
    `SELECT coalesce(-sum(gift), 0) AS given, coalesce(sum(
       CASE movement WHEN 'pay' THEN 0 WHEN 'pay taken back' THEN iif(method = ?, -money - gift, 0) ELSE frozen END
     ), 0) AS whole
     FROM bills WHERE task_id = ? AND task_id <> '' AND account = 'funds'`,
    methods.frozen,
    taskId,
  )!
  const gift = whole ? Math.ceil((given * cents) / whole) : 0
  return { method: methods.frozen, money: cents - gift, available: cents - gift, gift }
}

const unfrozen = (task: PaidTask, cents: number) => ({ ...ofTask(task), ...parted(task.id, cents), frozen: -cents })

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

/** A pay that the talent can't use yet goes back to the merchant, the way it came. */
export function takeBackPay(key: string) {
  change(payOf(key).id, 'take back')
  const settlements = booked('pay', key).filter(({ account }) => account === 'funds')
  const back = settlements.map(({ owner_id, task_id, task_name, task_number, merchant_name, method, money }) => ({
    ...funds(owner_id),
    ...{ task_id, task_name, task_number, merchant_name, method },
    ...(method === methods.frozen ? parted(task_id, money) : { money, available: money }),
    type: types.refund,
    title: '工作酬劳退回',
  }))
  return book('pay taken back', key, back)
}

/** What a merchant, or a task, has paid to talents. */
export const settledBy = (who: 'owner_id' | 'task_id', id: string) =>
  db.one<{ cents: number }>(
    `SELECT coalesce(sum(iif(movement = 'pay', money, -money - gift)), 0) AS cents FROM bills
     WHERE account = 'funds' AND ${who} = ? AND movement IN ('pay', 'pay taken back')`,
    id,
  )!.cents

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
