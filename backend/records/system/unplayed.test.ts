import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { linkStates } from '../../../contract/distribution/links'
import { db } from '../../core/database'
import { people, startBackend } from '../../testing'

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

const { newcomer } = people

test('what waits for staff or a carrier goes on when nobody plays them, and the samples stay as they began', async () => {
  const number = 'nobody_yet'
  const search = { platform: 1, platform_number: number, state: 0 } as never
  expect((await backend.call(newcomer, 'POST /expert/search/record', search)).success).toBe(true)
  const open = () =>
    db.all('SELECT id FROM expert_searches WHERE platform_number = ? AND search_completion_time = ?', number, '')
  const samples = () => db.all('SELECT id FROM expert_links WHERE is_ratio_effective = ?', linkStates.review)
  const began = samples()
  await backend.operate('POST clock', { advance: '4m' })
  await backend.call(newcomer, 'POST /mine/user/info')
  expect(open()).toHaveLength(1)
  await backend.operate('POST clock', { advance: '2m' })
  // Where the app is served to others, only real people decide.
  vi.stubEnv('OPERATOR', 'off')
  await backend.call(newcomer, 'POST /mine/user/info')
  expect(open()).toHaveLength(1)
  vi.unstubAllEnvs()
  await backend.operate('POST clock', { advance: '73h' })
  await backend.call(newcomer, 'POST /mine/user/info')
  expect([open(), samples()]).toEqual([[], began])
  expect(began.length).toBeGreaterThan(0)
})
