import type { AffiliateGoods } from '../../../contract/goods/deals'
import { after, now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { containing, page, text } from '../../core/read'
import { schema } from '../../core/schema'
import { table } from '../forms/tables'
import { letPlayedAct } from '../system/unplayed'

/**
 * The shop's goods as an affiliate service finds them, by words or by kind, some with a coupon; and what is cheaper for
 * new users.
 */
schema('deals', [
  `CREATE TABLE mall_deals (
    id TEXT PRIMARY KEY REFERENCES mall_goods (id) ON DELETE CASCADE,
    kind TEXT NOT NULL,
    shop_title TEXT NOT NULL,
    coupon_amount INTEGER NOT NULL DEFAULT 0,
    coupon_end_time TEXT NOT NULL DEFAULT ''
  ) STRICT;
  CREATE TABLE new_user_goods (
    id TEXT PRIMARY KEY REFERENCES mall_goods (id) ON DELETE CASCADE,
    create_time TEXT NOT NULL,
    title TEXT NOT NULL,
    commodity_map TEXT NOT NULL,
    optimized_price TEXT NOT NULL,
    state TEXT NOT NULL DEFAULT '1',
    new_user_goods TEXT NOT NULL DEFAULT '1'
  ) STRICT`,
])

table('SQSPB', {
  table: 'new_user_goods',
  columns: ['create_time', 'title', 'commodity_map', 'optimized_price', 'state', 'new_user_goods'],
  owner: () => ({}),
  open: true,
})

export const couponLasts = '20d'

/** Shops go on giving coupons, or there would be no deals a few weeks later. */
letPlayedAct(() => {
  const ended = 'coupon_amount > 0 AND coupon_end_time <= ?'
  db.run(`UPDATE mall_deals SET coupon_end_time = ? WHERE ${ended}`, after(couponLasts), now())
})

/** What stands for all kinds. */
const everything = ['', '综合']
/** The names by which the service is asked for an order. What sells best leads the one by sales. */
const orders = new Map([
  ['tk_rate_des', 'commodity_commission_ratio DESC'],
  ['total_sales_asc', 'sales_volume DESC'],
])

endpoint('POST /tbk/material/optional', { for: 'everybody' }, (_caller, sent) => {
  const search = text(sent.search).trim()
  const { records: resultList } = page<AffiliateGoods>(
    sent,
    `SELECT mall_goods.id AS itemId, product_name AS title, product_main_image AS pictUrl, guiding_price AS zkFinalPrice,
      iif(coupon_end_time > ?, coupon_amount, 0) AS couponAmount, coupon_end_time AS couponEndTime, shop_title AS shopTitle, sales_volume AS volume
     FROM mall_goods JOIN mall_deals USING (id) WHERE state = '1' AND (kind = ? OR product_name LIKE ? ESCAPE '\\')
     ORDER BY ${orders.get(text(sent.sort)) ?? 'mall_goods.id'}, mall_goods.id`,
    now(),
    search,
    containing(everything.includes(search) ? '' : search),
  )
  return { result: { resultList } }
})
