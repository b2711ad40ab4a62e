/*
 * Checks which sentence whatIsLeft chooses for a month, with a wage of 220 for 22 days and 10 for
 * each further day.
 */
import { expect, test } from 'vitest'
import { whatIsLeft } from './whatIsLeft'

// With 3 days done 19 are missing. 18 ahead are too few, but one more by renewal reaches 19; with
// 17 ahead even that falls short. 24 days done are 2 beyond 22, hence 220 + 2 * 10 = 240.
test.each([
  [{ done: 3, ahead: 19, open: 0 }, '再完成19日工作即可获得保底工资220元'],
  [{ done: 3, ahead: 19, open: 2 }, '再完成19日工作和2项每月工作即可获得220元'],
  [{ done: 3, ahead: 18, open: 0 }, '本月已不够22天，下月1号重新累计'],
  [{ done: 3, ahead: 18, open: 0, member: { until: '3月30日', more: 1 } }, '会员3月30日到期，续费后可继续累计到22天'],
  [{ done: 3, ahead: 17, open: 0, member: { until: '3月30日', more: 1 } }, '本月已不够22天，下月1号重新累计'],
  [{ done: 3, ahead: 19, open: 0, member: { until: '3月30日', more: 1 } }, '再完成19日工作即可获得保底工资220元'],
  [{ done: 24, ahead: 2, open: 1 }, '再完成1项每月工作即可获得240元'],
  [{ done: 22, ahead: 2, open: 0 }, '每多工作1天，再得10元'],
  [{ done: 31, ahead: 0, open: 0 }, '下月1号自动发放'],
])('%o', (month, told) => {
  expect(whatIsLeft(month)).toBe(told)
})
