/*
 * Turns one wallet bill into the layout of its detail page: icon, title, amount, rows of label and
 * text, and for some bills progress steps. `billLayout` walks the table `layouts` from the top and
 * hands the bill to the drawing function of the first line that fits. The drawing functions keep
 * no state and share small row builders, so a label reads alike for different kinds. Kind and
 * state are read through `kindOf` and `stateOf`, because the raw codes may be digits in a string.
 */
import { settledPeriod } from '@/subjects/money/settledPeriod'
import type { BillLayout } from '@/subjects/money/billMonths/BillDetail.vue'
import type { DetailRow } from '@/components/DetailRows.vue'
import type { ProgressStep } from '@/subjects/tasks/detailStepBar/DetailStepBar.vue'
import { $cal, formatMoney } from '@/common/util/money'
import { moneyStates as states, walletBillKinds as kinds, walletWays as ways, type WalletBill } from '@contract/money'
import { held, isFrozen, kindOf, picture, stateOf, withdrawals } from '../walletBills/walletBill'

const row = (label: string, text: string | null, more: Partial<DetailRow> = {}) => ({
  label,
  text: text ?? '',
  ...more,
})
const yuan = (label: string, amount: string) => row(label, `¥${amount}`)
/**
 * Drops rows without a text. `row` turns null into an empty text, so an absent field disappears
 * here; rows that don't pass through this function stay even when empty.
 */
const filled = (rows: DetailRow[]) => rows.filter(({ text }) => text)
/**
 * A frozen bill without a thaw time shows `held` where the date would stand.
 */
const arrival = (bill: WalletBill) =>
  isFrozen(bill) ? row('预估到账时间', bill.thaw_time ?? held) : row('到账时间', bill.end_time)
const ending = (bill: WalletBill) => [row('账单编号', bill.bill_number), yuan('账户余额', bill.balance)]

/** Money that was taken back has its sign already. */
const gained = ({ amount }: WalletBill) => (Number(amount) > 0 ? `+${amount}` : amount)

/** What money was for, besides the kind of the bill: a task, a period, goods, a decision. */
function reasons({ remark, task_name, task_number, merchant_name }: WalletBill) {
  // When the remark yields a period, the 说明 row gets an empty text and `filled` drops it, so the
  // remark isn't shown twice. Otherwise a bare month such as 2024-05 becomes 2024年05月, and any
  // other remark stays as it is.
  const { period, sales } = settledPeriod(remark)
  return filled([
    row('发布商家', merchant_name),
    row('工作名称', task_name, { copied: true }),
    row('工作ID', task_number, { copied: true }),
    row('结算时间', period),
    row('实际销售总金额', sales && `¥${sales}`),
    row('说明', period ? '' : remark.replace(/^(\d{4})-(\d\d)$/, '$1年$2月')),
  ])
}

/**
 * A null time means that there is nothing to show beside the title; `stepsAt` makes it an empty
 * text.
 */
type Step = [title: string, time: string | null]
/** Steps with the place of the one at which the movement stands. */
const stepsAt = (now: number, steps: Step[]): ProgressStep[] =>
  steps.map(([title, time], at) => ({ title, time: time ?? '', status: at === now ? 1 : 0 }))

function settlementSteps(bill: WalletBill) {
  // Only a frozen bill without a thaw time gets `held` as its second step. A bill that is no
  // longer frozen falls back to its end time.
  const begun: Step[] = [
    ['发起结算', bill.create_time],
    bill.thaw_time || !isFrozen(bill) ? ['预计结算时间', bill.thaw_time ?? bill.end_time] : [held, null],
  ]
  // Places count from 0: a settled bill stands at 2, the third step, which exists only then. Any
  // other stands at 1, the last of two.
  return stateOf(bill) === states.settled ? stepsAt(2, [...begun, ['结算成功', bill.end_time]]) : stepsAt(1, begun)
}

/**
 * The reason falls back to the name of the task when the remark is empty.
 */
const deduction = (bill: WalletBill): BillLayout => ({
  icon: picture('rc'),
  title: bill.way,
  amount: bill.amount,
  rows: [
    yuan('扣费金额', bill.amount),
    row('扣款原因', bill.remark || bill.task_name),
    row('扣费时间', bill.end_time),
    ...ending(bill),
  ],
})

/**
 * Also draws the bills that fit no line of `layouts`.
 */
const redPacket = (bill: WalletBill): BillLayout => ({
  icon: picture('rc'),
  title: `日常红包：${bill.business_name}`,
  amount: `+${bill.amount}`,
  rows: [
    yuan('红包金额', bill.amount),
    row('红包来源', bill.business_name),
    row('到账时间', bill.end_time),
    ...ending(bill),
  ],
})

