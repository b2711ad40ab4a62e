/*
 * Checks canMultiply with the clock held one second before midnight: one second left is enough,
 * none is not, and flag 1 fails even with time left.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import type { OrderFlag } from '@contract/partners/earnings'
import { canMultiply } from './order'

beforeAll(() => void vi.useFakeTimers({ now: new Date('2024-03-15T23:59:59') }))
afterAll(() => void vi.useRealTimers())

test.each<[OrderFlag, string, boolean]>([
  [2, '2024-03-16 00:00:00', true],
  [2, '2024-03-15 23:59:59', false],
  [1, '2024-03-16 00:00:00', false],
])('an order with flag %i that is settled at %s can grow tenfold: %s', (flag, calculated_date, can) => {
  expect(canMultiply({ flag, calculated_date })).toBe(can)
})
