/*
 * Checks that signing in needs both a user level above zero and enough membership time left.
 */
import { expect, test } from 'vitest'
import { maySignIn } from './dailyRewards'

// The null date parses to NaN, which fails `>=`; the '0' row's date is far off, so its level alone
// refuses it.
test.each([
  ['a partner', 1, '2027-03-06 08:01:00', true],
  ['a membership in its last minute', 1, '2027-03-06 08:00:30', false],
  ['an ordinary user', '0', '2028-01-01 00:00:00', false],
  ['a partner without a membership', 2, null, false],
])('who may sign in: %s', (_, user_level, boss_membership_expiration_date, may) => {
  const staff = { user_level, boss_membership_expiration_date } as Parameters<typeof maySignIn>[0]
  expect(maySignIn(staff, new Date('2027-03-06T08:00:00').getTime())).toBe(may)
})
