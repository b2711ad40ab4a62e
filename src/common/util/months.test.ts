/*
 * Checks the months offered between two dates, each year written as `year:months`. A first date
 * that is later or unreadable is not before the last, so only the last month remains.
 */
import { expect, it } from 'vitest'
import { monthsBetween } from './months'

it.each([
  ['2026-05-31 10:00:00', '2026-05-02', '2026:5'],
  ['2026-03-09', '2026-05-02', '2026:3,4,5'],
  ['2024-11-30', '2026-02-01', '2024:11,12 2025:1,2,3,4,5,6,7,8,9,10,11,12 2026:1,2'],
  ['2027-01-01', '2026-12-31', '2026:12'],
  ['no date', '2026-12-31', '2026:12'],
])('offers the months from %s to %s', (first, last, months) => {
  const offered = monthsBetween(first, last).map((entry) => `${entry.year}:${entry.months.join()}`)
  expect(offered.join(' ')).toBe(months)
})
