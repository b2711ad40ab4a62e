import { on } from '@/platform/events'
import { onShow } from '@/platform/page'
import { useAnswer } from './useAnswer'

/**
 * The record that a page sells a change of, such as a membership, read at every show. A payment makes it unknown
 * until the new one is there: what the page knew would offer the same purchase again.
 */
export function useSoldRecord<Result>(ask: Parameters<typeof useAnswer<Result>>[0], known?: Result) {
  const answer = useAnswer<Result>(ask)
  answer.result.value = known
  on('getPaySuccess', () => {
    answer.result.value = undefined
    // An answer from before the payment, still under way, counts no more.
    void answer.load()
  })
  onShow(answer.load)
  return answer
}
