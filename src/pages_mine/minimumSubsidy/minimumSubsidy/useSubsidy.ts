import { computed, ref } from 'vue'
import { useAnswer } from '@/common/use/useAnswer'
import { moment } from '@/common/util/moment'
import { $http, $message, getStoredUserInfo } from '@/services'
import type { SubsidyKind } from '@contract/partners/subsidy'
import { readInfo } from './kinds'

interface Wish {
  subsidyt_type?: SubsidyKind
  year_month?: string
}

/** The subsidy of one kind and month; the month stays when the kind changes. */
export function useSubsidy({ subsidyt_type, year_month = '' }: Wish) {
  const kind = ref<SubsidyKind>(subsidyt_type || 'customer_subsidy')
  /** Empty while the user hasn't chosen any: the current one. */
  const month = ref(year_month)
  const shownMonth = computed(() => month.value || moment().format('YYYY-MM'))

  async function ask(staff_id: string, asked: SubsidyKind) {
    const year_month = shownMonth.value
    const query = { staff_id, year_month, subsidyt_type: asked }
    const answer = await $http.get('/indicator_statistics/query_guaranteed_subsidy_details', query)
    if (answer.code !== 200) $message.toast(answer.message, 2)
    return {
      ...answer,
      result: { kind: asked, month: year_month, info: readInfo(asked, answer.result), details: answer.result },
    }
  }

  const { result, status, load } = useAnswer(() => ask(getStoredUserInfo().staffId ?? '', kind.value))
  /** Nobody reads figures of one kind or month under the name of another. */
  const shown = computed(() =>
    result.value?.kind === kind.value && result.value.month === shownMonth.value ? result.value : undefined,
  )
  void load()

  return {
    kind,
    month,
    shownMonth,
    shown,
    status,
    load,
    /** How a member of the division is doing with their customers. */
    indicatorsOf: async (staffId: string) => {
      const { code, result } = await ask(staffId, 'customer_subsidy')
      return code === 200 ? result.info.indicators : undefined
    },
  }
}
