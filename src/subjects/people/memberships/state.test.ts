/*
 * Checks that flags amounting to zero lead to the offer even though an end time is given.
 */
import { expect, test } from 'vitest'
import { membershipState } from './state'

test.each([0, '0', '', undefined, null])('somebody whose flag is %o is offered a membership', (is_it_a_member) => {
  const state = membershipState({ is_it_a_member, end_time: '2026-03-01 00:00:00' }, '黑卡会员')
  expect(state).toEqual({ isMember: false, action: '开通', line: '开通黑卡会员享受更多便捷服务' })
})
