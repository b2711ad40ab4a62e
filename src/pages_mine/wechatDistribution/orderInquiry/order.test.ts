/*
 * Pins down which amount a commission is worked out from, how it is cut to cents, and which badge
 * a state gets.
 */
import { expect, test } from 'vitest'
import type { StoreOrderState } from '@contract/stores/desk'
import { badgeOf, commissionOf } from './order'

/**
 * One item is enough, since `commissionOf` reads the ratio of the first goods only.
 */
const goods = (commission_ratio: number) => [{ image: '', goods_name: '', commission_ratio }]

// 12% of 58.80 is 7.056, which is cut to 7.05. A received amount goes before the paid one even
// when it is 0, and a booked commission before both, but a cancelled order yields 0 despite its
// booked 9.
test.each<[string, Parameters<typeof commissionOf>[0], number]>([
  ['a paid order', { order_status: 20, pay_amount: 100, order_goods_list: goods(20) }, 20],
  [
    'no rounding noise, and no cent too much',
    { order_status: 20, received_amount: '58.80', order_goods_list: goods(12) },
    7.05,
  ],
  [
    'what counts, not what was paid',
    { order_status: 50, pay_amount: 100, received_amount: 50, order_goods_list: goods(10) },
    5,
  ],
  ['nothing that counts', { order_status: 50, pay_amount: 100, received_amount: 0, order_goods_list: goods(10) }, 0],
  [
    'what was booked',
    { order_status: 50, received_amount: '99.99', commission: '14.90', order_goods_list: goods(15) },
    14.9,
  ],
  ['a cancelled order', { order_status: 5, pay_amount: 100, commission: 9, order_goods_list: goods(20) }, 0],
  ['a refunded order', { order_status: 41, pay_amount: 100, order_goods_list: goods(20) }, 0],
  ['an order without goods', { order_status: 20, pay_amount: 100, order_goods_list: [] }, 0],
])('the commission of %s', (_, order, commission) => expect(commissionOf(order)).toBe(commission))

test('orders on their way are paid, and unknown states settled', () => {
  expect(badgeOf(26)).toEqual({ text: '已付款', tone: 'green' })
  expect(badgeOf(99 as StoreOrderState).text).toBe('已结算')
})
