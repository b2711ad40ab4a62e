import type { BossFigures, CommissionRanking, RankedBoss, RankedBrand, RankedGoods, RankedStore, RankedTeam } from '../../../contract/boss/rankings'
import type { Caller } from '../../core/caller'
import { yuan } from '../../core/cents'
import { before, msAt, nowMs } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { kept } from '../../core/kept'
import { pageOf } from '../../core/read'
import { schema } from '../../core/schema'
import { brandsOf, soldGoods } from '../goods/rankings'
import { orderCounts, salesOf } from '../partners/commissions'
import { monthSpan } from '../partners/months'
import { leaderLevel, withOrders } from './shares'
import { isBoss, memberCount, type BossTeam } from './teams'

/** Who and what has done best in the last month. Everybody sees the same, so it is worked out once for all. */
schema('bossRankings', [
  `CREATE INDEX commissions_at ON commissions (trade_time);
  CREATE TABLE shop_brands (
    brand_name TEXT PRIMARY KEY,
    -- Since when the shop sells its goods.
    entry_time TEXT NOT NULL
  ) STRICT, WITHOUT ROWID`,
])

// A plus before a column keeps the database from reading all partners instead of one month.
const month = () => before('30d')
const sales = `commissions JOIN customer_orders ON customer_orders.id = commissions.id AND ${orderCounts}`
const daysSince = (moment: string) => Math.max(1, Math.ceil((nowMs() - msAt(moment)) / 86_400_000))

interface Seller {
  user_id: string
  earned: number
  sold: number
  orders: number
}

const sellers = kept('1m', () =>
  db.all<Seller>(
    `SELECT partner_id AS user_id, sum(commissions.cents) AS earned, sum(receivable_cents) AS sold, count(*) AS orders
     FROM ${sales} WHERE commissions.trade_time >= ? GROUP BY +partner_id ORDER BY earned DESC LIMIT 200`,
    month(),
  ),
)

interface Store {
  store_avatar: string
  store_name: string
  brief_introduction: string
  name: string
  region: string
  opened: string
}

const stores = kept('1m', () =>
  sellers().flatMap(({ user_id, earned, sold }): RankedStore[] => {
    const store = db.one<Store>(
      `SELECT store_avatar, store_name, brief_introduction, staff.name, coalesce(staff.region, '') AS region,
         coalesce(boss_membership_start_date, staff.create_time) AS opened
       FROM stores JOIN users ON users.id = stores.user_id JOIN staff ON staff.id = users.staff_id WHERE user_id = ?`,
      user_id,
    )
    if (!store) return []
    const { region, opened, ...shown } = store
    return [
      {
        ...shown,
        balance: yuan(earned),
        team_level: leaderLevel(user_id),
        provinceShortName: region.replace(/市$/, ''),
        sum_sales_amount: yuan(sold),
        store_open_days: daysSince(opened),
        store_browser_count: db.one<{ count: number }>(
          "SELECT count(*) AS count FROM customers WHERE partner_id = ? AND standing = 'kept'",
          user_id,
        )!.count,
      },
    ]
  }),
)

const teams = kept('1m', () =>
  db
    .all<BossTeam & { name: string; photo: string; earned: number; sold: number }>(
      `SELECT boss_teams.*, staff.name, staff.photo, earned, sold FROM (
         SELECT team_id, sum(cents) AS earned, sum(sold) AS sold FROM ${withOrders} WHERE boss_shares.trade_time >= ?
         GROUP BY +team_id ORDER BY earned DESC LIMIT 200
       ) JOIN boss_teams ON boss_teams.id = team_id JOIN users ON users.id = leader_id JOIN staff ON staff.id = staff_id
       ORDER BY earned DESC`,
      month(),
    )
    .map(
      (team): RankedTeam => ({
        name: team.name,
        photo: team.photo,
        team_nickname: `${team.name}的团队`,
        team_introduction: team.team_introduction,
        team_level: leaderLevel(team.leader_id),
        estimated_total_revenue: yuan(team.earned),
        estimated_total_sales_revenue: yuan(team.sold),
        members_num: memberCount(team),
        team_days: daysSince(team.create_time),
      }),
    ),
)

