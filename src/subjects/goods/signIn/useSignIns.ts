import { computed, shallowRef } from 'vue'
import { useAnswer } from '@/common/use/useAnswer'
import { moment } from '@/common/util/moment'
import { onShow } from '@/platform/page'
import { $http } from '@/services'
import { staffInfo } from '@/store'
import { buildCalendar, countOf, withRecords } from './calendar'

const daysOf = (month: string) => $http.get('/daily/tasks/signInList', { yyyyMM: month })

/** The days of this month, with the red packets that the user has taken. */
export function useSignIns() {
  /** A page that is left open over midnight shows the new day with whatever it asks for then. */
  const today = shallowRef(moment().dateTime())
  const month = computed(() => moment(today.value).format('YYYY-MM'))
  const {
    result: records,
    status,
    load,
  } = useAnswer(async () => {
    today.value = moment().dateTime()
    // The first week can begin in the month before, and a packet taken on New Year's Eve isn't a missed one.
    const lastMonth = moment(today.value).startOf().add(-1).format('YYYY-MM')
    const [answer, before] = await Promise.all([daysOf(month.value), daysOf(lastMonth)])
    // The answers tell how late it is there.
    today.value = moment().dateTime()
    return answer.success && before.success
      ? { ...answer, result: [...before.result, ...answer.result] }
      : { ...answer, success: false }
  })
  onShow(load)

  const cells = computed(() =>
    withRecords(buildCalendar(today.value, staffInfo()?.boss_membership_start_date), records.value ?? []),
  )
  return {
    status,
    load,
    cells,
    isSigned: computed(() => cells.value.some(({ theSameDay, isDone }) => theSameDay === 1 && isDone)),
    /** Undefined until the records are there: nobody is told that they have missed a day before that. */
    count: computed(() => countOf(records.value, month.value)),
  }
}
