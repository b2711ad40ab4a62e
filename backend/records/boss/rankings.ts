/*
 * Ranks stores, teams and earners and adds up the figures of all members. Each result is held by
 * kept and then only cut into pages, because the queries behind it read a whole month. Stores
 * build on the kept list of sellers, whereas teams have a query of their own over the shares.
 * Amounts stay in cents through the queries and become text at the very end. The SQL pieces for
 * sales and membership are also used by the rankings of goods, so a change to them shifts both.
 */
import type { BossFigures, RankedStore, RankedTeam } from '../../../contract/boss/rankings'
import { yuan } from '../../core/cents'
import { before, msAt, now, nowMs } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { kept } from '../../core/kept'
import { letTimePass } from '../../core/ledger'
import { pageOf } from '../../core/read'
import { schema } from '../../core/schema'
import { orderCounts } from '../customers/shopOrders'
import { isStillThere } from '../people/users'
import { leaderLevel, withOrders } from './shares'
import { memberCount, wasBoss, type BossTeam } from './teams'

/**
 * Which members have done best in the last month, and who has earned most so far. Everybody sees the same, so it is worked
 * out once for all.
 */
schema('bossRankings', [
  `CREATE INDEX commissions_at ON commissions (trade_time);
  CREATE TABLE shop_brands (
    brand_name TEXT PRIMARY KEY,
    -- Since when the shop sells its goods.
    entry_time TEXT NOT NULL
  ) STRICT, WITHOUT ROWID`,
  // With all that is added up of a month.
  `DROP INDEX commissions_at;
  CREATE INDEX commissions_at ON commissions (trade_time, id, partner_id, cents);
  CREATE INDEX customer_orders_sold ON customer_orders (id, order_status_name, receivable_cents, goods_id)`,
])

/**
 * Worked out at each call, so the month moves along with the clock.
 */
export const monthAgo = () => before('30d')
/**
 * Goes after FROM, and queries rely on the table names in it. INDEXED BY makes SQLite refuse the
 * whole statement if that index is missing or unusable, so the index can't be dropped or renamed
 * alone.
 */
export const sales = `commissions JOIN customer_orders INDEXED BY customer_orders_sold ON customer_orders.id = commissions.id AND ${orderCounts}`
/** A column's user: what others sell is no member's merit. */
export const isMember = (user: string) => wasBoss(user, `'${now()}'`)
/**
 * Begun days count in full: 25 hours give 2. The lower limit makes something opened just now show
 * 1 and not 0.
 */
const daysSince = (moment: string) => Math.max(1, Math.ceil((nowMs() - msAt(moment)) / 86_400_000))

/**
 * Both earned and sold are in cents: the first is the commission, the second what customers paid.
 */
interface Seller {
  user_id: string
  earned: number
  sold: number
  orders: number
}

// A plus before a column keeps the database from reading all partners instead of one month.
const sellers = kept('10m', () =>
  db.all<Seller>(
    `SELECT partner_id AS user_id, sum(commissions.cents) AS earned, sum(receivable_cents) AS sold, count(*) AS orders
     FROM ${sales} WHERE commissions.trade_time >= ? AND ${isMember('partner_id')} GROUP BY +partner_id ORDER BY earned DESC LIMIT 200 -- reads all: every ten minutes`,
    monthAgo(),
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

/**
 * Keeps the order of sellers, best earners first. As both lists are kept, a store's figures can be
 * older than those of a fresh query.
 */
const stores = kept('10m', () =>
  sellers().flatMap(({ user_id, earned, sold }): RankedStore[] => {
    // The first break ends when somebody first became a member, so its end counts as the opening
    // day, even after later gaps. The start date stands in if there is no break, and the creation
    // of the staff row if that is missing too.
    const store = db.one<Store>(
      `SELECT store_avatar, store_name, brief_introduction, staff.name, coalesce(staff.region, '') AS region,
         coalesce((SELECT min(to_time) FROM boss_breaks WHERE boss_breaks.user_id = users.id),
           boss_membership_start_date, staff.create_time) AS opened
       FROM stores JOIN users ON users.id = stores.user_id JOIN staff ON staff.id = users.staff_id
       WHERE user_id = ? AND wx_distribution_flag = 1`,
      user_id,
    )
    // Sellers without a store, or whose store is switched off, drop out here, so fewer than 200
    // can remain.
    if (!store) return []
    // The raw region and opening moment are taken out, because the answer has them in another
    // form: 赣州市 becomes 赣州, and the moment becomes a number of days.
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
          'SELECT count(*) AS count FROM store_visits WHERE user_id = ?',
          user_id,
        )!.count,
      },
    ]
  }),
)

