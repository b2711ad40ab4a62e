import type { NavigationRequest } from '@/common/service/router'
import { hasNoRecord, merchantEntry, merchantIn, type MerchantAnswer } from '@/subjects/merchants/merchantEntry'
import { entryStates, type Merchant } from '@contract/merchants'
import { isIn } from '@contract/states'

/** What the settings know about becoming a merchant. */
export interface MerchantOffer {
  /** Whether they offer it. */
  teskCentre: boolean
  /** The state of the user's record; -1 without one. */
  infoState: number
  merchantInfo: Partial<Merchant>
}

export function readMerchant(known: MerchantOffer, answer: MerchantAnswer & { success: boolean }): MerchantOffer {
  const merchantInfo = merchantIn(answer)
  if (!merchantInfo) {
    if (hasNoRecord(answer)) return { ...known, teskCentre: true }
    return answer.success ? { ...known, infoState: -1 } : known
  }
  const infoState = Number(merchantInfo.state)
  const isChanging = Number(merchantInfo.tmp_state || 0) !== 0
  const isOpen = !isChanging && isIn([entryStates.applied, entryStates.rejected], infoState)
  // Some servers know a further state, in which one can always begin anew.
  return { teskCentre: isOpen || infoState === 4, infoState, merchantInfo }
}

/** Whoever has applied sees how that stands; only somebody without a record begins an application here. */
export const offerPage = ({ infoState, merchantInfo }: MerchantOffer): NavigationRequest | undefined =>
  infoState === -1
    ? { name: 'settledMerchant', params: { status: 1, entry_type: 0, completeIndex: 0, state: infoState } }
    : merchantEntry({ code: 200, result: merchantInfo as Merchant })
