import { moment } from '@/common/util/moment'
import { exactMoney } from '@/common/util/money'
import { merchantBillTypes as types, type MerchantBill } from '@contract/money'
import { billTypeOf } from '../money/billTypes'

const isServiceFee = ({ title }: MerchantBill) => title.startsWith('技术服务费')

/** From what a bill was paid; a movement inside the account needs no such note. */
function noteOf(bill: MerchantBill) {
  const type = Number(bill.type)
  if (type === types.penalty || (type === types.settlement && isServiceFee(bill))) return '从可用金额中扣除'
  return type === types.settlement ? '从冻结金额中扣除' : ''
}

const changesFrozen = (bill: MerchantBill) =>
  [types.settlement, types.freeze].some((type) => type === Number(bill.type)) && !isServiceFee(bill)

/** A bill as the page of its task shows it. */
export function taskBill(bill: MerchantBill) {
  const { icon, prefix, sign } = billTypeOf(bill)
  return {
    icon,
    title: prefix ? `${prefix}: ${bill.title}` : bill.title,
    about: [noteOf(bill), moment(bill.create_time).format('MM月DD日 HH:mm')],
    amount: prefix && sign + exactMoney(bill.money),
    isIncome: sign === '+',
    remainder: changesFrozen(bill) ? [`此工作冻结余额:${bill.task_freeze_balance || 0}`] : [],
  }
}
