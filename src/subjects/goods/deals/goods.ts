/*
 * Gives cards of affiliate goods their price, coupon mark and short counts, and opens the page of
 * one.
 */
import { $cal } from '@/common/util/money'
import { isAhead } from '@/common/util/dateText'
import type { AffiliateGoods } from '@contract/goods/deals'
import { $Router } from '@/services'

/** What goods cost with their coupon. */
export const priceOf = ({ zkFinalPrice, couponAmount }: AffiliateGoods) =>
  couponAmount ? $cal.accSub(zkFinalPrice, couponAmount).toFixed(2) : zkFinalPrice

/**
 * Looks at the end date, which `priceOf` doesn't: after it the mark goes while the price stays
 * reduced.
 */
export const hasCoupon = ({ couponAmount, couponEndTime }: AffiliateGoods, now?: number) =>
  !!couponAmount && isAhead(couponEndTime, now)

/** Counts in little room: "100+", "1.5万+". */
export function formatNumber(value: number | string) {
  // What is no number counts as 0. 9999 gives "9999+", and 12345 is divided to "1.2345万+".
  const count = Number(value) || 0
  if (count < 100) return `${count}`
  return count < 10_000 ? `${count}+` : `${$cal.accDiv(count, 10_000)}万+`
}

export const openGoods = (item: AffiliateGoods) =>
  $Router.push({
    name: 'productDetails',
    params: { id: item.itemId, type: 1, item },
  })
