import { moment } from '@/common/util/moment'
import { exactMoney } from '@/common/util/money'
import { merchantBillTypes as types, withdrawMethods, type MerchantBill } from '@contract/money'
import { billTypeOf, giftNote, isServiceFee } from '../money/billTypes'

const isOf = (bill: MerchantBill, type: number) => Number(bill.type) === type

/** The service fee, and pay beyond what was set aside for the task. */
const sparesFrozen = (bill: MerchantBill) =>
  isServiceFee(bill) || Number(bill.withdraw_method) === withdrawMethods.available

/** From what a bill was paid; a movement inside the account needs no such note. */
function noteOf(bill: MerchantBill) {
  if (isOf(bill, types.penalty)) return '从可用金额中扣除'
  if (!isOf(bill, types.settlement)) return ''
  return sparesFrozen(bill) ? '从可用金额中扣除' : '从冻结金额中扣除'
}

const changesFrozen = (bill: MerchantBill) =>
  isOf(bill, types.freeze) || (isOf(bill, types.settlement) && !sparesFrozen(bill))

/** A bill as the page of its task shows it. */
export function taskBill(bill: MerchantBill) {
  const { icon, prefix, sign } = billTypeOf(bill)
  return {
    icon,
    title: prefix ? `${prefix}: ${bill.title}` : bill.title,
    about: [noteOf(bill), giftNote(bill), moment(bill.create_time).format('MM月DD日 HH:mm')],
    amount: prefix && sign + exactMoney(bill.money),
    isIncome: sign === '+',
    remainder: changesFrozen(bill) ? [`此工作冻结余额:${bill.task_freeze_balance || 0}`] : [],
  }
}
