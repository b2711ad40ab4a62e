import { msOf, nowMs, type Duration } from './clock'
import { withTheData } from './memory'

/** For what everybody sees and nobody needs to the second: worked out once in that time, not for each visitor. */
export function kept<Result>(time: Duration, work: () => Result) {
  let last: { at: number; result: Result } | undefined
  withTheData(() => (last = undefined))
  return () => {
    const age = last ? nowMs() - last.at : NaN
    // A clock that was moved back leaves an answer from the future.
    if (!last || age < 0 || age >= msOf(time)) last = { at: nowMs(), result: work() }
    return last.result
  }
}
