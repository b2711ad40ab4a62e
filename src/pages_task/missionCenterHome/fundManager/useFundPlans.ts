import { computed, ref, shallowRef } from 'vue'
import { moment } from '@/common/util/moment'
import { $http, getStoredUserInfo } from '@/services'
import type { FundPlan } from '@contract/money'

/** The plans of the months that were looked at. Each answer is kept under its own month, however late it comes. */
export function useFundPlans() {
  const thisMonth = moment().format('YYYY-MM')
  const month = ref(thisMonth)
  const plans = shallowRef<Record<string, FundPlan>>({})
  const failed = ref(false)

  async function getSteward(asked: string) {
    const merchant_id = getStoredUserInfo().id ?? ''
    const answer = await $http.post('/task/capital/steward', { merchant_id, month: asked }).catch(() => undefined)
    if (answer?.success && answer.result) plans.value = { ...plans.value, [asked]: answer.result }
    if (asked === month.value) failed.value = !answer?.success
  }

  function show(next: string) {
    month.value = next
    failed.value = false
    return getSteward(next)
  }

  return {
    thisMonth,
    month,
    failed,
    show,
    /** Reads again what is in sight: the month shown, and the current one for the balance. */
    load: () => Promise.all([...new Set([thisMonth, month.value])].map(getSteward)),
    current: computed(() => plans.value[thisMonth]),
    shown: computed(() => plans.value[month.value]),
  }
}
