/*
 * Builds calendars for fixed days, so that no result depends on the clock, and checks the flags,
 * times and labels of the cells, also after withRecords and weekOfToday.
 */
import { expect, it } from 'vitest'
import { buildCalendar, countOf, labelOf, weekOfToday, withRecords } from './calendar'

// November 2026 starts on a Sunday, so 6 cells come before it, and 6 + 30 = 36 is rounded up to
// 42.
it.each([
  ['from a Monday on', '2027-02-10', 0, 28],
  ['from a Sunday on', '2026-11-01', 6, 42],
  ['of 31 days from a Sunday on', '2027-08-31', 6, 42],
])('a month %s is laid out in whole weeks', (_, day, leading, length) => {
  const cells = buildCalendar(new Date(`${day}T08:00:00`))
  expect([cells.findIndex(({ timeState }) => timeState === 1), cells.length]).toEqual([leading, length])
  expect(cells.filter(({ theSameDay }) => theSameDay === 1)).toHaveLength(1)
  expect(weekOfToday(cells).map(labelOf)).toContain('今天')
})

it('shows what each day has paid, and names days without zeros in front', () => {
  const cells = buildCalendar(new Date('2027-03-06T08:00:00'))
  const paid = withRecords(cells, [{ completion_date: '2027-03-05', state: 2, red_envelope: '0.88' }])
  expect(paid.filter(({ isDone }) => isDone)).toMatchObject([{ time: '03.05', red_envelope: '0.88' }])
  const [fifth] = cells.filter(({ time }) => time === '03.05')
  // A zero goes only when a digit follows it, so 10.20 keeps both of its own.
  expect([labelOf(fifth!), labelOf({ ...fifth!, time: '10.20' })]).toEqual(['3.5', '10.20'])
})

it('counts no day as missed before the membership has begun', () => {
  const daysBefore = (joined?: string) =>
    buildCalendar(new Date('2027-03-06T08:00:00'), joined).filter(({ isBefore, theSameDay }) => isBefore && !theSameDay)
  // The day of joining counts from midnight, whatever the hour, so 03.04 isn't among them.
  expect(daysBefore('2027-03-04 15:00:00').map(({ time }) => time)).toEqual(['03.01', '03.02', '03.03'])
  // Without a date of joining every cell has isBefore; leaving out today and the later days gives
  // the 5 from 03.01 to 03.05.
  expect([daysBefore('2026-01-01 00:00:00').length, daysBefore().length]).toEqual([0, 5])
})

it('remembers in the first week of a year what the last days of the old one have paid', () => {
  const records = ['2026-12-30', '2026-12-31', '2027-01-01'].map((completion_date) => ({
    completion_date,
    state: 2,
    red_envelope: '0.88',
  }))
  // 1 January 2027 is a Friday, so its week runs from 12.28 to 01.03.
  const week = weekOfToday(withRecords(buildCalendar(new Date('2027-01-01T00:01:00')), records))
  expect(week.filter(({ isDone }) => isDone).map(({ time }) => time)).toEqual(['12.30', '12.31', '01.01'])
  expect([countOf(records, '2027-01'), countOf(undefined, '2027-01')]).toEqual([1, undefined])
})
