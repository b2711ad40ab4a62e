/*
 * Runs a real backend and moves its clock to see when searches that nobody answers get closed. Two
 * are stored through the API; after each advance an ordinary request goes out before the rows are
 * read. The steps add up, so their order counts: 1m, 2m10s, 6m10s, then over 73h.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { linkStates } from '../../../contract/distribution/links'
import { searchStates } from '../../../contract/distribution/profiles'
import { db } from '../../core/database'
import { people, startBackend } from '../../testing'

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

const { newcomer } = people

test('what waits for staff or a carrier goes on when nobody plays them, and the samples stay as they began', async () => {
  const number = 'nobody_yet'
  for (const state of [searchStates.filed, searchStates.contacts]) {
    const search = { platform: 1, platform_number: number, state } as never
    expect((await backend.call(newcomer, 'POST /expert/search/record', search)).success).toBe(true)
  }
  const open = () =>
    db
      .all<{ state: number }>(
        'SELECT state FROM expert_searches WHERE platform_number = ? AND search_completion_time = ?',
        number,
        '',
      )
      .map(({ state }) => state)
  const samples = () => db.all('SELECT id FROM expert_links WHERE is_ratio_effective = ?', linkStates.review)
  // Read before the clock moves, as the final comparison needs the untouched ids.
  const began = samples()
  await backend.operate('POST clock', { advance: '1m' })
  await backend.call(newcomer, 'POST /mine/user/info')
  expect(open()).toHaveLength(2)
  // Contacts are promised in two minutes, an unknown influencer in five.
  await backend.operate('POST clock', { advance: '70s' })
  await backend.call(newcomer, 'POST /mine/user/info')
  expect(open()).toEqual([searchStates.filed])
  await backend.operate('POST clock', { advance: '4m' })
  // Where the app is served to others, only real people decide.
  vi.stubEnv('NODE_ENV', 'production')
  vi.stubEnv('OPERATOR', 'on')
  await backend.call(newcomer, 'POST /mine/user/info')
  // At 6m10s the search is past its five minutes, so only the stubbed environment keeps it open.
  expect(open()).toHaveLength(1)
  // Left in place, the stubs would hold back the last search below too.
  vi.unstubAllEnvs()
  await backend.operate('POST clock', { advance: '73h' })
  await backend.call(newcomer, 'POST /mine/user/info')
  expect([open(), samples()]).toEqual([[], began])
  // Two empty lists would also be equal and prove nothing about the samples.
  expect(began.length).toBeGreaterThan(0)
})
