/*
 * Runs timeLeft, shownSteps and offersOf over tables of cases. The clock is frozen for the whole
 * run, because timeLeft measures from now and the cases state exact seconds.
 */
import { moment } from '@/common/util/moment'
import type { MerchantTake } from '@contract/tasks/reviews'
import type { Task } from '@contract/tasks/tasks'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { offersOf } from './buttons'
import { shownSteps, timeLeft } from './looks'

beforeAll(() => void vi.useFakeTimers({ now: new Date('2026-03-01T12:00:00') }))
afterAll(() => void vi.useRealTimers())

const [minute, hour, day] = [60, 3600, 86_400]
// Seconds alone leave days, hours and minutes at zero, so 29 gives an empty text. From one day on
// the minutes are dropped: 2 days, 3 hours and 20 minutes read 2天3时.
test.each([
  [-5, ''],
  [29, ''],
  [59 * minute, '59分'],
  [hour, '1时'],
  [hour + 5 * minute, '1时5分'],
  [day, '1天'],
  [2 * day + 3 * hour + 20 * minute, '2天3时'],
])('%i seconds before a pay is free, it says "%s"', (seconds, text) => {
  expect(timeLeft(moment(Date.now() + seconds * 1000).format('YYYY-MM-DD HH:mm:ss'))).toBe(text)
})

const step = (examineSelect: number, examineStatus: number, showStep?: number) => ({
  content: '',
  examineSelect,
  examineStatus,
  showStep,
})
// In the gate case showStep is 1, so places 0 and 1 of the three steps stay. The plain list has no
// showStep, which would count as -1 and hide both steps if stepConfirm were set.
test.each([
  ['a plain list', [step(0, 0), step(0, 0)], 2, false],
  ['up to the gate that is under review', [step(0, 1, 1), step(1, 1, 1), step(0, 0, 1)], 2, true],
  ['everything, once all gates are behind', [step(1, 2, 1), step(0, 0, 1)], 2, true],
  ['nothing that can be read', undefined, 0, false],
])('a merchant sees %s', (_case, steps, count, stepShow) => {
  // JSON.stringify(undefined) is undefined, not text, so the last case falls back to a lone brace
  // that cannot be parsed.
  const shown = shownSteps({ feedback_content_and_attachment: JSON.stringify(steps) ?? '{' })
  expect([shown.steps.length, shown.stepShow]).toEqual([count, stepShow])
})

const pay = { time: '', amount: '10.00' }
test.each([
  ['work in instalments, before the first', 46, [], ['return', 'settle']],
  ['work that has been paid for', 46, [pay], ['settle']],
  ['evaluated work', 51, [pay], []],
])('%s', (_case, status, revenue_details, decisions) => {
  const offers = offersOf(
    { task_type: 1, minimum_wage: '10' } as Task,
    { status, revenue_details } as unknown as MerchantTake,
  )
  expect(offers.map(({ decision }) => decision)).toEqual(decisions)
})
