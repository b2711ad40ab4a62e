import { nextTick, onScopeDispose, ref, shallowRef } from 'vue'
import { onLook, onReturn } from '@/platform/page'
import type { ApiResponse, StatsResponse } from '@contract/envelope'

/** The record of an answer, whichever server it comes from. */
const read = <Result>(answer: ApiResponse<Result> | StatsResponse<Result>) =>
  'status' in answer ? { success: Number(answer.status) === 0, result: answer.data } : answer

/**
 * One record that a page reads, again whenever `load` is called. A failure leaves the last one in sight. After a refusal
 * it is read again too, except `once` the page has made a text of its own from it.
 */
export function useAnswer<Result>(
  ask: () => Promise<ApiResponse<Result> | StatsResponse<Result>>,
  { once = false } = {},
) {
  const result = shallowRef<Result>()
  const status = ref<'idle' | 'loading' | 'failed'>('idle')
  let question = 0

  /** Whether the record is as new as this call. */
  async function load() {
    const mine = ++question
    status.value = 'loading'
    const answer = await ask()
      .then(read<Result>)
      .catch(() => undefined)
    if (mine !== question) return false
    if (answer?.success) result.value = answer.result
    status.value = answer?.success ? 'idle' : 'failed'
    return !!answer?.success
  }
  onScopeDispose(() => question++)
  if (!once) onLook(() => question > 0 && status.value !== 'loading' && load())
  onReturn(async () => {
    // The page may have begun to read by itself.
    await nextTick()
    if (status.value === 'failed') await load()
  })

  return { result, status, load }
}
