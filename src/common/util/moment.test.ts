/*
 * Pins down how `moment` reads, shifts, compares and prints times. Most cases share one frozen
 * clock, set before each test and released after it, and print results by a common pattern so that
 * a wrong hour or second shows up. The last test moves both the clock and the zone of the process,
 * to show that results follow China's time and not the phone's.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { moment, type MomentInput } from './moment'

const full = 'YYYY-MM-DD HH:mm:ss'

// This is noon in the zone of the process, while the cases expect noon in China, so the process
// has to run at UTC+8. The day is a Tuesday.
beforeEach(() => void vi.useFakeTimers({ now: new Date(2024, 0, 30, 12, 0, 0) }))
afterEach(() => void vi.useRealTimers())

// `{ month: 2 }` takes its year and day from the frozen now: 30 February 2024 runs over into 1
// March. The text with an offset keeps the hour it shows, because the offset is not applied.
test.each<[MomentInput, string]>([
  [undefined, '2024-01-30 12:00:00'],
  ['null', '2024-01-30 12:00:00'],
  ['2024-03', '2024-03-01 00:00:00'],
  ['2024-3-5', '2024-03-05 00:00:00'],
  ['2024-03-05 8:07', '2024-03-05 08:07:00'],
  ['2024-03-05T08:07:09.123+0800', '2024-03-05 08:07:09'],
  ['2024-03-05 下午 3:00', '2024-03-05 03:00:00'],
  [new Date(2024, 2, 5, 8), '2024-03-05 08:00:00'],
  [new Date(2024, 2, 5, 8).getTime(), '2024-03-05 08:00:00'],
  [moment('2024-03-05 08:00:00'), '2024-03-05 08:00:00'],
  [{ month: 2 }, '2024-03-01 00:00:00'],
  [{ year: '2023', month: '02', date: 28 }, '2023-02-28 00:00:00'],
  ['明天', ''],
])('reads %s', (input, expected) => {
  expect(moment(input).format(full)).toBe(expected)
})

test('adds by the calendar, whole units only, and leaves the date it started from', () => {
  const start = moment('2024-01-31')
  // One month from 31 January is 31 February, which in a year with 29 days there becomes 2 March.
  // The amount 1.9 is cut to 1 day, and a text such as '-31' counts as a number.
  const results = [
    start.add(1, 'month'),
    moment('2024-03-01').add(-1, 'months'),
    start.add(1.9),
    start.add('-31', 'day'),
    start.add(1, 'years'),
    start.add(25, 'hours'),
    start.add(-1, 'seconds'),
  ]
  expect(results.map((date) => date.format(full))).toEqual([
    '2024-03-02 00:00:00',
    '2024-02-01 00:00:00',
    '2024-02-01 00:00:00',
    '2023-12-31 00:00:00',
    '2025-01-31 00:00:00',
    '2024-02-01 01:00:00',
    '2024-01-30 23:59:59',
  ])
  // Fails if `add` ever changes its own object, since seven additions have run on or beside
  // `start` by now.
  expect(start.format(full)).toBe('2024-01-31 00:00:00')
})

// Each token is replaced once: in 'MM-MM' the first pair becomes 03, then the single M takes the
// next letter, which leaves '3M'.
test.each([
  ['D日', '5日'],
  ['M月', '3月'],
  ['YYYY年MM月DD日', '2024年03月05日'],
  ['MM.DD HH:mm', '03.05 08:07'],
  ['MM-MM', '03-3M'],
  ['Q', 1],
  ['W', 2],
  ['周', '周二'],
])('formats by %s', (pattern, expected) => {
  expect(moment('2024-03-05 08:07:09').format(pattern)).toBe(expected)
})

describe('distances', () => {
  // From 28 January 12:00:01 it is one second short of two days, hence 1. A year counts as 365
  // days.
  test.each([
    ['2024-01-30 12:01:00', 'minutes', -1],
    ['2024-01-28 12:00:01', 'days', 1],
    ['2023-01-30 12:00:00', 'years', 1],
    ['2024-01-30 11:59:50', '秒', 10],
  ] as const)('from %s in %s, rounded down', (other, unit, expected) => {
    expect(moment().diff(other, unit)).toBe(expected)
  })

  // The rows sit on both sides of each limit. 24 hours and 59 minutes still round down to 24
  // hours; at 25 hours the days take over. A time 5 minutes ahead gives -5, which is below 10 too.
  test.each([
    [-5, '刚刚'],
    [9, '刚刚'],
    [10, '10分钟前'],
    [60, '60分钟前'],
    [61, '1小时前'],
    [24 * 60 + 59, '24小时前'],
    [25 * 60, '1天前'],
    [5 * 1440 + 23 * 60, '5天前'],
    [6 * 1440, '01-24 12:00'],
  ])('%i minutes ago is told as %s', (minutes, expected) => {
    expect(moment().from(moment().add(-minutes, 'minutes').format(full))).toBe(expected)
  })

  test('a text that is no date and time is told as it is', () => {
    expect(['', '刚才', '2024-01-30'].map((text) => moment().from(text))).toEqual(['', '刚才', '2024-01-30'])
  })
})

test('knows its month and its week', () => {
  const date = moment('2024-02-15 10:00:00')
  expect(date.startOf().format(full)).toBe('2024-02-01 00:00:00')
  expect(date.endOf().format(full)).toBe('2024-02-29 23:59:59')
  expect(date.daysInMonth()).toBe(29)
  // 15 February 2024 is a Thursday, day 4, so `weekday(0)` adds 0 - 4 + 1 = -3 days. The 18th is a
  // Sunday, day 0, and moves one day forward.
  expect(date.weekday(0).format('MM-DD')).toBe('02-12')
  expect(moment('2024-02-18').weekday(0).format('MM-DD')).toBe('02-19')
  expect(date.isBefore('2024-02-20')).toBe(true)
  expect(date.isBefore('2024-02-20', 'month')).toBe(false)
  expect(date.isBefore('2024-03', 'month')).toBe(true)
})

test.each(['UTC', 'America/Los_Angeles', 'Pacific/Auckland'])(
  'a phone in %s lives by the days and deadlines of China',
  (zone) => {
    const home = process.env.TZ
    // Node applies a changed `TZ` to local dates from here on, so one process can play phones in
    // several zones.
    process.env.TZ = zone
    try {
      // 16:01 UTC is 00:01 of the next day in China, so day, month and year all differ from those
      // in UTC.
      vi.setSystemTime('2026-12-31T16:01:00Z')
      expect(moment().format(full)).toBe('2027-01-01 00:01:00')
      expect([moment().year(), moment().months(), moment().day()]).toEqual([2027, 1, 5])
      expect(moment('2027-01-01 00:31:00').valueOf() - Date.now()).toBe(30 * 60_000)
      // Calendars draw the day of China, and hand it back.
      const today = moment().dateTime()
      expect([today.getFullYear(), today.getMonth(), today.getDate(), today.getHours()]).toEqual([2027, 0, 1, 0])
      expect(moment(today).format(full)).toBe('2027-01-01 00:01:00')
      expect(moment(new Date(2026, 11, 31)).format(full)).toBe('2026-12-31 00:00:00')
      expect(moment('2026-12-31').add(1, 'month').format(full)).toBe('2027-01-31 00:00:00')
    } finally {
      process.env.TZ = home
    }
  },
)
