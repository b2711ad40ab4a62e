/*
 * Fixes which sections each platform gets and whether prices belong to them, how the price shares
 * are completed to 100, and how a reputation text is split into score and grade.
 */
import { expect, test } from 'vitest'
import { reputationOf } from '@/subjects/distribution/reputation'
import type { ExpertProfile } from '@contract/distribution/profiles'
import { layoutOf, priceSlices } from './sections'

test.each([
  ['快手', '带货分析 直播分析 短视频分析', true],
  ['微信视频号', '带货数据 直播数据 视频数据', false],
  ['视频号', '带货数据 直播数据 视频数据', false],
  ['小红书', '内容数据 带货数据 直播数据 视频数据', true],
])('%s tells of %s', (platform, titles, hasPrices) => {
  const { sections, ...rest } = layoutOf(platform)
  expect([sections.map(({ title }) => title).join(' '), rest.hasPrices]).toEqual([titles, hasPrices])
})

// The shares come back as numbers but the rest as a text with two decimals. Texts without a number
// count as 0, so 33.3 alone leaves '66.70'.
test.each([
  [
    ['40%', '30%', '20%'],
    [40, 30, 20, '10.00'],
  ],
  [
    ['60%', '30%', '10%'],
    [60, 30, 10, '0.00'],
  ],
  [
    ['', '暂无', '33.3%'],
    [0, 0, 33.3, '66.70'],
  ],
])('shares of %j leave the rest', ([one, two, three], values) => {
  const profile = { unit_price_per_customer_1: one, unit_price_per_customer_2: two, unit_price_per_customer_3: three }
  expect(priceSlices(profile as ExpertProfile).map(({ value }) => value)).toEqual(values)
})

// A score without a grade shows as '-', whereas '70,好' keeps its score and loses only the grade.
test.each([
  ['92,高', '92', '高'],
  ['92', '-', ''],
  ['', '-', ''],
  ['70,好', '70', ''],
])('a reputation of "%s" shows %s and "%s"', (text, score, grade) => {
  expect(reputationOf(text)).toMatchObject({ score, grade })
})
