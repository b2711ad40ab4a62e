import type { SettlementBill, SettlementRemark } from '@contract/distribution/figures'

/** What a settlement was worked out from. A remark that can't be read tells nothing. */
function remarkOf(text: string | null): Partial<SettlementRemark> {
  try {
    return (JSON.parse(text || '{}') as Partial<SettlementRemark> | null) ?? {}
  } catch {
    return {}
  }
}

export function settlementLayout({ business_name: title, amount, time, bill_number, balance, remark }: SettlementBill) {
  const { settlementStartTime = '', settlementEndTime = '', actual_amount = '' } = remarkOf(remark)
  return {
    icon: '/static/images/distribution/commission.png',
    title,
    amount: `+${amount}`,
    rows: [
      { label: '结算金额', text: `¥${amount}` },
      { label: '收益来源', text: '商务' },
      { label: '结算时间', text: [settlementStartTime, settlementEndTime].filter(Boolean).join('至') },
      { label: '实际销售总金额', text: `${actual_amount}` },
      { label: '到账时间', text: time },
      { label: '账单编号', text: bill_number },
      { label: '账户余额', text: `¥${balance}` },
    ],
  }
}
