/*
 * Loses the answer to each payout and checks what usePayout concludes from the balance it reads
 * afterwards. Modal titles and paid amounts go into one list, emptied before each test, so a case
 * can compare all that was told.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { usePayout } from './usePayout'

const told: string[] = []
vi.mock('@/platform/overlay', () => ({
  hideToast: () => {},
  showModal: async ({ title }: { title: string }) => void told.push(title),
}))
vi.mock('@/common/service/message', () => ({ $message: { loading: () => {}, loaded: () => {} } }))

/** An account of 100 yuan that holds `left` after a payout whose answer gets lost. */
function account(left: number, readable = true) {
  const state = { left: 100, readable, sent: 0 }
  const { submit } = usePayout<null>({
    balance: () => 100,
    read: async () => (state.readable ? state.left : undefined),
    async send() {
      state.sent++
      // The balance changes before the throw, as when only the answer is lost.
      state.left = left
      throw undefined
    },
    paid: (money) => void told.push(`paid ${money}`),
    list: '账单',
  })
  return { state, submit }
}

beforeEach(() => void (told.length = 0))

// With 100 left nothing has gone, 80 is 100 minus 20, and 95 fits neither.
test.each([
  ['never arrived', 100, []],
  ['had been carried out', 80, ['paid 20']],
  ['can’t be told from what else has happened', 95, ['提现结果待确认']],
])('a payout without an answer that %s', async (_what, left, expected) => {
  await account(left).submit(20)
  expect(told).toEqual(expected)
})

test('nothing more is sent before it is known what became of the last payout', async () => {
  const { state, submit } = account(80, false)
  await submit(20)
  await submit(20)
  expect([state.sent, told]).toEqual([1, []])
  state.readable = true
  // Reading 80 settles the first payout, and this submit ends there without sending, so sent stays
  // 1.
  await submit(20)
  expect([state.sent, told]).toEqual([1, ['paid 20']])
})
