import { moment } from '@/common/util/moment'
import { $cal, exactMoney } from '@/common/util/money'
import { frozenStates, type WalletBill } from '@contract/money'
import { isIn } from '@contract/states'

/** Nothing before it is known; what is no number is shown as it comes. */
export const totalText = (sum: number | string | undefined) =>
  sum === undefined ? '' : Number.isFinite(Number(sum)) ? exactMoney(sum) : `${sum}`

/** A settled commission as a row shows it: what arrived after tax. */
export function commissionLine(bill: WalletBill) {
  const amount = Number(bill.amount) || 0
  const net = $cal.accSub(Math.abs(amount), Number(bill.paying_taxes) || 0)
  const isFrozen = isIn(frozenStates, Number(bill.money_state)) && bill.thaw_time
  return {
    title: bill.business_name,
    about: [moment(bill.change_record_time || bill.time).format('MM月DD日 HH:mm')],
    amount: `￥${amount < 0 ? '-' : ''}${exactMoney(net)}`,
    isIncome: amount > 0,
    remainder: isFrozen ? [`${moment(bill.thaw_time).format('YYYY.MM.DD')}可结算`] : [],
  }
}

export const commissionSums = (bills: Pick<WalletBill, 'amount'>[]) => {
  const earned = bills.map(({ amount }) => Number(amount)).filter((amount) => amount > 0)
  return [{ label: '总佣金', text: `¥ ${exactMoney(earned.reduce<number>($cal.accAdd, 0))}` }]
}