/**
 * Pay and returned pay share the kind, so the state decides here. Returned pay has no steps and
 * shows `refund_amount`, with its end time as the time of return.
 */
function taskPay(bill: WalletBill): BillLayout {
  const isReturned = stateOf(bill) === states.returned
  return {
    icon: picture(isReturned ? 'txtk' : 'rw'),
    title: `${isReturned ? '退回' : '结算'}：${bill.task_name || bill.business_name}`,
    amount: gained(bill),
    steps: isReturned ? undefined : settlementSteps(bill),
    rows: [
      isReturned ? yuan('退回金额', bill.refund_amount) : yuan('结算金额', bill.amount),
      ...reasons(bill),
      isReturned ? row('退回时间', bill.end_time) : arrival(bill),
      ...ending(bill),
    ],
  }
}

const servicePay = (bill: WalletBill): BillLayout => ({
  icon: picture('kf'),
  title: `客服结算：${bill.business_name}`,
  amount: gained(bill),
  steps: settlementSteps(bill),
  rows: [
    yuan('结算金额', bill.amount),
    ...reasons(bill),
    stateOf(bill) === states.frozen ? row('预估到账时间', bill.thaw_time) : row('到账时间', bill.end_time),
    ...ending(bill),
  ],
})

function withdrawal(bill: WalletBill): BillLayout {
  const state = stateOf(bill)
  const [isPaid, hasFailed] = [state === states.withdrawn, state === states.withdrawalFailed]
  // The amount of a withdrawal is negative, so subtracting it from 0 gives what was asked for:
  // -100.00 becomes 100, and with 10.00 of tax 90 arrives. After a failure the row for what
  // arrives shows 0 instead.
  const beforeTax = $cal.accSub(0, bill.amount)
  const { icon, text } = withdrawals[state] ?? { icon: undefined, text: '提现失败' }
  // The last step is named after the outcome. Paid and failed withdrawals both stand on it, at
  // place 2; until then the bill stands at 1.
  const steps: Step[] = [
    ['发起提现', bill.create_time],
    ['平台处理中', '一个工作日'],
    [hasFailed ? '提现失败' : '提现成功', bill.end_time],
  ]
  return {
    icon: picture(icon),
    title: `提现：${text}`,
    amount: `¥ ${bill.amount}`,
    steps: stepsAt(isPaid || hasFailed ? 2 : 1, steps),
    rows: [
      yuan('税前金额', formatMoney(beforeTax)),
      yuan('综合税金', bill.paying_taxes),
      yuan('实际到账', formatMoney(hasFailed ? 0 : $cal.accSub(beforeTax, bill.paying_taxes))),
      ...(hasFailed ? [row('失败原因', '网络错误', { warns: true })] : []),
      row('发起时间', bill.create_time),
      ...(isPaid ? [row('到账时间', bill.end_time)] : []),
      row('账单编号', bill.bill_number),
      row('支付方式', '账户余额'),
      ...(isPaid ? [yuan('账户余额', bill.balance)] : []),
    ],
  }
}

/**
 * Its line in `layouts` has no kind, so only the `way` of a bill can lead here.
 */
const earning = (bill: WalletBill): BillLayout => ({
  icon: picture('rw'),
  title: bill.business_name,
  amount: gained(bill),
  rows: [yuan('结算金额', bill.amount), ...reasons(bill), arrival(bill), ...ending(bill)],
})

/** The first line that fits counts: the kind of a bill stands in its code, of older ones only in their `way`. */
const layouts: [kind: number | undefined, ways: string[], draw: (bill: WalletBill) => BillLayout][] = [
  [kinds.fee, [ways.proof], deduction],
  [kinds.redPacket, [ways.redPacket, '日常工作'], redPacket],
  [kinds.task, [ways.task], taskPay],
  [kinds.service, [ways.service], servicePay],
  [kinds.withdrawal, [ways.toAlipay, ways.toWechat], withdrawal],
  [undefined, [ways.orders, ways.team, ways.influencers, ways.cashBack, ways.subsidy, ways.reward], earning],
]

export function billLayout(bill: WalletBill) {
  const code = kindOf(bill)
  // Without the check for undefined, a bill that has no code would match the last line, whose kind
  // is undefined too. Each line tests code and `way` together, so a `way` in an earlier line wins
  // over a code in a later one; reordering the table can change how a bill is drawn.
  const fitting = layouts.find(([kind, older]) => (code !== undefined && code === kind) || older.includes(bill.way))
  return (fitting?.[2] ?? redPacket)(bill)
}
