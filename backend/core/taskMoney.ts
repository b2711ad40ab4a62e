import {
  giftShare,
  handedOver,
  merchantBillTypes as types,
  moneyStates,
  walletBillKinds,
  walletWays as ways,
  withdrawMethods as methods,
} from '../../contract/money'
import { db } from './database'
import { book, booked, change, frozenFor, holdings, postpone, taskBalance, type Bill, type Entry } from './ledger'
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

/**
 * `key` names the one intention behind a movement, never the task alone: a task that is submitted again freezes
 * anew, and a take that is settled three times is paid three times, each under a key of its own. `freeze` and what
 * gives that money back may share a key, and so may `pay` and `takeBackPay`.
 */
interface TaskMovement extends Movement {
  task: PaidTask
}

const termsOf = ({ cents, task }: Omit<TaskMovement, 'key'>) => ({ cents, merchant: task.merchantId, task: task.id })

/** How much of a budget the merchant's gift money is going to pay, for an estimate. */
export const giftFor = (merchantId: string, cents: number) =>
  Math.min(holdings('funds', merchantId).gift, giftShare(cents))

/** Sets money aside for a task, once for each submission. Gift money pays what it can of it. */
export const freeze = ({ key, cents, task }: TaskMovement) =>
  book('freeze', key, termsOf({ cents, task }), () => {
    const gift = giftFor(task.merchantId, cents)
    const money = { money: cents - gift, available: gift - cents, gift: -gift, frozen: cents, task_gift: gift }
    return [{ ...ofTask(task), ...money, type: types.freeze, title: '工作冻结金额', method: methods.available }]
  })

/** Money that leaves a task takes the gift money along that the rest has no room for. */
function giftIn(taskId: string, cents: number) {
  const { frozen, gift } = taskBalance(taskId)
  return Math.min(Math.max(gift - giftShare(Math.max(frozen - cents, 0)), 0), cents)
}

/** A task has ended, was rejected or cancelled: everything that is still set aside for it goes back. */
export const refund = ({ key, task }: Omit<TaskMovement, 'cents'>) =>
  book('refund', key, termsOf({ cents: 0, task }), () => {
    const left = frozenFor(task.id)
    if (!left) return []
    const gift = giftIn(task.id, left)
    const money = { money: left - gift, available: left - gift, gift, frozen: -left, task_gift: -gift }
    return [{ ...ofTask(task), ...money, type: types.refund, title: '工作冻结金额退回', method: methods.frozen }]
  })

/** Gives a part of one task's frozen money to another one of the merchant, as a scheduled release gets its share. */
export function handOver({ key, cents, task, to }: TaskMovement & { to: PaidTask }) {
  if (to.merchantId !== task.merchantId) throw new Error(`The tasks ${task.id} and ${to.id} belong to two merchants.`)
  return book('hand over', key, { ...termsOf({ cents, task }), to: to.id }, () => {
    const gift = giftIn(task.id, cents)
    const both = { type: types.freeze, method: methods.frozen, money: cents }
    return [
      { ...ofTask(task), ...both, title: handedOver, frozen: -cents, task_gift: -gift },
      { ...ofTask(to), ...both, title: '工作冻结金额', frozen: cents, task_gift: gift },
    ]
  })
}

interface Pay extends TaskMovement {
  talent: string
  /** The part of it that the merchant pays beyond what was set aside. */
  fromAvailable?: number
  /** When the talent can use it; at once without. */
  thawTime?: string
}

