/*
 * Runs date and tree wheels through `settle`, which goes from left to right, so that what a wheel
 * offers depends on where those before it stand. The tables cover limits, starting dates and
 * branches of uneven depth.
 */
import { expect, it } from 'vitest'
import { moment } from '@/common/util/moment'
import { beginOf, dateWheels, settle, treeWheels, wayThrough, type DateUnit } from './wheels'

const day = (text: string) => moment(text).dateTime()

// In the second row nothing on offer lies below the 5th, so the first day, the 10th, is taken. In
// the fifth the last date precedes the first, which leaves only May 2025.
it.each<[unit: DateUnit, first: string, last: string, wanted: number[], stands: number[], offered: string[]]>([
  ['day', '2020-01-01', '2030-12-31', [2024, 2, 31], [2024, 2, 29], ['1日', '29日']],
  ['day', '2025-03-10', '2025-03-20', [2025, 3, 5], [2025, 3, 10], ['10日', '20日']],
  ['day', '2024-12-30', '2025-01-02', [2025, 12, 31], [2025, 1, 2], ['1日', '2日']],
  ['month', '2024-11-03', '2025-02-01', [2024, 3], [2024, 11], ['11月', '12月']],
  ['month', '2026-01-01', '2025-05-05', [], [2025, 5], ['5月', '5月']],
  ['minute', '2025-05-05 10:20', '2025-05-05 11:05', [2025, 5, 5, 11, 40], [2025, 5, 5, 11, 5], ['0分', '5分']],
])('the wheels of a %s from %s to %s', (unit, first, last, wanted, stands, offered) => {
  const wheels = dateWheels(unit, day(first), day(last))
  expect(settle(wheels, wanted)).toEqual(stands)
  const lowest = wheels.at(-1)!(stands.slice(0, -1))
  expect([lowest[0]!.text, lowest.at(-1)!.text]).toEqual(offered)
})

it.each([
  ['2025-12-28', '2026-01-05'],
  ['2026-05-01', '2026-05-01'],
  ['2027-01-20', '2027-01-04'],
])('a form that holds %s begins with %s', (held, stands) => {
  const [first, last] = [day('2026-01-05'), day('2027-01-04')]
  // Without `beginOf`, 2025-12-28 would settle at 2026-12-28: the year moves up to 2026, where
  // month 12 and day 28 are both on offer.
  const begin = settle(dateWheels('day', first, last), beginOf(day(held), first, last))
  expect(begin).toEqual(stands.split('-').map(Number))
})

it('a tree offers what lies under the chosen branch, as deep as that goes', () => {
  const tree = [
    { value: '81', text: '香港' },
    {
      value: '44',
      text: '广东',
      children: [{ value: '4403', text: '深圳', children: [{ value: '440305', text: '南山' }] }],
    },
  ]
  const wheels = treeWheels(tree)
  // The number 44 finds the text '44'; 9999 falls back to 4403, the nearest below; the third wheel
  // has no wanted value and takes its first.
  expect(settle(wheels, [44, 9999])).toEqual(['44', '4403', '440305'])
  expect(settle(wheels, [])).toEqual(['81'])
  expect(wayThrough(tree, ['44', '4403']).map(({ text }) => text)).toEqual(['广东', '深圳'])
  expect(wayThrough(tree, ['81', '4403']).map(({ text }) => text)).toEqual(['香港'])
  expect(settle(treeWheels([]), ['44'])).toEqual([])
})
