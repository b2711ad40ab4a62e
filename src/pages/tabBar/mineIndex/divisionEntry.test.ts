/*
 * Checks where openDivision and openJoinedDivision lead, with server, router, overlay and partner
 * store mocked. The table gives each an answer and compares the pages pushed and the number of
 * toasts. The two tests after it change the shared level and hasEnded without putting them back,
 * so they have to come after the table, which runs at level 2.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { openDivision, openJoinedDivision } from './divisionEntry'

/**
 * These must exist before the mock factories run, hence vi.hoisted. The level and hasEnded objects
 * are shared with the mocked store, so a test sets the partner's state by writing their value.
 */
const { get, toast, push, level, hasEnded, navigateTo } = vi.hoisted(() => ({
  get: vi.fn(),
  toast: vi.fn(),
  push: vi.fn(),
  navigateTo: vi.fn(),
  level: { value: 2 },
  hasEnded: { value: false },
}))
vi.mock('@/services', () => ({
  $http: { get },
  $message: { toast },
  $Router: { push },
  getStoredUserInfo: () => ({ staffId: '1' }),
}))
vi.mock('@/store/partner', () => ({ partner: { level, hasEnded }, renewPartner: () => Promise.resolve() }))
vi.mock('@/platform/pageStack', () => ({ navigateTo }))
vi.mock('@/platform/overlay', () => ({ showModal: () => Promise.resolve({ confirm: true }) }))

// This forgets recorded calls only; level and hasEnded are plain objects and keep what the last
// test wrote.
beforeEach(() => vi.clearAllMocks())
const isTop = () => true
const opened = () => push.mock.calls.map(([{ name }]) => name)
const division = { id: '7' }

// The last number counts the toasts: one for code 400 or 500 without a result, none for 503.
test.each([
  [openDivision, { code: 200, result: {} }, ['createDivision'], 0],
  [openDivision, { code: 200, result: { team_group_info: division } }, ['myDivision'], 0],
  // A failure doesn't say that there is none.
  [openDivision, { code: 400, message: '稍后再试', result: null }, [], 1],
  [openDivision, { code: 503, message: '稍后再试', result: null }, [], 0],
  [openJoinedDivision, { code: 200, result: null }, ['searchDivision'], 0],
  [openJoinedDivision, { code: 500, message: '稍后再试', result: null }, [], 1],
  [openJoinedDivision, { code: 200, result: { join_status: 1, team_group_info: division } }, ['joinDivision'], 0],
  [openJoinedDivision, { code: 400, result: { join_status: 3, team_group_info: division } }, ['joinDivision'], 0],
  [openJoinedDivision, { code: 200, result: { join_status: '3', team_group_info: division } }, ['division-myTeam'], 0],
])('%o with %o opens %o', async (open, answer, pages, notices) => {
  get.mockResolvedValue(answer)
  await open(isTop)
  expect(opened()).toEqual(pages)
  expect(toast).toHaveBeenCalledTimes(notices)
})

test('whoever is no supervisor is told so, and nothing is asked', async () => {
  level.value = 1
  await openDivision(isTop)
  // No call of get means that the level is looked at before the server is asked.
  expect([get.mock.calls.length, opened()]).toEqual([0, []])
  expect(toast.mock.calls[0]![0]).toContain('升级为主管级合伙人')
})

test('a leader whose account has ended is led to its renewal, not told to rise', async () => {
  level.value = 0
  hasEnded.value = true
  await openDivision(isTop)
  // The mocked dialog confirms at once, so the renewal page must open, and without a toast.
  expect([toast.mock.calls, navigateTo.mock.calls.flat()]).toEqual([
    [],
    ['/pages_mine/activateBenefits/activateBenefits'],
  ])
})
