/*
 * Checks the date picker's arithmetic without any component: which cells a month, year or decade
 * has, which are out of reach, and what a series of taps leaves chosen. The taps are folded
 * through `tapRange` or `tapDate`, each starting from the result of the one before, as a user
 * would do it.
 */
import { describe, expect, it } from 'vitest'
import { cellsAround, endOf, isLimited, rangeMarks, tapDate, tapRange, type Range } from './calendar'

/**
 * Months count from 1 here, and March 2024 is the default.
 */
const day = (date: number, month = 3) => new Date(2024, month - 1, date)
/**
 * A missing end shows as '-', so '- 3' is a range with an end alone.
 */
const shown = ({ start, end }: Range) => [start, end].map((date) => date?.getDate() ?? '-').join(' ')

describe('the cells', () => {
  it('begin a month with a blank for each weekday before its first', () => {
    const june = cellsAround(new Date(2024, 5, 20), 'day')
    // 1 June 2024 is a Saturday, weekday 6 counted from Sunday: six blanks and 30 days make 36
    // cells. 1 September is a Sunday and has no blanks.
    expect(june.findIndex(Boolean)).toBe(6)
    expect(june).toHaveLength(36)
    expect(cellsAround(new Date(2024, 8, 1), 'day')[0]).toEqual(new Date(2024, 8, 1))
    expect(cellsAround(new Date(2024, 1, 29), 'day').at(-1)).toEqual(new Date(2024, 1, 29))
  })

  it('are the months of a year, or the years of a decade, from their first moment', () => {
    const months = cellsAround(new Date(2024, 1, 29, 13), 'month')
    expect([months.length, months[11]]).toEqual([12, new Date(2024, 11, 1)])
    const years = cellsAround(new Date(2024, 1, 29, 13), 'year')
    expect([years[0], years.at(-1)]).toEqual([new Date(2020, 0, 1), new Date(2029, 0, 1)])
  })

  it('are out of reach by their first day', () => {
    const limits = { earliest: new Date(2024, 2, 15), latest: new Date(2024, 4, 10) }
    // The cell of March is its 1st, which lies before the 15th, so the whole month is out of
    // reach. May stays, as its 1st is before the 10th.
    const reachable = cellsAround(day(1), 'month').filter((cell) => !isLimited(cell!, limits))
    expect(reachable).toEqual([new Date(2024, 3, 1), new Date(2024, 4, 1)])
    expect([isLimited(day(14), limits), isLimited(day(15), limits)]).toEqual([true, false])
  })
})

describe('taps on a range', () => {
  // After 1, 3, 1 only the end 3 is left. A tap on 2 lies before it and becomes the start; a tap
  // on 5 doesn't, so it replaces the end.
  it.each([
    ['an earlier day becomes the start', [3, 1], '1 3'],
    ['a third day begins a new range', [3, 1, 10], '10 -'],
    ['the same day twice is a range of one day', [3, 3], '3 3'],
    ['a third tap on it clears both', [3, 3, 3], '- -'],
    ['the start is taken back', [1, 3, 1], '- 3'],
    ['then an earlier day is the start again', [1, 3, 1, 2], '2 3'],
    ['and a later one moves the end', [1, 3, 1, 5], '- 5'],
    ['the end is taken back', [1, 3, 3], '1 -'],
  ])('%s', (_, taps, result) => {
    expect(shown(taps.reduce<Range>((range, tap) => tapRange(range, day(tap), 'day'), {}))).toBe(result)
  })

  it('mark what lies between, by months too', () => {
    const range = { start: day(20, 3), end: day(2, 6) }
    // Days don't matter by months: 20 March marks all of March, 2 June all of June, and April and
    // May lie between.
    const marked = cellsAround(day(1), 'month').map((cell) => {
      const { isStart, isEnd, isInRange } = rangeMarks(cell!, range, 'month')
      return isStart ? 's' : isEnd ? 'e' : isInRange ? '-' : '.'
    })
    expect(marked.join('')).toBe('..s--e......')
    // The next month is counted from its 1st, so the 31st can't spill over June.
    expect(endOf(day(31, 5), 'month')).toEqual(new Date(2024, 4, 31, 23, 59, 59, 999))
  })
})

it('keeps several dates in the order of the taps, and one date alone otherwise', () => {
  const tapped = (multiple: boolean, taps: number[]) =>
    taps.reduce<Date[]>((chosen, tap) => tapDate(chosen, day(tap), 'day', multiple), []).map((date) => date.getDate())
  // The second tap on 2 takes it out, and 5 and 9 keep their order.
  expect(tapped(true, [5, 2, 9, 2])).toEqual([5, 9])
  expect(tapped(false, [5, 2])).toEqual([2])
  expect(tapped(false, [5, 5])).toEqual([])
})
