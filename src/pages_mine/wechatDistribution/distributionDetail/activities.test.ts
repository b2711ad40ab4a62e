/*
 * Checks what is derived from a product's activities: the tabs, the price and line of each view,
 * and the steps to a free gift. The samples hold only some fields and are cast, so the compiler
 * does not report what they lack.
 */
import { expect, it } from 'vitest'
import type { FreeActivity, GoodsActivities } from '@contract/goods/library'
import { stepsOf, tabsOf, viewsOf } from './activities'

/**
 * The keys stand in the reverse of the expected order, so a result that merely followed them would
 * fail.
 */
const activities = {
  threepeopleInfo: { id: '3', retail_price: '39.90' },
  recharge: { id: '2', recharge: '100.00' },
  zeroInfo: { id: '1', help_num: 3 },
} as unknown as GoodsActivities

it('activities stand in their order, one without an id is none, and the notes come last', () => {
  expect(tabsOf(activities).map(({ text }) => text)).toEqual([
    '0元购分享',
    '充值免费送分享',
    '三人行分享',
    '笔记素材库',
  ])
  // An empty id counts as no activity, which leaves the notes as the only tab.
  expect(tabsOf({ zeroInfo: { id: '' } as FreeActivity })).toHaveLength(1)
  expect(viewsOf(activities).map(({ price, line }) => [price, line])).toEqual([
    ['0.00', '邀请3位好友助力砍到0元'],
    ['100.00', '充值100元，该商品免费拿'],
    ['39.90', '一人买，两人送：购买后可赠送2位好友'],
  ])
})

/**
 * Each row below overrides one or two of these fields. With help_condition 1 the helpers are new
 * users; 0 makes them anyone, as '3人'.
 */
const free = {
  help_num: 3,
  help_condition: 1,
  directly_receive: 2,
  satisfy_amount: '50.00',
  first_order: 1,
  receive_condition: { text_type: 0, text_postage: '8.00' },
}
// Sending with an order folds everything into one step, and directly_receive 1 replaces the
// invitation. Free postage for a first order is mentioned only while first_order is 1. The
// seven-day notice closes each list.
it.each([
  [
    'sent with an order',
    { receive_condition: { text_type: 1, text_postage: '' } },
    ['邀请3位新用户砍至0元并任意消费满50.00元随单发货'],
  ],
  ['sent for its postage', { help_condition: 0 }, ['邀请3人砍至0元', '全场首单包邮,非首单邮费8.00元(偏远地区除外)']],
  ['never sent without it', { first_order: 0 }, ['邀请3位新用户砍至0元', '邮费8.00元(偏远地区除外)']],
  ['claimed at once', { directly_receive: 1, first_order: 0 }, ['点击立即领取', '支付邮费8.00元(偏远地区除外)']],
])('a gift %s', (_, more, steps) =>
  expect(stepsOf({ ...free, ...more } as FreeActivity)).toEqual([...steps, '7天未领取视为放弃']),
)
