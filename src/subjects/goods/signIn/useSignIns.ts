import { computed, shallowRef } from 'vue'
import { useAnswer } from '@/common/use/useAnswer'
import { moment } from '@/common/util/moment'
import { onShow } from '@/platform/page'
import { $http } from '@/services'
import { buildCalendar, withRecords } from './calendar'

/** The days of this month, with the red packets that the user has taken. */
export function useSignIns() {
  /** A page that is left open over midnight shows the new day when it is shown again. */
  const today = shallowRef(new Date())
  const { result: records, load } = useAnswer(() =>
    $http.get('/daily/tasks/signInList', { yyyyMM: moment(today.value).format('YYYY-MM') }),
  )
  onShow(() => {
    today.value = new Date()
    void load()
  })

  const cells = computed(() => withRecords(buildCalendar(today.value), records.value ?? []))
  return {
    load,
    cells,
    isSigned: computed(() => cells.value.some(({ theSameDay, state }) => theSameDay === 1 && state === 2)),
    count: computed(() => records.value?.filter(({ state }) => Number(state) === 2).length),
  }
}
