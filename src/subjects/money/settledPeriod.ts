import type { SettlementRemark } from '@contract/distribution/figures'

/** What a commission was worked out from, as its bill's remark says it. Any other remark tells nothing of it. */
export function settledPeriod(remark: string | null) {
  const { settlementStartTime = '', settlementEndTime = '', actual_amount = '' } = parsed(remark)
  return { period: [settlementStartTime, settlementEndTime].filter(Boolean).join('至'), sales: `${actual_amount}` }
}

function parsed(remark: string | null): Partial<SettlementRemark> {
  try {
    return (JSON.parse(remark || '{}') as Partial<SettlementRemark> | null) ?? {}
  } catch {
    return {}
  }
}
