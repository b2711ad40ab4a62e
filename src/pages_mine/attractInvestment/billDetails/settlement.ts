/*
 * Turns a settlement bill into the icon, title, signed amount and labelled rows of its details.
 */
import { settledPeriod } from '@/subjects/money/settledPeriod'
import type { SettlementBill } from '@contract/distribution/figures'

export function settlementLayout({ business_name: title, amount, time, bill_number, balance, remark }: SettlementBill) {
  // The period and the sales are no fields of the bill; they are read out of its remark.
  const { period, sales } = settledPeriod(remark)
  // The amount appears twice: with a plus sign at the top and with ¥ in the rows.
  return {
    icon: '/static/images/distribution/commission.png',
    title,
    amount: `+${amount}`,
    rows: [
      { label: '结算金额', text: `¥${amount}` },
      { label: '收益来源', text: '商务' },
      { label: '结算时间', text: period },
      { label: '实际销售总金额', text: sales },
      { label: '到账时间', text: time },
      { label: '账单编号', text: bill_number },
      { label: '账户余额', text: `¥${balance}` },
    ],
  }
}
