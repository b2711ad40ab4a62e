/*
 * Checks with a faked clock and a mocked $http that a new date drops today's figures but keeps
 * those of all time.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { useHomeFigures } from './useHomeFigures'

/**
 * vi.mock is lifted above the imports, so the functions it uses have to be made in vi.hoisted.
 */
const { post, get } = vi.hoisted(() => ({ post: vi.fn(), get: vi.fn() }))
vi.mock('@/services', () => ({ $http: { post, get } }))
afterEach(() => void vi.useRealTimers())

test('figures of the last day are never shown as those of today', async () => {
  vi.useFakeTimers({ now: new Date(2026, 11, 31, 23, 50) })
  post.mockImplementation(async () => ({ status: '0000', data: { active_customer_count: 110 } }))
  get.mockResolvedValue({ success: true, result: {} })
  const { customers, choosePeriod, renew } = useHomeFigures()
  renew()
  await vi.runAllTimersAsync()
  choosePeriod('all')
  await vi.runAllTimersAsync()
  expect(customers.today.shown).toEqual({ active_customer_count: 110 })

  vi.setSystemTime(new Date(2027, 0, 1, 0, 5))
  // From here on each post fails, so figures shown afterwards can only be ones kept from before
  // midnight.
  post.mockRejectedValue(undefined)
  renew()
  choosePeriod('today')
  await vi.runAllTimersAsync()
  expect(customers.today.shown).toBeUndefined()
  expect(customers.all.shown).toEqual({ active_customer_count: 110 })
})
