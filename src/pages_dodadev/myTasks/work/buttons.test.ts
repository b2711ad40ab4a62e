/*
 * Pins down what `barOf` gives for a state with and without `stepConfirm`. Each bar is flattened
 * into one string, in which an empty one means that nothing is shown.
 */
import type { TakeState } from '@contract/tasks/takes'
import { expect, test } from 'vitest'
import { barOf } from './buttons'

test.each<[TakeState, boolean, string]>([
  [10, false, 'contact first'],
  [10, true, 'contact 请按步骤提交'],
  [22, true, ''],
  [30, false, 'contact 已反馈'],
  [32, true, 'contact 请按步骤提交'],
  [32, false, 'contact 请按步骤提交'],
  [40, false, 'contact again'],
  [40, true, 'contact 请按步骤提交'],
  [46, false, 'part'],
  [48, false, ''],
  [50, false, 'expected evaluate'],
  [51, false, 'paid evaluate'],
  [52, false, 'expected'],
  [60, false, 'paid 已结算'],
  [70, true, ''],
])('work at %i, to go on through a gate %s: %s', (status, stepConfirm, shown) => {
  // The fallback to an empty object covers states for which `barOf` gives undefined, such as 22.
  const { contact, submit, pay, evaluate, label } = barOf(status, stepConfirm) ?? {}
  expect([contact && 'contact', submit, pay, evaluate && 'evaluate', label].filter(Boolean).join(' ')).toBe(shown)
})

test('open work that has ended shows a pay that arrived long before as paid', () => {
  // Only 'expected' gives way to 'paid' once money has arrived, so 46 keeps 'part'.
  expect([barOf(50, false, true)?.pay, barOf(46, false, true)?.pay]).toEqual(['paid', 'part'])
})
