/*
 * Builds the rankings of the home page and the longer lists behind them from orders and bills of
 * the last 30 days. Two results are kept for ten minutes, the goods sold and the partners'
 * earnings; the brands are worked out anew from the kept goods at each request. Amounts stay in
 * cents while they are added and sorted, and become yuan just before they are sent.
 */
import type { HomeRankings, SoldBrand, SoldGoods } from '../../../contract/goods/shop'
import { yuan } from '../../core/cents'
import { before } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { kept } from '../../core/kept'
import { letTimePass } from '../../core/ledger'
import { pageOf } from '../../core/read'
import { isStillThere } from '../people/users'

/** What has sold best in the last month, and who has earned the most. */

export type Sold = Omit<SoldGoods, 'sales_amount'> & { brand_name: string; cents: number }

/**
 * An order that came to nothing stays in shop_actions with quantity 0, so HAVING drops goods of
 * which nothing else was sold. Orders without a spec_id fall out in the join.
 */
export const soldGoods = kept('10m', () =>
  db.all<Sold>(
    `SELECT spec_id, file_src, goods_name, brand_name, sum(quantity) AS sales_quantity, sum(cents) AS cents
     FROM shop_actions JOIN shop_goods USING (spec_id) WHERE did = 'order' AND create_time >= ?
     GROUP BY spec_id HAVING sales_quantity > 0 ORDER BY sales_quantity DESC, cents DESC -- reads all: every ten minutes`,
    before('30d'),
  ),
)

/**
 * Largest amount first.
 */
const most = (one: { cents: number }, other: { cents: number }) => other.cents - one.cents

/** The brands of goods, and the goods of each: those that have brought the most first. */
export function brandsOf<Goods extends { brand_name: string; cents: number }>(goods: readonly Goods[]) {
  // Goods of one brand that brought 300 and 500 cents make a brand of 800, with the one of 500 in
  // front. Fresh arrays are built throughout, so the kept list that is passed in keeps its own
  // order.
  const brands = new Map<string, Goods[]>()
  for (const one of goods) brands.set(one.brand_name, [...(brands.get(one.brand_name) ?? []), one])
  return [...brands]
    .map(([brand_name, own]) => ({
      brand_name,
      own: own.toSorted(most),
      cents: own.reduce((sum, { cents }) => sum + cents, 0),
    }))
    .sort(most)
}

const shown = ({ spec_id, file_src, goods_name, sales_quantity, cents }: Sold): SoldGoods => ({
  spec_id,
  file_src,
  goods_name,
  sales_quantity,
  sales_amount: yuan(cents),
})
const soldBrands = (): SoldBrand[] =>
  brandsOf(soldGoods()).map(({ brand_name, own, cents }) => ({
    brand_name,
    sales_amount: yuan(cents),
    goods_list: own.map(shown),
  }))

/** By their customers' orders and with their teams. Nobody reads on beyond the first hundreds. */
const earnings = kept('10m', () => {
  // Has to run before the bills are read, or what it adds to them would be missing for ten
  // minutes.
  letTimePass()
  // The 200 are chosen before the join, so the list gets shorter when some of them are no longer
  // there. The order is given again outside because a join need not keep it.
  return db
    .all<{ user_id: string; name: string; photo: string; cents: number }>(
      `SELECT owner_id AS user_id, staff.name, staff.photo, cents FROM (
         SELECT owner_id, sum(money) AS cents FROM bills
         WHERE movement IN ('earn by orders', 'earn by team') AND create_time >= ?
         GROUP BY owner_id ORDER BY cents DESC LIMIT 200
       ) JOIN users ON users.id = owner_id AND ${isStillThere('users.phone')} JOIN staff ON staff.id = staff_id ORDER BY cents DESC -- reads all: every ten minutes`,
      before('30d'),
    )
    .map(({ cents, ...partner }) => ({ ...partner, earning_amount: yuan(cents) }))
})

// Goods stand by pieces sold, brands by money, so the first goods need not belong to the first
// brand.
endpoint('GET /wxdistribution/homePage/hotGoodsAndBrands', { for: 'everybody' }, (): HomeRankings => ({
  goods_list: soldGoods().slice(0, 10).map(shown),
  brand_list: soldBrands().slice(0, 10),
  earnings_list: earnings()
    .slice(0, 10)
    .map(({ user_id: _user, ...partner }) => partner),
}))

endpoint('GET /wxdistribution/homePage/hotGoodsList', { for: 'everybody' }, (_caller, sent) =>
  pageOf(sent, soldGoods().map(shown)),
)
endpoint('GET /wxdistribution/homePage/hotBrandList', { for: 'everybody' }, (_caller, sent) =>
  pageOf(sent, soldBrands()),
)
endpoint('GET /wxdistribution/homePage/earningsList', { for: 'everybody' }, (_caller, sent) => pageOf(sent, earnings()))
