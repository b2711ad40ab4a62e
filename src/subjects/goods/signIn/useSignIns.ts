import { computed, shallowRef } from 'vue'
import { useAnswer } from '@/common/use/useAnswer'
import { moment } from '@/common/util/moment'
import { onShow } from '@/platform/page'
import { $http } from '@/services'
import { buildCalendar, withRecords } from './calendar'

/** The days of this month, with the red packets that the user has taken. */
export function useSignIns() {
  /** A page that is left open over midnight shows the new day with whatever it asks for then. */
  const today = shallowRef(moment().dateTime())
  const { result: records, load } = useAnswer(() => {
    today.value = moment().dateTime()
    return $http.get('/daily/tasks/signInList', { yyyyMM: moment(today.value).format('YYYY-MM') })
  })
  onShow(load)

  const cells = computed(() => withRecords(buildCalendar(today.value), records.value ?? []))
  return {
    load,
    cells,
    isSigned: computed(() => cells.value.some(({ theSameDay, state }) => theSameDay === 1 && state === 2)),
    count: computed(() => records.value?.filter(({ state }) => Number(state) === 2).length),
  }
}
