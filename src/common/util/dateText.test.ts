/*
 * Checks the date texts against a faked clock that each test sets for itself, because the
 * functions read the time at every call. The cases gather around the turns of day, month and year,
 * leap years included. Texts that are no date must give a neutral result instead of an error.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import {
  compareDateText,
  formatDateDaysBefore,
  formatNowDate,
  formatNowDateTime,
  formatYesterdayDate,
  halfMonthPeriodHelpers,
  halfMonths,
  remainingTime,
  replaceDateDashes,
  sliceDateText,
} from './dateText'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('writes the clock at each call, with dashes or another separator', () => {
  vi.setSystemTime(new Date(2024, 2, 5, 23, 59, 59))
  expect(formatNowDateTime()).toBe('2024-03-05 23:59:59')
  expect(formatNowDateTime('/')).toBe('2024/03/05 23:59:59')
  // An empty separator falls back to the dash.
  expect(formatNowDate('')).toBe('2024-03-05')
  vi.advanceTimersByTime(1000)
  expect(formatNowDate('.')).toBe('2024.03.06')
})

test.each([
  [new Date(2024, 2, 1), '2024-02-29'],
  [new Date(2023, 2, 1), '2023-02-28'],
  [new Date(2025, 0, 1), '2024-12-31'],
  [new Date(2024, 2, 10), '2024-03-09'],
])('the day before %s', (today, expected) => {
  vi.setSystemTime(today)
  expect(formatYesterdayDate()).toBe(expected)
})

// A negative count goes forward, and a time in the text is dropped from the result.
test('counts days back by the calendar', () => {
  expect(formatDateDaysBefore('2024-03-04', 7)).toBe('2024-02-26')
  expect(formatDateDaysBefore('2024-01-03 08:00:00', '30')).toBe('2023-12-04')
  expect(formatDateDaysBefore('2024-02-29', -1)).toBe('2024-03-01')
})

// A date alone stands for its midnight, so it equals 00:00:00 and comes before 08:00. Text that is
// no date compares as 0.
test.each([
  ['2024-03-05', '2024-03-05 00:00:00', 0],
  ['2024-03-05', '2024-03-05 08:00:00', -1],
  ['2024/3/5 10:00', '2024-03-05 09:59:59', 1],
  ['', '2024-03-05', 0],
  ['2024-03-05', '长期', 0],
])('compares %s with %s', (first, second, expected) => {
  expect(compareDateText(first, second)).toBe(expected)
})

test('cuts and rewrites date texts', () => {
  expect(replaceDateDashes('2024-03-05 12:00:00', '.')).toBe('2024.03.05 12:00:00')
  expect(sliceDateText('2024-03-05 12:00:00', '-', '0', 10)).toBe('2024-03-05')
})

// Here a date alone lasts to 23:59:59: from noon on the 5th to the end of the 7th are 2 days and
// 11:59:59.
test.each([
  ['2024-03-07', { day: 2, h: 11, m: 59, s: 59 }],
  ['2024-03-05 12:01:05', { day: 0, h: 0, m: 1, s: 5 }],
  ['2024-03-04', { day: 0, h: 0, m: 0, s: 0 }],
  ['', { day: 0, h: 0, m: 0, s: 0 }],
  ['长期', { day: 0, h: 0, m: 0, s: 0 }],
])('what is left at noon of 5 March until %s', (end, expected) => {
  vi.setSystemTime(new Date(2024, 2, 5, 12))
  expect(remainingTime(end)).toEqual(expected)
})

// On 5 January the current half is the first, so one step back lands in the second half of
// December.
test.each([
  [
    '2024-01-05',
    ['2024-01-01 2024-01-15 1月1-15日', '2023-12-16 2023-12-31 12月16-31日', '2023-12-01 2023-12-15 12月1-15日'],
  ],
  [
    '2024-01-16',
    ['2024-01-16 2024-01-31 1月16-31日', '2024-01-01 2024-01-15 1月1-15日', '2023-12-16 2023-12-31 12月16-31日'],
  ],
  [
    '2024-03-15',
    ['2024-03-01 2024-03-15 3月1-15日', '2024-02-16 2024-02-29 2月16-29日', '2024-02-01 2024-02-15 2月1-15日'],
  ],
  [
    '2024-12-31',
    ['2024-12-16 2024-12-31 12月16-31日', '2024-12-01 2024-12-15 12月1-15日', '2024-11-16 2024-11-30 11月16-30日'],
  ],
])('the half-months up to %s', (today, expected) => {
  // With a time and no zone the text is read as local time; a date alone would be read as UTC.
  vi.setSystemTime(new Date(`${today}T12:00:00`))
  expect(halfMonths().map(({ start, end, name }) => `${start} ${end} ${name}`)).toEqual(expected)
  const { getStart, getEnd, dateTime } = halfMonthPeriodHelpers
  expect([3, 2, 1].map((id) => `${getStart(id)} ${getEnd(id)} ${dateTime(id)}`)).toEqual(expected)
  // 0, 4 and NaN match no period's id, so each helper answers with the empty text.
  expect([getStart(0), getEnd(4), dateTime(NaN)]).toEqual(['', '', ''])
})
