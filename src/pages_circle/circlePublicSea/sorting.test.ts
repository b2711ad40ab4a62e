/*
 * Checks the small pure functions behind the pool's list: the change of sort order, the clock text
 * and the count read from an assignment's answer.
 */
import { expect, test } from 'vitest'
import { clockText, flip, type Sorting } from './sorting'
import { assignedCount } from './useAssignment'

test('a tap turns the order round, another order begins with the highest', () => {
  const start: Sorting = { by: 'time', ascending: false }
  const turned = flip(start, 'time')
  expect([turned, flip(turned, 'order_amount')]).toEqual([
    { by: 'time', ascending: true },
    { by: 'order_amount', ascending: false },
  ])
})

// 7384 is 2 * 3600 + 3 * 60 + 4. Hours run on past 24, and 59 seconds, though nearly a minute,
// mustn't round up to one.
test.each([
  [7384, '02:03:04'],
  [432_000, '120:00:00'],
  [59, '00:00:59'],
])('%d seconds are %s', (seconds, text) => {
  expect(clockText(seconds)).toBe(text)
})

// An empty num is passed over for total, but a count of 0 is an answer and wins over num. Text
// that isn't a number gives 0.
test.each([
  [{ num: '', total: '3' }, 3],
  [{ count: 0, num: 5 }, 0],
  [undefined, 0],
  [{ count: 'many' }, 0],
])('%j says that %d were assigned', (data, count) => {
  expect(assignedCount(data)).toBe(count)
})
