/*
 * Pins the three figures shown for goods, down to grouping and decimals, with an empty price and
 * zero sales giving 0.00.
 */
import { expect, it } from 'vitest'
import { earningOf, paidOf, percentOf } from './figures'

// At a price of 50000, 3% is 1,500.00 for one sale and 3,000.00 for two; the ratio 125 counts
// tenths, hence 12.5.
it.each([
  ['50000', 2, 125, 12.5, '1,500.00', '3,000.00'],
  ['99', 1, 150, 15, '2.97', '2.97'],
  ['', 0, 0, 0, '0.00', '0.00'],
])('goods for %s, sold %i times', (guiding_price, sales_volume, commodity_commission_ratio, percent, earning, paid) => {
  const goods = { guiding_price, sales_volume, commodity_commission_ratio }
  expect([percentOf(goods), earningOf(goods), paidOf(goods)]).toEqual([percent, earning, paid])
})
