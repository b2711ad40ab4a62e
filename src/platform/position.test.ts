/*
 * Runs the position search on a fake clock against a geolocation that never calls back, so only
 * the 20-second limit can end it.
 */
import { expect, test, vi } from 'vitest'
import { getPosition } from './position'

test('a search for the place ends by itself where nobody answers the browser, and names no cause then', async () => {
  vi.useFakeTimers()
  vi.stubGlobal('navigator', { geolocation: { getCurrentPosition: () => {} } })
  // Caught before the clock moves, so the rejection never goes unhandled.
  const search = getPosition().catch(({ code, message }) => ({ code, message }))
  await vi.advanceTimersByTimeAsync(20_000)
  expect(await search).toEqual({ code: undefined, message: '定位超时，请重试' })
})
