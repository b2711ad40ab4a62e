import type { ApiResponse } from '@contract/envelope'
import { entryStates as states, admittedStates, type Merchant, type MerchantCard } from '@contract/merchants'
import { isIn } from '@contract/states'
import type { NavigationRequest } from '@/common/service/router'

/** An answer of "/task/merchant/info", which says in several ways that there is no record. */
export type MerchantAnswer = Pick<ApiResponse<Merchant | MerchantCard | string | null>, 'code' | 'result'>

export const merchantIn = ({ result }: MerchantAnswer) =>
  typeof result === 'object' && result && 'state' in result ? result : undefined

/** May see the work centre: approved, or let in while changes are audited. */
export const isAdmitted = ({ state, tmp_state }: Pick<Merchant, 'state' | 'tmp_state'>) =>
  Number(tmp_state) === 1 || isIn(admittedStates, Number(state))

export const hasNoRecord = ({ code, result }: MerchantAnswer) => Number(code) === 503 || typeof result === 'string'

/** The page that a user's entry into the work centre leads to; nothing when the answer tells nothing. */
export function merchantEntry(answer: MerchantAnswer): NavigationRequest | undefined {
  const merchant = merchantIn(answer)
  if (!merchant) return hasNoRecord(answer) ? { name: 'task-index', params: { ...answer } } : undefined
  const state = Number(merchant.state)
  const { entry_type, remark, tmp_state, payment_time } = merchant
  // Only what the page shows: its address is seen by others, and the record has papers and balances.
  if (state === states.rejected)
    return { name: 'entryFailure', params: { state: merchant.state, entry_type, remark, tmp_state, payment_time } }
  if (isIn(admittedStates, state)) return { name: 'missionCenterHome' }
  // Until the fee is paid nobody audits the entry.
  if (state === states.applied && !merchant.is_fee_due) return { name: 'task-index', params: { result: { state } } }
  return { name: 'settledMerchant', params: { status: 1, state, entry_type, completeIndex: 0 } }
}