endpoint('GET /boss/page/shop/revenue/ranking', { for: 'user' }, (_caller, sent) => pageOf(sent, stores()))
endpoint('GET /boss/page/team/revenue/ranking', { for: 'user' }, (_caller, sent) => pageOf(sent, teams()))

const figures = kept('1m', (): BossFigures => {
  const own = db.one<{ sold: number; earned: number; orders: number }>(
    `SELECT coalesce(sum(receivable_cents), 0) AS sold, coalesce(sum(commissions.cents), 0) AS earned, count(*) AS orders
     FROM ${sales} WHERE commissions.trade_time >= ?`,
    month(),
  )!
  const shares = db.one<{ cents: number }>(
    `SELECT coalesce(sum(cents), 0) AS cents FROM ${withOrders} WHERE boss_shares.trade_time >= ?`,
    month(),
  )!.cents
  return {
    balance: yuan(own.earned + shares),
    sum_sales_volume: yuan(own.sold),
    sum_estimated_total_revenue: yuan(shares),
    members_num: db.one<{ count: number }>('SELECT count(*) AS count FROM boss_teams -- reads all: once a minute for everybody')!.count,
    sum_store_revenue: yuan(own.earned),
    order_num: own.orders,
  }
})
endpoint('GET /boss/page/dataStatistics', { for: 'user' }, figures)

interface Offer {
  id: string
  image: string
  goods_name: string
  goods_type_name: string
  brand_name: string
  cents: number
  percent: number
  goods_level: number
}

/** Stars for how much a sale brings. */
const stars: Record<number, number> = { 1: 5, 2: 4 }

/** What partners' customers have brought them by each of the goods, in cents. */
const earnedBy = () =>
  new Map(
    db
      .all<{ name: string; cents: number }>(
        `SELECT order_goods AS name, sum(commissions.cents) AS cents FROM ${sales} WHERE commissions.trade_time >= ? GROUP BY order_goods`,
        month(),
      )
      .map(({ name, cents }) => [name, cents]),
  )

const offers = kept('1m', () => {
  const earned = earnedBy()
  return db
    .all<Offer>(
      `SELECT commission_goods.id, commission_goods.image, commission_goods.goods_name, goods_level, cents, commission_percent AS percent,
         coalesce(goods_categories.name, '') AS goods_type_name, coalesce(brand_name, '') AS brand_name
       FROM commission_goods JOIN goods_suites ON goods_suites.id = (SELECT min(id) FROM goods_suites WHERE goods_id = commission_goods.id)
       LEFT JOIN goods_categories ON goods_categories.id = category_id LEFT JOIN shop_goods ON spec_id = commission_goods.id
       ORDER BY commission_goods.id DESC -- reads all: once a minute for everybody`,
    )
    .map((goods) => {
      const sold = soldGoods().find(({ spec_id }) => spec_id === goods.id)
      const shown: RankedGoods = {
        ...{ id: goods.id, image: goods.image, goods_name: goods.goods_name },
        ...{ goods_type_name: goods.goods_type_name, brand_name: goods.brand_name },
        price: yuan(goods.cents),
        received_price: yuan(goods.cents),
        personal_commission_price: yuan(Math.floor((goods.cents * goods.percent) / 100)),
        boss_total_revenue: yuan(earned.get(goods.goods_name) ?? 0),
        sales_volume: yuan(sold?.cents ?? 0),
        recommended_level: stars[goods.goods_level] ?? 3,
      }
      return { ...shown, cents: sold?.cents ?? 0, quantity: sold?.sales_quantity ?? 0 }
    })
})
type Sold = RankedGoods & { cents: number; quantity: number }
const bare = ({ cents: _cents, quantity: _quantity, ...goods }: Sold): RankedGoods => goods
const bestFirst = (one: Sold, other: Sold) => other.quantity - one.quantity

endpoint('GET /boss/page/newProduct', { for: 'user' }, (_caller, sent) => pageOf(sent, offers().map(bare)))
endpoint('GET /wxdistribution/homePage/wxGoodsRank', { for: 'user' }, () =>
  offers()
    .filter(({ quantity }) => quantity)
    .sort(bestFirst)
    .slice(0, 50)
    .map(bare),
)

