import { computed, watch } from 'vue'
import { useAnswer } from '@/common/use/useAnswer'
import { onShow, useTimers } from '@/platform/page'
import { $http } from '@/services'

const typingPause = 500

/** What so many more seats of a task cost, asked anew while the number is typed and after a recharge. */
export function useQuote(task_id: string, seats: () => string) {
  const { result, status, load } = useAnswer(async () => {
    const increased_number = seats()
    const answer = await $http.get('/task/query/renewalTask', { task_id, increased_number })
    return { ...answer, result: { ...answer.result, increased_number } }
  })
  onShow(load)

  const { after } = useTimers()
  let cancel = () => {}
  watch(seats, () => {
    cancel()
    cancel = after(typingPause, load)
  })

  return {
    quote: result,
    load,
    failed: computed(() => status.value === 'failed'),
    /** The amounts belong to the number that is in the field. */
    stands: computed(() => status.value === 'idle' && result.value?.increased_number === seats()),
  }
}
