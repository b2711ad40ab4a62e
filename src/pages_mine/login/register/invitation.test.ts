import { expect, test } from 'vitest'
import { moment } from '@/common/util/moment'
import { needsInvitation } from './invitation'

const config = (using: string, start: string, end: string) => [
  { config_key: 'is_using', config_value: using },
  { config_key: 'start_date', config_value: start },
  { config_key: 'end_date', config_value: end },
]
const [start, end] = ['2027-01-05 08:00:00', '2027-01-06 08:00:00']

test.each([
  ['within the time, both ends included', config('1', start, end), [start, '2027-01-05 20:00:00', end], true],
  ['outside it', config('1', start, end), ['2027-01-05 07:59:59', '2027-01-06 08:00:01'], false],
  ['switched off', config('0', start, end), [start], false],
  ['with one end open', config('1', start, ''), [start], false],
  ['before the configuration has arrived', [], [start], false],
])('an invitation code: %s', (_when, entries, times, needed) => {
  for (const time of times) expect(needsInvitation(entries, moment(time)), time).toBe(needed)
})
