/*
 * Reads a wallet bill and prepares it for display. Small readers give the kind, the state, whether
 * the money is frozen and the path of a picture; `billRow`, `withdrawalState` and `monthSums`
 * build on them. Codes are compared only after `kindOf` or `stateOf` has made them numbers, since
 * a strict comparison with the raw field would miss digits in a string. Everything is computed
 * from the bills passed in, and nothing is kept between calls.
 */
import type { Sum } from '@/subjects/money/billMonths/MonthHeader.vue'
import { moment } from '@/common/util/moment'
import { $cal, exactMoney } from '@/common/util/money'
import {
  moneyStates as states,
  servicePay,
  walletBillKinds as kinds,
  walletWays as ways,
  frozenStates,
  type WalletBill,
  type MoneyState,
} from '@contract/money'

/**
 * `icon` is a bare name, which `picture` turns into a path.
 */
interface State {
  icon: string
  text: string
  colour: 'amber' | 'green' | 'red'
}
/**
 * Shared by two states, which therefore look the same to the user.
 */
const underWay: State = { icon: 'txz', text: '提现中', colour: 'amber' }
/** What has become of a withdrawal, by its `money_state`; the others are of money that has come in. */
export const withdrawals: Record<MoneyState, State | undefined> = {
  [states.frozen]: undefined,
  [states.frozenPay]: undefined,
  [states.settled]: undefined,
  [states.returned]: undefined,
  [states.withdrawing]: underWay,
  [states.withdrawingStill]: underWay,
  [states.withdrawn]: { icon: 'txcg', text: '提现成功', colour: 'green' },
  [states.withdrawalFailed]: { icon: 'txsb', text: '提现失败', colour: 'red' },
}

/** Codes come as numbers or as digits, and some bills have none. */
export const kindOf = ({ icon_type }: WalletBill) => (`${icon_type ?? ''}` ? Number(icon_type) : undefined)
/**
 * The cast checks nothing: a code outside `MoneyState` passes through, and a lookup in
 * `withdrawals` then gives undefined.
 */
export const stateOf = ({ money_state }: WalletBill) => Number(money_state) as MoneyState
export const isFrozen = (bill: WalletBill) => frozenStates.includes(stateOf(bill))
/** Nobody can name the day on which pay is free that people disagree about. */
export const held = '投诉处理中'
/**
 * A thaw time of 2024-06-30 12:00:00 reads 2024.06.30可结算; without one, `held` stands in.
 */
const freeFrom = ({ thaw_time }: WalletBill) => (thaw_time ? `${moment(thaw_time).format('YYYY.MM.DD')}可结算` : held)
const isReturned = (bill: WalletBill) => stateOf(bill) === states.returned
const hasFailed = (bill: WalletBill) => stateOf(bill) === states.withdrawalFailed

/**
 * No name gives an empty path instead of one that ends in undefined.png.
 */
export const picture = (name: string | undefined) => (name ? `/static/images/pages_mine/${name}.png` : '')

/**
 * Bills without a code end in the default and look like pay. A withdrawal whose state has no entry
 * in `withdrawals` gets an empty path.
 */
function iconOf(bill: WalletBill) {
  switch (kindOf(bill)) {
    case kinds.fee:
    case kinds.redPacket:
      return picture('rc')
    case kinds.task:
      return picture(isReturned(bill) ? 'txtk' : 'rw')
    case kinds.service:
      return picture('kf')
    case kinds.withdrawal:
      return picture(withdrawals[stateOf(bill)]?.icon)
    default:
      return picture('rw')
  }
}

const yuan = (amount: number | string) => `￥${exactMoney(amount)}`

/** A bill as a row of the list shows it. */
export function billRow(bill: WalletBill) {
  const isRedPacket = kindOf(bill) === kinds.redPacket
  const isWithdrawal = kindOf(bill) === kinds.withdrawal
  // Also true while a withdrawal is under way, so its tax and the sum after tax are shown before
  // the money has arrived.
  const arrives = isWithdrawal && !hasFailed(bill)
  // Turns the negative amount of a withdrawal round: -100.00 gives 100, from which the tax is
  // taken below.
  const sent = $cal.accSub(0, bill.amount)
  const about = isRedPacket ? bill.business_name : bill.business_name === servicePay ? '' : bill.task_name
  // `about` and `remainder` keep fixed places and may hold empty or undefined entries, so whoever
  // shows them has to skip those.
  return {
    icon: iconOf(bill),
    title: isRedPacket ? '日常红包' : bill.business_name,
    about: [
      about,
      moment(bill.change_record_time || bill.time).format('MM月DD日 HH:mm'),
      arrives
        ? `税后金额：${yuan($cal.accSub(sent, bill.paying_taxes))}`
        : isWithdrawal
          ? '未到账，已退回余额'
          : undefined,
    ],
    amount: yuan(bill.amount),
    isIncome: Number(bill.amount) > 0,
    remainder: [
      isFrozen(bill) ? freeFrom(bill) : `余额：${yuan(bill.balance)}`,
      arrives ? `个税：${yuan(bill.paying_taxes)}` : undefined,
    ],
  }
}

/** Withdrawals say how they stand. */
export const withdrawalState = (bill: WalletBill) =>
  kindOf(bill) === kinds.withdrawal || [ways.toAlipay, ways.toWechat].some((way) => way === bill.way)
    ? withdrawals[stateOf(bill)]
    : undefined

/** What a month has brought, what has left the account (fees too), and the tax. */
export function monthSums(bills: WalletBill[]): Sum[] {
  // An amount of 0 lands here too, which changes no sum but lets the tax of such a bill count.
  const spent = bills.filter((bill) => Number(bill.amount) <= 0 && !isReturned(bill) && !hasFailed(bill))
  // The sign is dropped after adding up, so -100 and -20 give 120.00. The start value 0 makes an
  // empty month read 0.00.
  const total = (amounts: (number | string)[]) => `¥ ${exactMoney(Math.abs(amounts.reduce<number>($cal.accAdd, 0)))}`
  const amounts = (of: WalletBill[]) => of.map(({ amount }) => amount || 0)
  return [
    { label: '收益', text: total(amounts(bills.filter(({ amount }) => Number(amount) > 0))) },
    { label: '提现', text: total(amounts(spent)) },
    { label: '个税', text: total(spent.map(({ paying_taxes }) => paying_taxes || 0)) },
  ]
}
