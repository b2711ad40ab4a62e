/*
 * Compares the membership check with the line shown, with the clock held at 08:00. An end at 07:00
 * the same day still counts as a member though the line says expired, and expired days are whole
 * ones: 9 hours give 0, 30 hours give 1.
 */
import { expect, test } from 'vitest'
import { moment } from '@/common/util/moment'
import { isMember } from '@/subjects/tasks/merchant/useMerchantRecord'
import { membershipOf, rateText } from './membership'

const now = moment('2026-03-10 08:00:00')

test.each([
  ['2026-03-10 20:00:00', true, '有效期至：2026-03-10'],
  ['2026-03-10 07:00:00', true, '会员已过期0天'],
  ['2026-03-09 23:00:00', false, '会员已过期0天'],
  ['2026-03-09 02:00:00', false, '会员已过期1天'],
])('a membership until %s', (end_time, holds, line) => {
  expect(isMember(end_time, now)).toBe(holds)
  expect(membershipOf({ is_it_a_member: 1, end_time }, now).line).toBe(line)
})

test('rates lose their empty decimals only', () => {
  expect(['100.00', '98.50', '0.00'].map(rateText)).toEqual(['100%', '98.50%', '暂无'])
})
