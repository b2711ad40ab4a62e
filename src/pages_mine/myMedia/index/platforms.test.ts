/*
 * Checks the scale of the radar and how `band_flag` is read.
 */
import { expect, test } from 'vitest'
import type { InfluenceSummary } from '@contract/people/media'
import { influenceOf, isBound } from './platforms'

test('the radar ends at 5000 people', () => {
  const summary: InfluenceSummary = {
    wechat_influence_num: 0,
    video_account_influence_num: 2500,
    tiktok_influence_num: 5000,
    influence_xiaohongshu_num: 20_000,
    kwai_influence_num: 1,
    sum_influence_num: 27_501,
  }
  // 2500 of 5000 gives 5, 20,000 is cut to 10, and 1 still gives 0.002.
  expect(influenceOf(summary)).toEqual([0, 5, 10, 10, 0.002])
  expect(influenceOf(null)).toEqual([0, 0, 0, 0, 0])
})

// Having no account at all is different: that counts as unbound.
test('an account that says nothing about it counts as bound', () => {
  expect([undefined, { band_flag: 0 }, {}, { band_flag: 1 }].map(isBound)).toEqual([false, false, true, true])
})
