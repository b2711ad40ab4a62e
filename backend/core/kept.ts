import { msOf, nowMs, today, type Duration } from './clock'
import { withTheData } from './memory'

/**
 * For what everybody sees and nobody needs to the second: worked out once in that time, not for each visitor. At midnight
 * it is worked out anew, or the sums of a month would stand under the name of the next.
 */
export function kept<Result>(time: Duration, work: () => Result) {
  let last: { at: number; day: string; result: Result } | undefined
  withTheData(() => (last = undefined))
  return () => {
    const age = last ? nowMs() - last.at : NaN
    // A clock that was moved back leaves an answer from the future.
    if (!last || age < 0 || age >= msOf(time) || last.day !== today())
      last = { at: nowMs(), day: today(), result: work() }
    return last.result
  }
}
