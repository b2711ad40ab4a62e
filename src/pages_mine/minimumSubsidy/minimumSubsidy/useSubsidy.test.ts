/*
 * Checks that `shown` empties when the chosen month differs from that of the last answer, and
 * fills again once they agree.
 */
import { effectScope } from 'vue'
import { expect, test, vi } from 'vitest'
import { useSubsidy } from './useSubsidy'

/**
 * `vi.mock` is moved above the imports, so `get` has to be hoisted with it.
 */
const { get } = vi.hoisted(() => ({ get: vi.fn() }))
vi.mock('@/services', () => ({
  $http: { get },
  $message: { toast: vi.fn() },
  getStoredUserInfo: () => ({ staffId: '1' }),
}))

const answer = {
  success: true,
  code: 200,
  result: { subsidy_info: { have_obtained: '71.00', unattained: '929.00' }, indicator_info: [] },
}

test('money of one month never stands under the name of another', async () => {
  get.mockResolvedValue(answer)
  const { month, shown, load } = effectScope().run(() => useSubsidy({ year_month: '2024-12' }))!
  await vi.waitFor(() => expect(shown.value?.details.subsidy_info.have_obtained).toBe('71.00'))
  // The line breaks after another month was chosen.
  get.mockRejectedValue(undefined)
  month.value = '2024-11'
  await load()
  expect(shown.value).toBeUndefined()
  // No request is needed: the failed one left the answer for December in place.
  month.value = '2024-12'
  expect(shown.value).toBeDefined()
})
