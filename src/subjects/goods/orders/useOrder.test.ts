/*
 * Checks which callback runs after each way a cancellation can end, with the request replaced by a
 * prepared answer.
 */
import { expect, it, vi } from 'vitest'
import { $http } from '@/services'
import type { MallOrder } from '@contract/goods/mallOrders'
import { useOrder } from './useOrder'

const [changed, moved] = [vi.fn(), vi.fn()]
const { cancel } = useOrder(() => ({ id: '1' }) as MallOrder, { changed, moved })

// What was done without anybody hearing of it would be offered again, and refused.
it.each([
  ['that has answered', () => Promise.resolve({ success: true }), [0, 1]],
  ['that has refused, since the order stands otherwise', () => Promise.resolve({ success: false }), [1, 0]],
  ['whose answer got lost', () => Promise.reject(), [1, 0]],
])('after a server %s, an order is shown as it stands', async (_, answer, calls) => {
  // The rows share both mocks, so without this their calls would add up.
  vi.clearAllMocks()
  vi.spyOn($http, 'post').mockImplementation(answer as never)
  // `move` throws a lost answer on; it is swallowed here so that the counts can still be compared.
  await Promise.resolve(cancel.act()).catch(() => {})
  expect([changed.mock.calls.length, moved.mock.calls.length]).toEqual(calls)
})
