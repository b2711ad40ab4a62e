/*
 * Runs useAssignment against a mocked server and a pool whose customers appear at a chosen look.
 * visit plays one whole visit and reports how often the list was refreshed, how often customers
 * were requested and what the first toast said.
 */
import { effectScope, ref } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import { showToast } from '@/platform/overlay'
import { $http } from '@/services'
import { useAssignment } from './useAssignment'

vi.mock('@/platform/overlay')
vi.mock('@/services', () => ({ $http: { post: vi.fn() }, getStoredUserInfo: () => ({}) }))
// Anything but "1" will do, as assign returns at once for that value.
vi.mock('@/subjects/customers/activation', () => ({ activation: () => '' }))
// The pauses between looks then pass without real waiting.
vi.useFakeTimers()

// The mocks are shared by all cases, so their calls must be forgotten for the counts to be those
// of one case.
beforeEach(() => void vi.clearAllMocks())

/** A pool that shows the customers with the answer of that number. Without a code the line breaks. */
async function visit(shownAt: number, data = {}, code = 200) {
  if (code) vi.mocked($http.post).mockResolvedValue({ code, message: '今日次数已用完', data } as never)
  else vi.mocked($http.post).mockRejectedValue(undefined)
  const items = ref<string[]>([])
  // The running call is already counted here, so shownAt 3 fills the list during the third
  // refresh.
  const refresh = vi.fn(async () => void (items.value = refresh.mock.calls.length >= shownAt ? ['a', 'b'] : []))
  // The scope gives onScopeDispose something to register with outside a component.
  const use = effectScope().run(() => useAssignment({ items, refresh, status: ref('idle') } as never))!
  void use.assign()
  // The second call comes while the first is under way and must not post again; the cases check
  // this with asked: 1.
  void use.assign()
  await vi.runAllTimersAsync()
  return {
    ...use,
    looks: refresh.mock.calls.length,
    asked: vi.mocked($http.post).mock.calls.length,
    said: vi.mocked(showToast).mock.calls[0]?.[0].title,
  }
}

// A count in the answer goes before the length of the list, hence 5 although two are shown. If
// nobody comes, the looks end after six without a toast. A lost answer still leads to a look, but
// a refusal to none.
test.each([
  ['come with the third look', [3], { looks: 3, said: '已为您分配2个客户，请及时跟进' }],
  ['are counted by the answer', [1, { count: 5 }], { looks: 1, said: '已为您分配5个客户，请及时跟进' }],
  ['never come', [99], { looks: 6, said: undefined }],
  ['come though the answer got lost', [1, {}, 0], { looks: 1, said: '已为您分配2个客户，请及时跟进' }],
  ['are refused', [1, {}, 400], { looks: 0, said: '今日次数已用完' }],
] as const)('customers who %s', async (_what, [shownAt, data, code], outcome) => {
  expect(await visit(shownAt, data, code)).toMatchObject({ ...outcome, asked: 1 })
})

test('they are asked for once a visit, and once more for whoever pulls down', async () => {
  const { assign, allowAgain } = await visit(99)
  await assign()
  expect($http.post).toHaveBeenCalledTimes(1)
  allowAgain()
  void assign()
  // assign posts before its first await, so the second request is counted without waiting for it
  // to finish.
  expect($http.post).toHaveBeenCalledTimes(2)
})
