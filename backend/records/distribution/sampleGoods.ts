/*
 * Keeps the goods on offer and answers the app's questions about them: their types, ranked pages
 * and single goods. Reads share one SELECT that works out units sold and commission from
 * influencer_sales, so neither sum is stored with the goods. `listed` then turns a raw row in
 * cents into the answer in yuan. `sampleGoods` finds goods by id for the ordering of samples too,
 * and refuses where there are none.
 */
import type { SampleGoods, SampleGoodsDetail } from '../../../contract/distribution/samples'
import { videoPlatform } from '../../../contract/distribution/platforms'
import { partOf, yuan } from '../../core/cents'
import { today } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { containing, page, text, whole } from '../../core/read'
import { schema } from '../../core/schema'
import type { Filter } from '../../core/tableRules'

/** Goods that merchants let influencers sell, each on one platform. Shares of the price are hundredths of a percent. */
schema('sampleGoods', [
  `CREATE TABLE sample_goods (
    id TEXT PRIMARY KEY,
    platform INTEGER NOT NULL,
    product_name TEXT NOT NULL,
    product_main_image TEXT NOT NULL,
    is_work_sample INTEGER NOT NULL,
    cents INTEGER NOT NULL CHECK (cents > 0),
    expert_share INTEGER NOT NULL,
    agent_share INTEGER NOT NULL,
    shop_name TEXT NOT NULL DEFAULT '',
    product_type INTEGER NOT NULL DEFAULT 1,
    -- 1 sells by itself, 2 pays well.
    money_making INTEGER NOT NULL DEFAULT 0,
    -- What was sold before anybody here has sold some.
    sold_before INTEGER NOT NULL DEFAULT 0,
    share_quantity INTEGER NOT NULL DEFAULT 0,
    product_carousel_image TEXT NOT NULL DEFAULT '',
    product_details_picture TEXT NOT NULL DEFAULT '',
    product_card_picture TEXT NOT NULL DEFAULT '',
    product_endorsement TEXT NOT NULL DEFAULT '',
    platform_link TEXT NOT NULL DEFAULT ''
  ) STRICT`,
])

/**
 * A row as the SELECT in `goods` gives it: raw cents and shares stand in for the computed fields,
 * so a row has to pass through `listed` before it goes out.
 */
interface Row extends Omit<SampleGoodsDetail, keyof Computed> {
  cents: number
  expert_share: number
  agent_share: number
  sold: number
  commission: number
}
type Computed = Pick<
  SampleGoods,
  | 'guiding_selling_price'
  | 'talent_commission_price'
  | 'talent_commission_ratio'
  | 'investment_commission_price'
  | 'investment_commission_ratio'
  | 'commission_amount_already_distributed'
  | 'sales_volume'
>

/**
 * Without coalesce, goods that nobody has sold would have NULL here, and adding sold_before to it
 * would give NULL too. The expression goes into the SQL as it stands, so it must not come from a
 * request.
 */
const sold = (what: string) =>
  `(SELECT coalesce(sum(${what}), 0) FROM influencer_sales WHERE product_id = sample_goods.id)`
/**
 * Commission counts once its sale is settled, while the units of that sale count in `sold` before
 * that.
 */
const paid = 'iif(settled_time IS NULL, 0, commission)'
const goods = `SELECT *, sold_before + ${sold('quantity - refunded_quantity')} AS sold, ${sold(paid)} AS commission FROM sample_goods`

/**
 * With cents 9900 and expert_share 2000, the influencer's part is 1980 cents and the ratio 2000 /
 * 100 = 20 percent.
 */
function listed(row: Row): SampleGoods {
  const {
    id,
    platform,
    product_name,
    product_main_image,
    is_work_sample,
    shop_name,
    cents,
    expert_share,
    agent_share,
  } = row
  return {
    id,
    platform,
    product_name,
    product_main_image,
    is_work_sample,
    shop_name,
    guiding_selling_price: yuan(cents),
    talent_commission_price: yuan(partOf(cents, expert_share)),
    talent_commission_ratio: expert_share / 100,
    investment_commission_price: yuan(partOf(cents, agent_share)),
    investment_commission_ratio: agent_share / 100,
    commission_amount_already_distributed: yuan(row.commission),
    sales_volume: row.sold,
  }
}

export const sampleGoods = (id: unknown) =>
  db.one<Row>(`${goods} WHERE id = ?`, text(id)) ?? refuse('该商品已下架，请重新选择。')

/**
 * Numbers follow the position, from 1 for 食品饮料 to 4 for 服饰鞋包, so a type put in between would shift
 * those after it.
 */
const types = ['食品饮料', '美妆护肤', '家居日用', '服饰鞋包'].map((type_name, at) => ({
  type_name,
  serial_number: at + 1,
}))
endpoint('GET /distribution/product/type', { for: 'user' }, () => types)

/**
 * The total leaves out the division by 10,000, which wouldn't change the order.
 */
const rankings = {
  price_ranking: 'cents',
  sales_ranking: 'sold',
  total_ranking: 'cents * (expert_share + agent_share)',
} as const

endpoint('GET /distribution/sample/productList', { for: 'user' }, (_caller, sent) => {
  // The first two filters are there on each request, so WHERE is never left empty. An unknown
  // platform is looked up as 0 instead of being ignored.
  const filters: Filter[] = [
    ['platform = ?', videoPlatform(sent.platform)?.code ?? 0],
    ["product_name LIKE ? ESCAPE '\\'", containing(sent.search)],
    ...(['product_type', 'money_making'] as const)
      .filter((name) => text(sent[name]))
      .map((name): Filter => [`${name} = ?`, whole(sent[name])]),
  ]
  // Precedence follows this list, not the request: price_ranking 2 with sales_ranking 1 gives
  // "cents ASC, sold DESC, id DESC". The id settles ties, so that goods of equal rank keep their
  // place from page to page.
  const orders = (['price_ranking', 'sales_ranking', 'total_ranking'] as const)
    .filter((name) => text(sent[name]))
    .map((name) => `${rankings[name]} ${whole(sent[name]) === 2 ? 'ASC' : 'DESC'}`)
  const { records, ...rest } = page<Row>(
    sent,
    `${goods} WHERE ${filters.map(([sql]) => sql).join(' AND ')} ORDER BY ${[...orders, 'id DESC'].join(', ')}`,
    ...filters.flatMap(([, ...values]) => values),
  )
  return { ...rest, records: records.map(listed) }
})

endpoint('GET /distribution/sample/sendSample', { for: 'user' }, (_caller, sent) => listed(sampleGoods(sent.id)))

endpoint('GET /distribution/sample/queryProductById', { for: 'user' }, (_caller, sent) => {
  const row = sampleGoods(sent.id)
  const { product_carousel_image, product_details_picture, product_card_picture, product_endorsement } = row
  const { platform_link, share_quantity } = row
  // Besides those to whom others have passed it on.
  const shared = db.one<{ links: number }>(
    'SELECT count(*) AS links FROM expert_links WHERE product_id = ? AND proportional_effective_time >= ?',
    row.id,
    today().slice(0, 7),
  )!
  // Links count through the whole month in which they end, since only "YYYY-MM" is compared. With
  // 40 stored and 3 such links the answer is 43.
  return {
    ...listed(row),
    product_carousel_image,
    product_details_picture,
    product_card_picture,
    product_endorsement,
    platform_link,
    share_quantity: share_quantity + shared.links,
  }
})
