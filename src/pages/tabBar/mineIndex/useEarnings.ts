import { computed, ref, watch } from 'vue'
import { isSignedIn } from '@/common/service/guest'
import { useAnswer } from '@/common/use/useAnswer'
import { onShow } from '@/platform/page'
import { $http, $store, getStoredUserInfo } from '@/services'
import { staffInfo } from '@/store'
import { partner, renewPartner } from '@/store/partner'

/** The month that the partner's figures are of. */
export const shownMonth = () => partner.record.value?.start_date_time.slice(0, 7) ?? ''

/** What the partner has earned this month, read again at each show of the tab. */
export function useEarnings() {
  const staffId = () => getStoredUserInfo().staffId ?? ''
  const subsidy = useAnswer(() =>
    $http.get('/indicator_statistics/query_guaranteed_subsidy', { staff_id: staffId(), year_month: shownMonth() }),
  )
  const shop = useAnswer(() =>
    $http.get('/tarvoPartner/public/getShopIncome', {
      id: staffId(),
      boss_membership_start_date: staffInfo()?.boss_membership_start_date ?? '',
    }),
  )

  // Money of the last month must not stand under the new one.
  watch(shownMonth, () => {
    subsidy.result.value = undefined
    shop.result.value = undefined
  })

  const reading = ref(false)
  async function load() {
    if (!$store.token) return
    reading.value = true
    // First of all the month: title and amounts belong to the same one.
    await renewPartner().catch(() => {})
    reading.value = false
    if (partner.level.value) await Promise.all([subsidy.load(), shop.load()])
  }
  onShow(load)

  /** How it stands with finding out whether the user is a partner; nothing once that is known, or for a guest. */
  const unknown = computed(() => isSignedIn() && !partner.record.value && (reading.value ? 'loading' : 'failed'))
  return { subsidy: subsidy.result, shop: shop.result, unknown, load }
}
