import { computed, ref, shallowRef } from 'vue'
import { formatNowDate } from '@/common/util/dateText'
import { $http, getStoredUserInfo } from '@/services'
import type { FundPlan } from '@contract/money'

/** The plans of the months that were looked at. Each answer is kept under its own month, however late it comes. */
export function useFundPlans() {
  const today = ref(formatNowDate())
  const thisMonth = computed(() => today.value.slice(0, 7))
  const month = ref(thisMonth.value)
  const plans = shallowRef<Record<string, FundPlan>>({})
  /** By month: the balance stands in the plan of the current one, whichever is looked at. */
  const failed = ref<Record<string, boolean>>({})

  async function getSteward(asked: string) {
    const merchant_id = getStoredUserInfo().id ?? ''
    const answer = await $http.post('/task/capital/steward', { merchant_id, month: asked }).catch(() => undefined)
    if (answer?.success && answer.result) plans.value = { ...plans.value, [asked]: answer.result }
    failed.value[asked] = !answer?.success
  }

  function show(next: string) {
    month.value = next
    failed.value[next] = false
    return getSteward(next)
  }

  /** Reads again what is in sight: the month shown, and the current one for the balance. A new month may have begun. */
  function load() {
    const follows = month.value === thisMonth.value
    today.value = formatNowDate()
    if (follows) month.value = thisMonth.value
    return Promise.all([...new Set([thisMonth.value, month.value])].map(getSteward))
  }

  return {
    today,
    thisMonth,
    month,
    failed: computed(() => !!failed.value[month.value]),
    currentFailed: computed(() => !!failed.value[thisMonth.value]),
    show,
    load,
    current: computed(() => plans.value[thisMonth.value]),
    shown: computed(() => plans.value[month.value]),
  }
}
