import { expect, test } from 'vitest'
import { moment } from '@/common/util/moment'
import { arrivalOf } from './withdrawal'

test.each([
  [50, '03-10 08:01'],
  [50.01, '03-12 08:00'],
])('%d yuan are expected at %s', (amount, time) => {
  expect(arrivalOf(amount, moment('2026-03-10 08:00:00'))).toBe(time)
})
