/*
 * Checks both limits at their edge and the notice around the hour a membership ends. A count equal
 * to the limit is already refused: 2 groups for an ordinary merchant, 100 for a member.
 */
import { expect, test } from 'vitest'
import { moment } from '@/common/util/moment'
import { groupProblem, membershipNotice } from './limits'

const limits = { general_user_privilege_value: 2, vip_user_privilege_value: 100 }

test.each([
  [1, 0, ''],
  [2, 0, '非VIP商家最多新建2个素材!'],
  [99, 1, ''],
  [100, 1, 'VIP商家最多新建100个素材!'],
])('%i groups of a merchant with the member state %i: "%s"', (groups, memberStatus, problem) => {
  expect(groupProblem(groups, memberStatus, limits)).toBe(problem)
})

// The clock stands at 10:00, so an end at 12:00 brings no notice while 09:00 on the same day has
// expired.
test.each([
  [0, null, '未开通'],
  [1, '2026-05-01 12:00:00', ''],
  [1, '2026-05-01 09:00:00', '已过期'],
])('a membership %i that ends at %s', (is_it_a_member, end_time, told) => {
  const notice = membershipNotice({ is_it_a_member, end_time }, moment('2026-05-01 10:00:00'))
  if (told) expect(notice).toContain(told)
  else expect(notice).toBe('')
})
