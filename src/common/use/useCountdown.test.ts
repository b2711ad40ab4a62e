/*
 * Runs the countdown on fake timers, so that hours and a sleeping phone take no time. Each test
 * gets a countdown in a scope of its own from `counting`, moves the clock and looks at what is
 * shown and how often the end was told.
 */
import { effectScope, nextTick } from 'vue'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { inForeground } from '@/platform/foreground'
import { useCountdown } from './useCountdown'

beforeEach(() => void vi.useFakeTimers({ now: new Date('2026-05-01 12:00:00.300') }))
afterEach(() => void vi.useRealTimers())

function counting() {
  const ended = vi.fn()
  const scope = effectScope()
  return { ended, scope, ...scope.run(() => useCountdown(ended))! }
}

describe('useCountdown', () => {
  it('shows every second once and ends once', () => {
    const { seconds, countFrom, ended } = counting()
    countFrom(3)
    const shown = [seconds.value]
    // Two steps more than needed: the number must stay at 0 and the end must not be told again.
    for (let second = 0; second < 5; second++) {
      vi.advanceTimersByTime(1000)
      shown.push(seconds.value)
    }
    expect(shown).toEqual([3, 2, 1, 0, 0, 0])
    expect(ended).toHaveBeenCalledOnce()
  })

  it('takes a date as the end of that day and is silent about an end long past', () => {
    const { left, countTo, ended } = counting()
    countTo('2026-05-03')
    // Noon on 1 May to noon on 3 May is two days; the rest of that day gives 11:59:59.
    expect(left.value).toEqual({ day: 2, h: 11, m: 59, s: 59 })
    for (const over of ['2026-04-30', '', undefined, 'soon']) {
      countTo(over)
      expect(left.value).toEqual({ day: 0, h: 0, m: 0, s: 0 })
    }
    vi.advanceTimersByTime(5000)
    expect(ended).not.toHaveBeenCalled()
  })

  it('is right as soon as the phone wakes up, and forgets an end that was replaced', async () => {
    const { seconds, countFrom, ended } = counting()
    countFrom(60)
    inForeground.value = false
    // The watcher has to see the phone go to sleep; without this wait, false and true would cancel
    // out and nothing would run.
    await nextTick()
    // Moves the clock without firing timers, as sleep does: 60 - 45 leaves 15.
    vi.setSystemTime(Date.now() + 45_000)
    inForeground.value = true
    await nextTick()
    expect(seconds.value).toBe(15)
    countFrom(30)
    // Passes the replaced end, which was 15 seconds away, but not the new one: 30 - 20 leaves 10.
    vi.advanceTimersByTime(20_000)
    expect([seconds.value, ended.mock.calls.length]).toEqual([10, 0])
  })

  it('ends with the component that counts', () => {
    const { scope, countFrom, ended } = counting()
    countFrom(2)
    scope.stop()
    vi.advanceTimersByTime(5000)
    expect(ended).not.toHaveBeenCalled()
  })
})
