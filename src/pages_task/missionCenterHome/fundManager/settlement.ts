import { settlementStates as states, type PlannedSettlement, type SettlementState } from '@contract/money'

const texts: Record<SettlementState, [state: string, warns?: boolean]> = {
  [states.failed]: ['执行失败', true],
  [states.done]: ['执行成功'],
  [states.covered]: ['资金充足'],
  [states.short]: ['资金不足', true],
}

/** How a settlement stands: its amount or why it failed, and what is still missing for it. */
export function settlementText({ implementation_status, frozen_amount, reason }: PlannedSettlement) {
  const status = Number(implementation_status) as SettlementState
  const [state, warns = false] = texts[status] ?? []
  if (!state) return { amount: '未知', state: '未知', warns }
  return {
    amount: status === states.failed ? `失败原因：${reason}` : `-${frozen_amount}`,
    state,
    warns,
    missing: status === states.short ? reason : undefined,
  }
}
