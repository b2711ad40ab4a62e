/*
 * Joins the goods that can be sold with last month's commissions and with the sales from soldGoods
 * into one kept list, and answers four requests for goods and brands from it. Brands are grouped
 * from that same list and kept in turn, so they follow the goods with some delay. Each entry
 * carries its sales in cents beside the formatted text, and that number is taken off before goods
 * are sent out. Kept arrays are shared between requests, so they must be copied before they are
 * sorted.
 */
import type { RankedBrand, RankedGoods } from '../../../contract/boss/rankings'
import { commissionSizes as sizes, type CommissionSize } from '../../../contract/goods/library'
import { yuan } from '../../core/cents'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { kept } from '../../core/kept'
import { pageOf } from '../../core/read'
import { earningOf } from '../goods/library'
import { brandsOf, soldGoods } from '../goods/rankings'
import { isMember, monthAgo, sales } from './rankings'

/**
 * One row of the query in offers. Here cents is the selling price, while in Sold the same name
 * means what was sold.
 */
interface Offer {
  id: string
  image: string
  goods_name: string
  goods_type_name: string
  brand_name: string
  cents: number
  percent: number
  goods_level: CommissionSize
}

/** Stars for how much a sale brings. */
const stars: Record<CommissionSize, number> = { [sizes.large]: 5, [sizes.small]: 4, [sizes.usual]: 3 }

/** What each of the goods has brought members, in cents. */
const earnedBy = () =>
  new Map(
    db
      .all<{ id: string; cents: number }>(
        `SELECT goods_id AS id, sum(commissions.cents) AS cents FROM ${sales}
         WHERE commissions.trade_time >= ? AND ${isMember('partner_id')} GROUP BY goods_id -- reads all: every ten minutes`,
        monthAgo(),
      )
      .map(({ id, cents }) => [id, cents]),
  )

/** All goods that partners can sell, the newest first, with what the last month has brought. */
const offers = kept('10m', () => {
  // Worked out once before the loop, so that each of the goods costs a lookup in the map and not a
  // query.
  const earned = earnedBy()
  return db
    .all<Offer>(
      `SELECT commission_goods.id, commission_goods.image, commission_goods.goods_name, goods_level, cents, commission_percent AS percent,
         coalesce(goods_categories.name, '') AS goods_type_name, coalesce(brand_name, '') AS brand_name
       FROM commission_goods JOIN goods_suites ON goods_suites.id = (SELECT min(id) FROM goods_suites WHERE goods_id = commission_goods.id)
       LEFT JOIN goods_categories ON goods_categories.id = category_id LEFT JOIN shop_goods ON spec_id = commission_goods.id
       ORDER BY commission_goods.id DESC -- reads all: every ten minutes`,
    )
    .map((goods) => {
      const sold = soldGoods().find(({ spec_id }) => spec_id === goods.id)
      const earning = earningOf(goods.cents, goods.percent)
      // Goods that brought members nothing are missing in earned, and unsold ones have no entry in
      // sold. Both fall back to 0, so they stay in the list with zero amounts.
      const shown: RankedGoods = {
        id: goods.id,
        image: goods.image,
        goods_name: goods.goods_name,
        goods_type_name: goods.goods_type_name,
        brand_name: goods.brand_name,
        price: yuan(goods.cents),
        received_price: yuan(goods.cents),
        personal_commission_price: earning.talent_commission_amount,
        full_commission_amount: earning.full_commission_amount,
        boss_total_revenue: yuan(earned.get(goods.id) ?? 0),
        sales_volume: yuan(sold?.cents ?? 0),
        sales_svolume: sold?.sales_quantity ?? 0,
        recommended_level: stars[goods.goods_level],
      }
      return { ...shown, cents: sold?.cents ?? 0 }
    })
})
type Sold = RankedGoods & { cents: number }
/**
 * Leaves out cents by copying the rest, so the kept entry still has it for the next caller.
 */
const bare = ({ cents: _cents, ...goods }: Sold): RankedGoods => goods

endpoint('GET /boss/page/newProduct', { for: 'user' }, (_caller, sent) => pageOf(sent, offers().map(bare)))
// The filter makes a new array, so sorting it leaves the kept list newest first for newProduct.
// Goods that sold equally often stay in that order too, because sort is stable.
endpoint('GET /wxdistribution/homePage/wxGoodsRank', { for: 'user' }, () =>
  offers()
    .filter(({ sales_svolume }) => sales_svolume)
    .sort((one, other) => other.sales_svolume - one.sales_svolume)
    .slice(0, 50)
    .map(bare),
)

/**
 * Goods without a brand name are dropped first, or they would be grouped as if they shared a
 * brand.
 */
const brands = kept('10m', () =>
  brandsOf(offers().filter(({ brand_name }) => brand_name)).map(({ brand_name, own, cents }): RankedBrand => {
    // The brand borrows its picture, type, price and stars from the first of its goods. This
    // relies on brandsOf giving no brand without goods.
    const first = own[0]!
    return {
      id: brand_name,
      brand_image: first.image,
      brand_name,
      goods_type_name: first.goods_type_name,
      goods_name: first.goods_name,
      price: first.price,
      unit: '元',
      sum_sales_amount: yuan(cents),
      sum_sales_volume: yuan(cents),
      entry_time:
        db.one<{ entry_time: string }>('SELECT entry_time FROM shop_brands WHERE brand_name = ?', brand_name)
          ?.entry_time ?? '',
      recommended_level: first.recommended_level,
      goodsList: own.slice(0, 2).map(({ id, image, goods_name, price }) => ({ id, image, goods_name, price })),
    }
  }),
)
endpoint('GET /boss/page/hotBrands', { for: 'user' }, (_caller, sent) => pageOf(sent, brands()))
// The copy keeps hotBrands in its own order. Entry times are compared as text, the latest first.
endpoint('GET /boss/page/newBrands', { for: 'user' }, (_caller, sent) =>
  pageOf(
    sent,
    [...brands()].sort((one, other) => (one.entry_time < other.entry_time ? 1 : -1)),
  ),
)
