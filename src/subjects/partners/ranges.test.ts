/*
 * Pins the clock to chosen days and checks the first and last day of each range, since the
 * functions tested take today from the clock.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { cycleText, latestDays, spanOf, writtenCycle } from './ranges'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

const none = { first: '', last: '' }

test.each([
  ['a Sunday', '2024-03-31', 1, none, '2024-03-25', '2024-03-31'],
  ['a Monday', '2024-12-30', 1, none, '2024-12-30', '2025-01-05'],
  ['a leap year', '2024-02-10', 2, none, '2024-02-01', '2024-02-29'],
  ['days of one’s own', '2024-02-10', 3, { first: '2024-01-05', last: '2024-01-05' }, '2024-01-05', '2024-01-05'],
  ['no such days yet', '2024-02-10', 3, none, '2024-02-10', '2024-02-10'],
])('a range on %s', (_, today, range, chosen, first, last) => {
  // The hour is mid-afternoon, so the expected spans also show that the time of day is dropped.
  vi.setSystemTime(new Date(`${today}T15:00:00`))
  expect(spanOf(range, chosen)).toEqual({ start_time: `${first} 00:00:00`, end_time: `${last} 23:59:59` })
})

test('counts back by the calendar, and writes cycles without zeros', () => {
  vi.setSystemTime(new Date('2024-03-01T09:00:00'))
  // The first three go back 30, 7 and 90 days. February 2024 has 29, so 7 days before 1 March is
  // the 23rd.
  expect([1, 2, 3, 4].map((range) => latestDays(range).first)).toEqual([
    '2024-01-31',
    '2024-02-23',
    '2023-12-02',
    '2024-03-01',
  ])
  expect(cycleText('2024-11-16', '2024-12-03')).toBe('11.16-12.3')
  expect(writtenCycle('2024-11-16', '2024-12-03')).toBe('11月16-12月3日')
})