/** A merchant pays a talent for a task. A take that is settled several times has a key for each settlement. */
export function pay({ key, cents, task, talent, fromAvailable = 0, thawTime }: Pay) {
  if (fromAvailable > cents) throw new RangeError(`${fromAvailable} can't be a part of ${cents}.`)
  return book('pay', key, { ...termsOf({ cents, task }), talent, fromAvailable }, () => {
    const moment = thawTime ? { thaw_time: thawTime, due_time: thawTime } : {}
    const settlement = { ...ofTask(task), type: types.settlement, title: '工作酬劳', ...moment }
    const fromFrozen = cents - fromAvailable
    // Gift money is used up with its share of the pay, and as soon as nothing else is left.
    const { frozen, gift } = taskBalance(task.id)
    const used = Math.max(Math.min(gift, giftShare(fromFrozen)), gift - Math.max(frozen - fromFrozen, 0))
    const entries: Entry[] = [
      { ...settlement, method: methods.frozen, money: fromFrozen, frozen: -fromFrozen, task_gift: -used },
      { ...settlement, method: methods.available, money: fromAvailable, available: -fromAvailable },
    ]
    const earned = { type: walletBillKinds.task, title: '工作结算', way: ways.task }
    return [
      ...entries.filter(({ money }) => money),
      { ...ofTask(task), ...wallet(talent), ...earned, ...income(cents, moneyStates.frozenPay, thawTime) },
    ]
  })
}

const payOf = (key: string) => {
  const { owner_id, id } = booked('pay', key).find(({ account }) => account === 'wallet') ?? refuse('没有这笔酬劳。')
  holdings('wallet', owner_id)
  return db.one<Bill>('SELECT * FROM bills WHERE id = ?', id)!
}

/** Whether the talent can't use a pay yet: it can be released, held, postponed and taken back. */
export const isPayFrozen = (key: string) => payOf(key).state === moneyStates.frozenPay

/** The merchant has confirmed a pay for good: the talent can use it before its time. Nothing more happens after it. */
export function releasePay(key: string) {
  const bill = payOf(key)
  return bill.state === moneyStates.settled ? bill : change(bill.id, 'thaw')
}

/** During a complaint: a pay waits until `postponePay`, `releasePay` or `takeBackPay`. */
export const holdPay = (key: string) => change(payOf(key).id, 'hold')

/** The talent can use a pay from another moment on: after the merchant has extended it, or a complaint has ended. */
export const postponePay = (key: string, thawTime: string) => postpone(payOf(key).id, thawTime)

/** A pay that the talent can't use yet goes back to the merchant, the way it came. */
export const takeBackPay = (key: string) =>
  db.transaction(() => {
    change(payOf(key).id, 'take back')
    return book('pay taken back', key, {}, () =>
      booked('pay', key)
        .filter(({ account }) => account === 'funds')
        .map(({ owner_id, task_id, task_name, task_number, merchant_name, method, money, task_gift }) => ({
          ...funds(owner_id),
          task_id,
          task_name,
          task_number,
          merchant_name,
          method,
          money: money + task_gift,
          available: money + task_gift,
          gift: -task_gift,
          type: types.refund,
          title: '工作酬劳退回',
        })),
    )
  })

/** What a merchant, or a task, has paid to talents. Most bills belong to no task, and the index on tasks leaves them out. */
export const settledBy = (who: 'owner_id' | 'task_id', id: string) =>
  db.one<{ cents: number }>(
    `SELECT coalesce(sum(iif(movement = 'pay', money, -money - gift)), 0) AS cents FROM bills
     WHERE account = 'funds' AND ${who} = ? AND task_id <> '' AND movement IN ('pay', 'pay taken back')`,
    id,
  )!.cents

interface Compensation extends TaskMovement {
  talent: string
  /** What customer service has decided. */
  remark: string
}

const compensation = { title: '工作赔偿', way: ways.service }

/** A merchant makes good what a talent has lost by a task. It comes from what the merchant has available. */
export const compensate = ({ key, cents, task, talent, remark }: Compensation) =>
  book('compensation', key, { ...termsOf({ cents, task }), talent }, () => {
    const fromFunds = { type: types.penalty, method: methods.available, money: cents, available: -cents }
    const toWallet = { type: walletBillKinds.service, money: cents, available: cents }
    return [
      { ...ofTask(task), ...compensation, ...fromFunds, remark },
      { ...ofTask(task), ...wallet(talent), ...compensation, ...toWallet, remark },
    ]
  })
