/*
 * Checks the way from stored release moments to calendars and back, and what publishing costs.
 * Amounts are in cents, so 500_00 is 500.00.
 */
import { expect, it, test } from 'vitest'
import { publicationTypes as types } from '@contract/tasks/tasks'
import { calendarsOf, costsOf, releasesOf } from './releases'

const at = (...moments: string[]) => JSON.stringify(moments.map((release_time) => ({ release_time })))

it('stored releases come back by their time of day, and those that fit no more stay away', () => {
  // The first two days at 10:00 share a calendar; the second 2026-05-03 finds its day taken and
  // opens another, and 2026-04-30 doesn't fit, so four of five remain.
  const stored = at(
    '2026-05-02 10:00:00',
    '2026-05-02 15:00:00',
    '2026-05-03 10:00:00',
    '2026-05-03 10:00:00',
    '2026-04-30 10:00:00',
  )
  const { calendars, lostSome } = calendarsOf(stored, (moment) => moment > '2026-05-01')
  expect(lostSome).toBe(true)
  expect(calendars).toEqual([
    { time: '10:00', days: ['2026-05-02', '2026-05-03'] },
    { time: '15:00', days: ['2026-05-02'] },
    // The same moment twice is two tasks.
    { time: '10:00', days: ['2026-05-03'] },
  ])
  expect(releasesOf(calendars)).toHaveLength(4)
  expect(calendarsOf(undefined, () => true)).toEqual({ calendars: [{ time: '01:00', days: [] }], lostSome: false })
})

const task = { minimum_wage: '50', employed_num: 2 }
/**
 * `costsOf` just counts the releases, so the moments needn't be dates.
 */
const thrice = { publication_type: types.scheduled, publication_json: at('a', 'b', 'c') }

// One release costs 50.00 × 2 = 100.00. Three cost 300.00; with 30.00 gifted, 270.00 is own money,
// and a balance of 200.00 is 70.00 short.
test.each([
  ['once', {}, 500_00, 0, { total: 100_00, gifted: 0, own: 100_00, short: 0 }],
  ['three times, short of money', thrice, 200_00, 40_00, { total: 300_00, gifted: 30_00, own: 270_00, short: 70_00 }],
  ['with little gift money', thrice, 295_00, 5_00, { total: 300_00, gifted: 5_00, own: 295_00, short: 0 }],
  ['on no day yet', { ...thrice, publication_json: '[]' }, 0, 40_00, { total: 0, gifted: 0, own: 0, short: 0 }],
])('publishing %s', (_, way, balance, gift, costs) => {
  expect(costsOf({ ...task, ...way }, { balance, gift })).toEqual(costs)
})

it('what is owed is taken first from what is paid in, so it has to be paid in as well', () => {
  // 100.00 of own money plus 30.00 owed makes 130.00; a task that costs nothing isn't short,
  // whatever is owed.
  expect(costsOf(task, { balance: 0, gift: 0, debt: 30_00 }).short).toBe(130_00)
  expect(costsOf({}, { balance: 0, gift: 0, debt: 30_00 }).short).toBe(0)
})