/**
 * The shares are added up and cut to 200 teams before the other tables are joined, which keeps the
 * joins small. Teams whose leader is no member are removed after the cut, so the list can be
 * shorter. The order is stated again outside, since a join doesn't promise to keep that of the
 * inner query.
 */
const teams = kept('10m', () =>
  db
    .all<BossTeam & { name: string; photo: string; earned: number; sold: number }>(
      `SELECT boss_teams.*, staff.name, staff.photo, earned, sold FROM (
         SELECT team_id, sum(cents) AS earned, sum(sold) AS sold FROM ${withOrders} WHERE boss_shares.trade_time >= ?
         GROUP BY +team_id ORDER BY earned DESC LIMIT 200
       ) JOIN boss_teams ON boss_teams.id = team_id JOIN users ON users.id = leader_id JOIN staff ON staff.id = staff_id
       WHERE ${isMember('leader_id')} ORDER BY earned DESC -- reads all: every ten minutes`,
      monthAgo(),
    )
    .map((team): RankedTeam => ({
      name: team.name,
      photo: team.photo,
      team_nickname: `${team.name}的团队`,
      team_introduction: team.team_introduction,
      team_level: leaderLevel(team.leader_id),
      estimated_total_revenue: yuan(team.earned),
      estimated_total_sales_revenue: yuan(team.sold),
      members_num: memberCount(team),
      team_days: daysSince(team.create_time),
    })),
)

endpoint('GET /boss/page/shop/revenue/ranking', { for: 'user' }, (_caller, sent) => pageOf(sent, stores()))
endpoint('GET /boss/page/team/revenue/ranking', { for: 'user' }, (_caller, sent) => pageOf(sent, teams()))

const figures = kept('10m', (): BossFigures => {
  // A sum over no rows is NULL in SQL, so coalesce turns a month without sales into zeros.
  const own = db.one<{ sold: number; earned: number; orders: number }>(
    `SELECT coalesce(sum(receivable_cents), 0) AS sold, coalesce(sum(commissions.cents), 0) AS earned, count(*) AS orders
     FROM ${sales} WHERE commissions.trade_time >= ? AND ${isMember('partner_id')} -- reads all: every ten minutes`,
    monthAgo(),
  )!
  // What leaders get from their teams comes on top of what members earn by their own sales, so it
  // is added up apart.
  const shares = db.one<{ cents: number }>(
    `SELECT coalesce(sum(cents), 0) AS cents FROM ${withOrders} JOIN boss_teams ON boss_teams.id = team_id
     WHERE boss_shares.trade_time >= ? AND ${isMember('leader_id')} -- reads all: every ten minutes`,
    monthAgo(),
  )!.cents
  // The balance joins both kinds: 12000 cents of commissions and 3000 of shares make 150.00. The
  // number of members is the number of teams whose leader is a member, not of the people in them.
  return {
    balance: yuan(own.earned + shares),
    sum_sales_volume: yuan(own.sold),
    sum_estimated_total_revenue: yuan(shares),
    members_num: db.one<{ count: number }>(
      `SELECT count(*) AS count FROM boss_teams WHERE ${isMember('leader_id')} -- reads all: every ten minutes`,
    )!.count,
    sum_store_revenue: yuan(own.earned),
    order_num: own.orders,
  }
})
endpoint('GET /boss/page/dataStatistics', { for: 'user' }, figures)

const earners = kept('10m', () => {
  // Comes before the query, so that incomes is read with whatever this call changes in the ledger.
  letTimePass()
  // No span limits this list, unlike the others: it ranks the whole income so far. Those without
  // any income and those who have left are skipped before the best 50 are taken.
  return db
    .all<{ id: string; photo: string; name: string; cents: number }>(
      `SELECT users.id, staff.photo, staff.name, cents
       FROM incomes JOIN users ON users.id = user_id JOIN staff ON staff.id = staff_id
       WHERE cents > 0 AND ${isStillThere('users.phone')} ORDER BY cents DESC LIMIT 50`,
    )
    .map(({ cents, ...talent }) => ({ ...talent, cumulative_income: yuan(cents) }))
})
endpoint('GET /boss/page/userIncomeRank', { for: 'user' }, earners)
