/*
 * Checks how numbers are prepared for dialling and how `useCall` treats late and missing numbers.
 * Device and overlay are mocked, and `answers` queues what the server replies, one promise for
 * each request in order.
 */
import { effectScope } from 'vue'
import { beforeEach, expect, test, vi } from 'vitest'
import { $http } from '@/services'
import { makePhoneCall } from '@/platform/device'
import { showActionSheet, showToast } from '@/platform/overlay'
import { dialable, useCall } from './phone'

// Only `$http` is replaced. `$message` stays real and ends in the mocked `showToast`, which the
// last test reads.
vi.mock('@/services', async (original) => ({ ...(await original<object>()), $http: { get: vi.fn() } }))
vi.mock('@/platform/device')
vi.mock('@/platform/overlay')
vi.mock('@/platform/page', () => ({ usePage: () => ({ isTop: () => true }) }))

// "0571-123456" has exactly 11 characters and stays whole; a hyphen at the very start doesn't mark
// an extension.
test.each([
  ['13900000001', '13900000001'],
  ['0571-123456', '0571-123456'],
  ['13900000001-22', '13900000001,22'],
  ['0571-8888888-22', '0571,8888888-22'],
  ['-139000000012', '-139000000012'],
])('%s is dialled as %s', (number, dialled) => {
  expect(dialable(number)).toBe(dialled)
})

/**
 * `useCall` registers a dispose hook, so it needs a scope around it.
 */
const use = () => effectScope().run(useCall)!
beforeEach(() => {
  vi.resetAllMocks()
  // Needed after each reset: a call that isn't reported as done offers the sheet again, and with 0
  // always chosen that would never end.
  vi.mocked(makePhoneCall).mockReturnValue(true)
  vi.mocked(showActionSheet).mockResolvedValue(0)
})
const answers = (...numbers: Promise<string>[]) =>
  numbers.forEach((number) =>
    vi.mocked($http.get).mockReturnValueOnce(number.then((result) => ({ code: 200, result })) as never),
  )

// The second call raises the counter to 2, so the first, still holding 1, gives up once its number
// arrives.
test('a number that comes late is never dialled in place of the next one', async () => {
  const call = use()
  let late = (_number: string) => {}
  answers(new Promise((resolve) => (late = resolve)), Promise.resolve('13900000002'))
  const first = call({ phone: 'a', id: '1' })
  await call({ phone: 'b', id: '2' })
  late('13900000001')
  await first
  expect(vi.mocked(makePhoneCall).mock.calls).toEqual([['13900000002']])
})

test('without a number nothing is offered', async () => {
  answers(Promise.resolve(''))
  await use()({ phone: 'a', id: '1' })
  expect(showActionSheet).not.toHaveBeenCalled()
  expect(showToast).toHaveBeenCalledWith(expect.objectContaining({ title: '解密失败,请联系技术人员～' }))
})