const brands = kept('1m', () =>
  brandsOf(offers().filter(({ brand_name }) => brand_name)).map(({ brand_name, own, cents }): RankedBrand => {
    const best = [...own].sort(bestFirst)
    const first = best[0]!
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
      entry_time: db.one<{ entry_time: string }>('SELECT entry_time FROM shop_brands WHERE brand_name = ?', brand_name)?.entry_time ?? '',
      recommended_level: first.recommended_level,
      goodsList: best.slice(0, 2).map(({ id, image, goods_name, price }) => ({ id, image, goods_name, price })),
    }
  }),
)
endpoint('GET /boss/page/hotBrands', { for: 'user' }, (_caller, sent) => pageOf(sent, brands()))
endpoint('GET /boss/page/newBrands', { for: 'user' }, (_caller, sent) =>
  pageOf(
    sent,
    [...brands()].sort((one, other) => (one.entry_time < other.entry_time ? 1 : -1)),
  ),
)

const earners = kept('1m', () =>
  db
    .all<{ id: string; photo: string; name: string; cents: number }>(
      `SELECT users.id, staff.photo, staff.name, cents FROM (
         SELECT owner_id, sum(money) AS cents FROM bills
         WHERE movement = 'pay' AND account = 'wallet' AND create_time >= ? GROUP BY owner_id ORDER BY cents DESC LIMIT 50
       ) JOIN users ON users.id = owner_id JOIN staff ON staff.id = staff_id ORDER BY cents DESC`,
      month(),
    )
    .map(({ cents, ...talent }) => ({ ...talent, cumulative_income: yuan(cents) })),
)
endpoint('GET /boss/page/userIncomeRank', { for: 'user' }, earners)

/** So many get the bonus of the month. */
const winners = 10

const monthly = kept('1m', () => {
  const { from } = monthSpan()
  const cents = new Map<string, number>()
  const add = ({ user, sum }: { user: string; sum: number }) => void cents.set(user, (cents.get(user) ?? 0) + sum)
  db.all<{ user: string; sum: number }>(
    `SELECT partner_id AS user, sum(commissions.cents) AS sum FROM ${sales} WHERE commissions.trade_time >= ? GROUP BY +partner_id`,
    from,
  ).forEach(add)
  db.all<{ user: string; sum: number }>(
    `SELECT leader_id AS user, sum(cents) AS sum FROM ${withOrders} JOIN boss_teams ON boss_teams.id = team_id
     WHERE boss_shares.trade_time >= ? GROUP BY 1`,
    from,
  ).forEach(add)
  // Only BOSS members take part.
  return [...cents].filter(([user]) => isBoss(user)).sort(([, one], [, other]) => other - one)
})

function shownBoss(userId: string, cents: number): RankedBoss {
  const { gender, staff_age, ...staff } = db.one<{ photo: string; name: string; gender: string; region: string; staff_age: string }>(
    "SELECT photo, name, gender, coalesce(region, '') AS region, staff_age FROM staff JOIN users ON users.staff_id = staff.id WHERE users.id = ?",
    userId,
  )!
  const told = `${gender ?? ''}` === '' ? null : Number(gender)
  return { ...staff, gender: told, age: `${staff_age ?? ''}`, team_level: leaderLevel(userId), estimated_total_revenue: yuan(cents), unit: '元' }
}

function ownPlace({ id }: Caller) {
  const place = monthly().findIndex(([user]) => user === id)
  const own = monthly()[place]?.[1] ?? salesOf(id, monthSpan()).commission
  return { ...shownBoss(id, own), rank: place >= 0 && place < winners ? place + 1 : -1 }
}

endpoint('GET /boss/page/commissionRanking', { for: 'user' }, (caller, sent): CommissionRanking => {
  const found = pageOf(sent, monthly())
  const { from, to } = monthSpan()
  return {
    firstDay: from.slice(0, 10),
    endDay: to.slice(0, 10),
    mapIPage: { ...found, records: found.records.map(([user, cents]) => shownBoss(user, cents)) },
    currUserInfo: ownPlace(caller),
  }
})
