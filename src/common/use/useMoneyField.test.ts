/*
 * Follows an amount from typing to the written text and the notices that come with it. The message
 * service is replaced by a list that the tests share, so those that compare it empty it first. The
 * limits of `upTo` are used both when the field is asked whether it stands and when everything
 * available is put in.
 */
import { effectScope } from 'vue'
import { expect, test, vi } from 'vitest'
import { useMoneyField, type Limit } from './useMoneyField'

const notices: string[] = []
// Vitest moves this call above the imports; that works because `notices` is read when an error is
// shown, not when the mock is set up.
vi.mock('../service/message', () => ({ $message: { error: (text: string) => notices.push(text) } }))

test.each([
  ['12.349', '12.34'],
  ['0.29', '0.29'],
  ['1,234.5元', '1234.5'],
  ['12。5', '12.5'],
  ['1.2.3', '1.2'],
  ['.5', '.5'],
  ['abc', ''],
])('typing %s leaves %s in the field', (typed, left) => {
  const field = effectScope().run(() => useMoneyField())!
  field.type(typed)
  expect(field.text.value).toBe(left)
})

/**
 * The order decides: 250 is beyond both upper limits, and the one for 200 comes first and has no
 * `becomes`, so 250.00 stays.
 */
const upTo =
  (available: number, least = 10) =>
  (): Limit[] => [
    { below: least, becomes: 0, tell: '太少' },
    { above: 200, tell: '请换一种方式' },
    { above: available, becomes: available, tell: '太多' },
  ]

test.each([
  ['12.3', 150.507, '12.30', []],
  ['9.99', 150.507, '0.00', ['太少']],
  ['', 150.507, '0.00', ['太少']],
  ['180', 150.507, '150.50', ['太多']],
  ['250', 150.507, '250.00', ['请换一种方式']],
])('%s with %s available is written as %s', (typed, available, written, told) => {
  notices.length = 0
  const field = effectScope().run(() => useMoneyField(upTo(available)))!
  field.type(typed)
  expect(field.stands()).toBe(!told.length)
  expect([field.text.value, notices]).toEqual([written, told])
  notices.length = 0
})

test.each([
  [350, '200.00', []],
  [0.2, '0.00', ['不够']],
  [123.456, '123.45', []],
])('of %s everything that can be taken is %s', (available, taken, told) => {
  notices.length = 0
  const field = effectScope().run(() => useMoneyField(upTo(available, 0.3)))!
  // 0.2 brings one notice, not also '太少', because a correction by these limits skips the usual
  // ones.
  field.putAll(available, [
    { below: 0.3, becomes: 0, tell: '不够' },
    { above: 200, becomes: 200 },
  ])
  expect([field.text.value, notices]).toEqual([taken, told])
})
