/*
 * Checks coupon prices and chips against a fixed moment, and the short form of counts.
 */
import { expect, it } from 'vitest'
import type { AffiliateGoods } from '@contract/goods/deals'
import { formatNumber, hasCoupon, priceOf } from './goods'

const goods = (more: Partial<AffiliateGoods>) => ({ zkFinalPrice: '59.90', ...more }) as AffiliateGoods
/**
 * Local time, as no zone is given; the ended coupon lies one second before it.
 */
const now = new Date('2027-03-06T08:00:00').getTime()

it.each([
  ['with a coupon', { couponAmount: 10, couponEndTime: '2027-03-07 00:00:00' }, '49.90', true],
  ['with one that has ended', { couponAmount: 10, couponEndTime: '2027-03-06 07:59:59' }, '49.90', false],
  ['without one', { couponAmount: 0 }, '59.90', false],
])('goods %s', (_, more, price, chip) =>
  expect([priceOf(goods(more)), hasCoupon(goods(more), now)]).toEqual([price, chip]),
)

// The cases sit on both sides of 100 and 10,000, where the form changes.
it.each([
  [0, '0'],
  [99, '99'],
  [100, '100+'],
  [9999, '9999+'],
  ['10000', '1万+'],
  [12345, '1.2345万+'],
])('%s is %s', (count, text) => expect(formatNumber(count)).toBe(text))
