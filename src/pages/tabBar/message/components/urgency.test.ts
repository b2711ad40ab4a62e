/*
 * Checks urgencyOf at noon on a fixed day, with deadlines ahead, past, missing and unreadable.
 */
import { expect, test, vi } from 'vitest'
import type { CardState } from '@contract/messages'
import { urgencyOf } from './urgency'

vi.useFakeTimers({ now: new Date('2026-05-01 12:00:00') })

// The row ending in Z is an instant in UTC, so the hours left depend on the local zone: 13 in UTC,
// 21 at UTC+8, both "soon".
test.each<[string | null, CardState, string]>([
  ['2026-05-02 13:00:00', 0, 'calm'],
  ['2026-05-02T01:00:00.000Z', 0, 'soon'],
  [`${Date.parse('2026-05-01 23:00:00')}`, 0, 'now'],
  ['2026-04-30 12:00:00', 0, 'now'],
  ['', 2, 'now'],
  [null, 0, 'soon'],
  ['soon', 3, 'now'],
])('a deadline of %s in state %s is %s', (task_end_time, task_state, urgency) => {
  expect(urgencyOf({ task_end_time, task_state })).toBe(urgency)
})
