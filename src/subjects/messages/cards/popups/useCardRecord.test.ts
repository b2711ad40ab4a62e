/*
 * Follows useCardRecord through a refused card, a repeated tap and a failed save by counting the
 * calls of its mocks.
 */
import { effectScope } from 'vue'
import { expect, test, vi } from 'vitest'
import { confirmCards } from '../confirm'
import { useCardRecord } from './useCardRecord'

vi.mock('../confirm', () => ({ confirmCards: vi.fn(), queueCards: vi.fn() }))
vi.mock('@/platform/overlay')

test('a record whose card was refused is not saved a second time', async () => {
  const send = vi.fn().mockResolvedValue({ code: 200 })
  const saved = vi.fn()
  const { submit, begin } = effectScope().run(() =>
    useCardRecord({ fields: () => ({ text: 'a' }), send, cardId: () => '7', saved }),
  )!
  // The first try gets no finished id, which counts as a refusal; each later one gets the card's
  // own.
  vi.mocked(confirmCards).mockResolvedValueOnce([]).mockResolvedValue(['7'])

  await submit()
  expect([send.mock.calls.length, saved.mock.calls.length]).toEqual([1, 0])
  await submit()
  expect([send.mock.calls.length, saved.mock.calls.length]).toEqual([1, 1])

  // Without this the record already sent would be kept, and the next submit would send nothing.
  begin()
  send.mockResolvedValueOnce({ code: 400, message: '不行' })
  await submit()
  // The 400 ends the submit before it reaches the card, so confirmCards stays at 2 calls.
  expect([send.mock.calls.length, saved.mock.calls.length, vi.mocked(confirmCards).mock.calls.length]).toEqual([
    2, 1, 2,
  ])
})
