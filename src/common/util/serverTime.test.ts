// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { formatNowDate } from './dateText'
import { hearServerTime, serverNow } from './serverTime'

const hour = 3_600_000
const noon = Date.parse('2026-05-01T12:00:00Z')
beforeEach(() => void vi.useFakeTimers({ now: noon }))
afterEach(() => void vi.useRealTimers())

/** An answer that took so long, written at this moment by the server's clock. */
function answer(at: number, took: number) {
  const asked = Date.now()
  vi.advanceTimersByTime(took)
  hearServerTime(new Date(at).toUTCString(), asked)
  return serverNow() - Date.now()
}

it('follows the servers where the phone is wrong, and no slow line', () => {
  // The header reads noon, but it arrives 30 seconds later. The difference of -30000 loses against
  // the 0 already known, so the slow line moves nothing.
  expect(answer(noon + 400, 30_000)).toBe(0)
  hearServerTime(null, 0)
  expect(serverNow()).toBe(Date.now())
  // The offset lives in the module, so each round starts from the one before and has to correct it
  // in both directions.
  for (const wrong of [hour, -hour, 0]) {
    const ahead = answer(Date.now() + wrong + 100, 200)
    expect(Math.abs(ahead - wrong)).toBeLessThanOrEqual(1000)
    expect(answer(Date.now() + ahead + 2000, 5000)).toBe(ahead)
  }
})

it('it is the day that the servers have, also in the first moments after the app was opened anew', async () => {
  answer(noon + 24 * hour, 200)
  expect(formatNowDate()).toBe('2026-05-02')
  // The new import reads the offset back from storage, where the jump of a day was written because
  // it exceeds 1000 ms.
  vi.resetModules()
  expect((await import('./dateText')).formatNowDate()).toBe('2026-05-02')
})
