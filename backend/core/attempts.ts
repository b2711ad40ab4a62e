import { msOf, nowMs, type Duration } from './clock'

/**
 * Counts failed attempts at a secret, so that nobody gets it by guessing. They are kept in memory,
 * where the end of a refused request can't undo them.
 */
export function attempts(most: number, within: Duration) {
  const failed = new Map<string, number[]>()
  const recent = (who: string) => (failed.get(who) ?? []).filter((at) => at > nowMs() - msOf(within))
  return {
    spent: (who: string) => recent(who).length >= most,
    fail(who: string) {
      failed.forEach((_, other) => recent(other).length || failed.delete(other))
      failed.set(who, [...recent(who), nowMs()])
    },
    forget: (who: string) => void failed.delete(who),
  }
}
