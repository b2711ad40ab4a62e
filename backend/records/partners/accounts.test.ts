/*
 * Follows one user from no partner account through an active one to an expired one, and after each
 * step compares what three endpoints report. The steps build on each other: the account is opened
 * on the shared backend before the clock moves to its end.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { after, today } from '../../core/clock'
import { msOf, advanceClock, people, startBackend } from '../../testing'
import { openPartnerAccount } from './accounts'

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

const { newcomer } = people

/** Everything by which the app can tell that somebody is a partner. */
async function told(who: typeof newcomer) {
  const { staffId } = who
  const indicator = await backend.call(who, 'GET /indicator_statistics/queryPersonalIndicatorByStaffId', {
    staffId,
    yearMonth: today().slice(0, 7),
  })
  const info = await backend.call(who, 'GET /user/public/query_user_info', { staff_id: staffId })
  const staff = await backend.call(who, 'GET /user/getStaff', {})
  const { activation_status, user_level } = indicator.result
  return [activation_status, user_level, staff.result.user_level, info.result.complete_status]
}

test('all that tells of a partner account changes at the same moment', async () => {
  expect(await told(people.partner)).toEqual(['HAS_BEEN_ACTIVATED', 1, 1, 1])
  expect(await told(newcomer)).toEqual(['', 0, 0, 0])
  openPartnerAccount(newcomer, after('60d'), 2)
  expect(await told(newcomer)).toEqual(['HAS_BEEN_ACTIVATED', 2, 2, 1])
  // Moving exactly sixty days is enough, since activationOf wants an end later than now. The row
  // still holds level 2, but partnerLevel gives 0 once the account has expired.
  advanceClock(msOf('60d'))
  expect(await told(newcomer)).toEqual(['EXPIRED', 0, 0, 0])
})
