import { ref } from 'vue'
import { fetchPartnerIndicator } from '@/common/service/partnerApi'
import { getStoredUserInfo } from '@/common/service/session'
import { moment } from '@/common/util/moment'
import { storage } from '@/platform/storage'
import type { ApiResponse } from '@contract/envelope'

const stored = () => `${storage.get('isVip') ?? ''}`
const patience = () => new Promise<false>((resolve) => setTimeout(() => resolve(false), 1000))

/** Whether the partner account is open, for a page that asks anew each time it is shown: "0" it is. */
export function useActivation() {
  const isVip = ref(stored())

  /** Tells whether it has changed. A late answer counts from the next time on, so that nobody waits for it. */
  function check() {
    const before = isVip.value
    isVip.value = stored()
    const { staffId } = getStoredUserInfo()
    if (!staffId) return Promise.resolve(false)
    const asked = fetchPartnerIndicator({ staffId, yearMonth: moment().format('YYYY-MM') })
      .then(() => (isVip.value = stored()) !== before)
      .catch(() => false)
    return Promise.race([asked, patience()])
  }

  return { isVip, check }
}

/** Customer pages show nothing to whom the account is closed; while that is unknown they do. */
export function forPartners<Args extends unknown[], Answer>(ask: (...args: Args) => Promise<Answer>) {
  const closed = stored() === '1'
  const nothing: ApiResponse<never[]> = { success: true, code: 200, message: '', result: [] }
  return (...args: Args) => (closed ? Promise.resolve(nothing) : ask(...args))
}
