/*
 * Prepares a merchant's bill for its detail page: one figure, a list of labelled rows, the steps
 * the money goes through, and whether a task can be opened. The type of the bill decides nearly
 * everything: it picks a list of small row builders, each of which reads the bill and may decline,
 * and it tells which bills have steps at all. Signs and prefixes come from the looks shared with
 * billTypes, and nothing here changes the bill.
 */
import { formatMoney } from '@/common/util/money'
import { isIn } from '@contract/states'
import type { DetailRow } from '@/components/DetailRows.vue'
import type { ProgressStep } from '@/subjects/tasks/detailStepBar/DetailStepBar.vue'
import {
  merchantBillTypes as types,
  sampleWork,
  withdrawMethods as methods,
  type MerchantBill,
  type MerchantBillType,
  type WithdrawMethod,
} from '@contract/money'
import { billTypeOf, isServiceFee } from '../money/billTypes'

/**
 * The type is made a number first, so one that arrives as text still matches.
 */
const isOf = (bill: MerchantBill, ...wanted: MerchantBillType[]) => isIn(wanted, Number(bill.type))

/** Gift money is given with a minus sign and used without one. */
const isGiven = ({ deducting_gift_money: gift }: MerchantBill) => `${gift}`.includes('-')
/**
 * The amount without its minus sign, still as text; null or a missing value becomes an empty
 * string, which counts as 0 in a sum.
 */
const giftOf = ({ deducting_gift_money: gift }: MerchantBill) => `${gift ?? ''}`.replace('-', '')

/** What the bill is about in one figure, with its sign. */
export function amountOf(bill: MerchantBill) {
  // The gift is added by its size: money 100 with a gift of "-20" comes to ￥120.00, and a gift
  // that is no number adds nothing.
  if (isOf(bill, types.freeze)) return `￥${formatMoney(Number(bill.money) + (Number(giftOf(bill)) || 0))}`
  // An amount of zero gets no sign, so it never reads as "+0.00" or "-0.00".
  return `${Number(bill.money) ? billTypeOf(bill).sign : ''}${formatMoney(bill.money)}`
}

/** Samples are sent without a task that could be opened. */
export const opensTask = ({ title, task_name }: MerchantBill) =>
  !!task_name && !`${title}${task_name}`.includes(sampleWork)

function methodOf(bill: MerchantBill) {
  const available = isOf(bill, types.in) ? '可用余额' : '可用金额'
  const names: Record<WithdrawMethod, string> = {
    [methods.none]: '',
    [methods.wechat]: '微信',
    [methods.alipay]: '支付宝',
    [methods.frozen]: '冻结金额',
    [methods.available]: available,
    [methods.bankCard]: '银行卡',
  }
  return names[bill.withdraw_method] ?? ''
}

/**
 * A builder that returns undefined leaves its row out, while a row whose text is null or undefined
 * stays and is shown empty.
 */
type Row = (bill: MerchantBill) => [label: string, text: string | null | undefined] | undefined

const money: Row = (bill) => [`${billTypeOf(bill).prefix}金额`, `￥${formatMoney(bill.money)}`]
const gift: Row = (bill) => [isGiven(bill) ? '赠送金' : '赠送金抵扣', `￥${giftOf(bill)}`]
/** Money that comes back brings along the gift money that was in it. */
const giftBack: Row = (bill) => (Number(giftOf(bill)) ? gift(bill) : undefined)
/**
 * taskLabel is declared further down, which works because this body first runs when rowsOf is
 * called, after the module has been evaluated.
 */
const task: Row = ({ task_name }) => (task_name ? [taskLabel, task_name] : undefined)
const started: Row = ({ create_time }) => ['发起时间', create_time]
const created: Row = ({ create_time }) => ['创建时间', create_time]
const arrived: Row = ({ end_time }) => ['到账时间', end_time]
const number: Row = ({ bill_number }) => ['账单编号', bill_number]
/**
 * Only a refund drops the row when its method is 0 or empty; elsewhere the label stays with
 * whatever methodOf finds, even an empty text.
 */
const method: Row = (bill) =>
  isOf(bill, types.refund) && !Number(bill.withdraw_method) ? undefined : ['支付方式', methodOf(bill)]
/**
 * The minus sign is removed for a freeze alone: "-300.00" reads ￥300.00 there, while a settlement
 * shows the text as it came.
 */
const frozen: Row = (bill) => {
  const text = `${bill.amount_to_be_settled}`
  return ['冻结余额', `￥${isOf(bill, types.freeze) ? text.replace('-', '') : text}`]
}
const available: Row = ({ available_balance }) => ['可用余额', `￥${available_balance}`]
const penalty: Row = ({ remark }) => ['处罚结果', remark]

export const taskLabel = '工作名称'

/**
 * The order within a list is the order of the rows on the page. The record type demands a list for
 * each bill type, so a new type in the contract needs one here too.
 */
const rows: Record<MerchantBillType, Row[]> = {
  [types.in]: [money, task, started, arrived, number, method, available],
  [types.refund]: [money, giftBack, task, started, arrived, number, method, available],
  [types.out]: [money, started, arrived, number, available],
  [types.settlement]: [money, task, created, number, method, frozen, available],
  [types.freeze]: [money, gift, task, number, method, frozen, available],
  [types.penalty]: [money, penalty, task, number, created, method, available],
}

/**
 * A type without a list gives no rows instead of failing.
 */
export const rowsOf = (bill: MerchantBill): DetailRow[] =>
  (rows[bill.type] ?? [])
    .map((row) => row(bill))
    .filter((row) => row !== undefined)
    .map(([label, text]) => ({ label, text: text ?? '' }))

/** How far the money has come. A technical service fee is taken at once, so there is nothing to follow. */
export function stepsOf(bill: MerchantBill): ProgressStep[] {
  const followed = isOf(bill, types.out) || (isOf(bill, types.settlement) && !isServiceFee(bill))
  if (!followed) return []
  // A step without a time is dropped, and the last one left is marked with 1. A payout with a
  // creation and a thaw time but no end time gives two steps with status 0 and 1.
  const steps = [
    { title: `发起${bill.type_name}`, time: bill.create_time },
    { title: isOf(bill, types.settlement) ? '预计结算时间' : '平台结算中', time: bill.thaw_time },
    { title: '到账', time: bill.end_time },
  ].filter((step) => step.time)
  return steps.map(({ title, time }, at) => ({ title, time: time!, status: at === steps.length - 1 ? 1 : 0 }))
}
