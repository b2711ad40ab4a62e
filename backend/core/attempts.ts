import { msOf, nowMs, type Duration } from './clock'
import { withTheData } from './memory'
import { hashOf } from './secrets'

/**
 * Counts failed attempts at a secret, so that nobody gets it by guessing. They are kept in memory,
 * where the end of a refused request can't undo them; of whom they are about only a short digest stays.
 */
export function attempts(most: number, within: Duration) {
  const failed = new Map<string, number[]>()
  let roomy = 1000
  withTheData(() => failed.clear())
  const keyOf = (who: string) => hashOf(who).slice(0, 24)
  // The clock can be moved back, and nobody waits for attempts that lie ahead.
  const recent = (key: string) => (failed.get(key) ?? []).filter((at) => Math.abs(nowMs() - at) < msOf(within))

  function sweep() {
    if (failed.size < roomy) return
    failed.forEach((_, key) => recent(key).length || failed.delete(key))
    roomy = Math.max(1000, failed.size * 2)
  }
  return {
    spent: (who: string) => recent(keyOf(who)).length >= most,
    fail(who: string) {
      sweep()
      failed.set(keyOf(who), [...recent(keyOf(who)).slice(1 - most), nowMs()])
    },
    forget: (who: string) => void failed.delete(keyOf(who)),
  }
}
