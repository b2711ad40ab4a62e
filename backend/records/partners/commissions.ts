import { commissionStates, customerOrderStates, type CustomerOrderState } from '../../../contract/customers/orders'
import type { SettlementRemark } from '../../../contract/distribution/figures'
import { tenfold } from '../../../contract/goods/library'
import { orderFlags, type CommissionSummary, type PartnerOrder } from '../../../contract/partners/earnings'
import type { Caller } from '../../core/caller'
import { partOf, yuan } from '../../core/cents'
import { after, before, now, today } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { containing, page, text, whole } from '../../core/read'
import { refuse } from '../../core/refuse'
import { schema } from '../../core/schema'
import { isSelf, selfOf } from '../customers/customers'
import { whenCustomerDid } from '../customers/doings'
import {
  cameToNothing,
  hasLeftShop,
  isDeal,
  orderCounts,
  whenGivenBack,
  whenOrder,
  type ShopOrder,
} from '../customers/shopOrders'
import { halfMonthPaidOn, leavesLate, nextPayday, paidLast, paydayOf, payEarnings } from '../distribution/paydays'
import { hasLeft } from '../people/users'
import { halfMonthOf, type Span } from './months'

/**
 * What partners earn by the orders of their customers. A customer who is their contact in enterprise WeChat brings them
 * ten times as much; they can still become one in the half-month of `trade_time`. The commission is paid on the payday of
 * the half-month that ends on `calculated_date`.
 */
schema('commissions', [
  `CREATE TABLE commissions (
    id TEXT PRIMARY KEY REFERENCES customer_orders (id) ON DELETE CASCADE,
    partner_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    customer_id TEXT NOT NULL,
    trade_time TEXT NOT NULL,
    image TEXT NOT NULL DEFAULT '',
    -- In hundredths of a percent.
    rate INTEGER NOT NULL,
    cents INTEGER NOT NULL,
    is_tenfold INTEGER NOT NULL,
    calculated_date TEXT NOT NULL,
    settled_time TEXT
  ) STRICT;
  CREATE INDEX commissions_of_partner ON commissions (partner_id, trade_time);
  CREATE INDEX commissions_of_customer ON commissions (customer_id, calculated_date);
  CREATE INDEX commissions_due ON commissions (calculated_date) WHERE settled_time IS NULL`,
  `DROP INDEX commissions_due;
  CREATE INDEX commissions_due ON commissions (calculated_date, partner_id) WHERE settled_time IS NULL;
  CREATE INDEX commissions_open ON commissions (partner_id, calculated_date) WHERE settled_time IS NULL`,
])

// What had grown tenfold was up to nine cents short of its rate.
schema('2026-12-24 17:22 tenfoldCommissions', [
  `UPDATE commissions SET cents = (SELECT receivable_cents FROM customer_orders WHERE id = commissions.id) * rate / 10000
   WHERE is_tenfold AND settled_time IS NULL`,
])

// The payday comes later than the last day on which it can still be done.
schema('2026-12-24 22:21 tenfoldLesson', [
  `UPDATE courses SET article_content = replace(article_content, '在当前周期结算之前完成，结算后不能再翻倍',
     '1日至15日付款的订单，最晚15日成为好友；16日起付款的，最晚当月最后一天，过后不能再翻倍')
   WHERE id = '1987076502525411332'`,
])

type Sale = ShopOrder & { partner_id: string }
const onSales: ((sale: Sale) => void)[] = []
/** For others who earn by what a partner sells. */
export const whenSold = (happens: (sale: Sale) => void) => void onSales.push(happens)

/** In hundredths of a percent, what goods bring that the library doesn't know. */
const usual = 1500

/** What the library promises for goods. */
export const promisedRate = (goodsId: string) =>
  db.one<{ rate: number }>(
    'SELECT commission_percent * 100 AS rate FROM goods_suites WHERE goods_id = ? ORDER BY id LIMIT 1',
    goodsId,
  )?.rate ?? usual

/** The promise is for customers who are contacts. */
const rateOf = ({ goods_id }: ShopOrder) => promisedRate(goods_id) / tenfold

/** Books what an order brings whoever has sold it. */
whenOrder('paid', (order) => {
  const { id, customer_id, trade_time, receivable_cents, seller_id: partner_id } = order
  // Somebody can leave before the order is paid.
  if (!partner_id || hasLeft(partner_id)) return
  // Whose right to sell has ended earns by their own customers only.
  const mayEarn = db.one(
    `SELECT 1 FROM users WHERE id = ? AND (coalesce(sale_ended_time, ?) >= ? OR EXISTS (
       SELECT 1 FROM customers WHERE customers.id = ? AND partner_id = users.id AND standing = 'kept'))`,
    partner_id,
    trade_time,
    trade_time,
    customer_id,
  )
  if (!mayEarn) return
  const isContact = !!db.one(
    "SELECT 1 FROM customers WHERE id = ? AND partner_id = ? AND wechat_pass_time <> ''",
    customer_id,
    partner_id,
  )
  const rate = isContact ? rateOf(order) * tenfold : rateOf(order)
  db.insert('commissions', {
    id,
    customer_id,
    trade_time,
    partner_id,
    rate,
    image: order.goods_image,
    cents: partOf(receivable_cents, rate),
    is_tenfold: isContact ? 1 : 0,
    calculated_date: halfMonthOf(trade_time).to,
  })
  const sale = { ...order, partner_id }
  onSales.forEach((happens) => happens(sale))
})

/** Who has sold an order, with their staff id, and in which month. */
export const saleOf = ({ id }: ShopOrder) =>
  db.one<{ partner: string; member: string; month: string }>(
    `SELECT partner_id AS partner, staff_id AS member, substr(trade_time, 1, 7) AS month
     FROM commissions JOIN users ON users.id = partner_id WHERE commissions.id = ?`,
    id,
  )

function correct({ id, receivable_cents, sent_time }: ShopOrder) {
  const commission = db.one<{ rate: number; calculated_date: string; settled_time: string | null }>(
    'SELECT rate, calculated_date, settled_time FROM commissions WHERE id = ?',
    id,
  )
  if (!commission) return
  const { rate, calculated_date, settled_time } = commission
  // On a payday thousands are paid one after the other, and nothing can be sent back from its first second on.
  const isDue = !!sent_time && calculated_date <= lastDue()
  if (settled_time || isDue) refuse('这笔订单的佣金已经结算，不能再退款。', 400)
  db.update('commissions', id, { cents: partOf(receivable_cents, rate) })
}
whenGivenBack(correct)

whenOrder('sent', leavesLate('commissions'))

/** What isn't settled yet grows tenfold, to the very sum that the partner was promised. It does so once. */
export const growTenfold = (customerId: string, partnerId: string | null) =>
  void db.run(
    `UPDATE commissions SET rate = rate * ${tenfold}, is_tenfold = 1,
       cents = (SELECT receivable_cents FROM customer_orders WHERE id = commissions.id) * rate * ${tenfold} / 10000
     WHERE customer_id = ? AND partner_id = ? AND trade_time >= ? AND is_tenfold = 0 AND settled_time IS NULL`,
    customerId,
    partnerId,
    halfMonthOf(now()).from,
  )
whenCustomerDid(({ id, partner_id }, did) => {
  if (did === 'contact') growTenfold(id, partner_id)
})

export const withOrders = 'commissions JOIN customer_orders ON customer_orders.id = commissions.id'

const lastDue = () => `${paidLast().last} 23:59:59`

/** Pays the half-months whose payday has come. */
export const settleCommissions = payEarnings(
  {
    table: 'commissions',
    owner: 'partner_id',
    day: 'calculated_date',
    lastDue,
    ready: hasLeftShop('commissions'),
    name: '订单收益',
  },
  ({ owner: user, day: until }, unpaid) => {
    const counted = (column: string) => `coalesce(sum(CASE WHEN ${orderCounts} THEN ${column} END), 0)`
    const { first, cents, sold } = db.one<{ first: string | null; cents: number; sold: number }>(
      `SELECT min(commissions.id) AS first, ${counted('commissions.cents')} AS cents, ${counted('receivable_cents')} AS sold
       FROM ${withOrders} WHERE ${unpaid}`,
      until,
      user,
    )!
    const remark: SettlementRemark = {
      settlementStartTime: halfMonthOf(until).from.slice(0, 10),
      settlementEndTime: until.slice(0, 10),
      actual_amount: yuan(sold),
    }
    // An order that is told of late is paid by itself, after its half-month.
    return { key: `commissions from ${first}`, cents, user, by: 'orders', remark: JSON.stringify(remark) }
  },
)

/** What somebody's customers have spent in a span of time, and what the partner earns by it. */
export const salesOf = (partnerId: string, { from, to }: Span) =>
  db.one<{ cents: number; commission: number; orders: number; customers: number }>(
    `SELECT coalesce(sum(receivable_cents), 0) AS cents, coalesce(sum(commissions.cents), 0) AS commission,
       count(*) AS orders, count(DISTINCT commissions.customer_id) AS customers
     FROM ${withOrders} WHERE partner_id = ? AND commissions.trade_time BETWEEN ? AND ? AND ${orderCounts}`,
    partnerId,
    from,
    to,
  )!

/** How many customers have bought enough through somebody in a span of time to count for them. */
export const buyersOf = (partnerId: string, { from, to }: Span) =>
  db.one<{ count: number }>(
    `SELECT count(DISTINCT commissions.customer_id) AS count FROM ${withOrders}
     WHERE partner_id = ? AND commissions.trade_time BETWEEN ? AND ? AND ${isDeal}`,
    partnerId,
    from,
    to,
  )!.count

/** Whether the goods of an order can't be sent back any more, since its commission's payday has come; wants `lastDue`. */
const isCertain = `calculated_date <= ? AND ${hasLeftShop('commissions')}`

/** How many orders of others somebody has sold in a span of time, and how many of them are certain. */
export const ordersOfOthers = (sellerId: string, { from, to }: Span) =>
  db.one<{ orders: number; certain: number }>(
    `SELECT count(*) AS orders, count(*) FILTER (WHERE ${isCertain}) AS certain
     FROM ${withOrders} JOIN customers ON customers.id = commissions.customer_id
     WHERE commissions.partner_id = ? AND commissions.trade_time BETWEEN ? AND ? AND ${orderCounts} AND NOT ${isSelf}`,
    lastDue(),
    sellerId,
    from,
    to,
    JSON.stringify(selfOf(sellerId)),
  )!

/** Whether all that a customer has bought can still come to nothing. */
export const isUnsureCustomer = (customerId: string) =>
  db.one<{ certain: number | null }>(
    `SELECT max(coalesce(${isCertain}, 0)) AS certain
     FROM customer_orders LEFT JOIN commissions USING (id) WHERE customer_orders.customer_id = ? AND ${isDeal}`,
    lastDue(),
    customerId,
  )!.certain === 0

/** What a half-month brings on its payday, in cents. Until then parcels can leave; one that leaves later counts for another. */
export function payableFor(partnerId: string, { first, last }: ReturnType<typeof paidLast>) {
  const canCome = paydayOf(last) > today() ? 'true' : hasLeftShop('commissions')
  return db.one<{ cents: number }>(
    `SELECT coalesce(sum(commissions.cents), 0) AS cents FROM ${withOrders}
     WHERE partner_id = ? AND calculated_date BETWEEN ? AND ? AND ${orderCounts} AND ${canCome}`,
    partnerId,
    `${first} 00:00:00`,
    `${last} 23:59:59`,
  )!.cents
}

endpoint('GET /tarvoPartner/public/getCommissionAmount', { for: 'user' }, ({ id }): CommissionSummary => {
  const { first, last } = paidLast()
  const unpaid = after('1s', `${last} 23:59:59`)
  const payday = nextPayday(today())
  const { cents } = db.one<{ cents: number }>(
    `SELECT coalesce(sum(commissions.cents), 0) AS cents FROM ${withOrders}
     WHERE partner_id = ? AND settled_time IS NULL AND ${orderCounts}`,
    id,
  )!
  return {
    credited_time: payday,
    coming_commission: yuan(payableFor(id, halfMonthPaidOn(payday))),
    estimate_commission: yuan(cents),
    beginDate: unpaid.slice(0, 10),
    today: today(),
    settled_commission: yuan(payableFor(id, { first, last })),
    startDate: first,
    endDate: last,
  }
})

interface StoredOrder {
  id: string
  platform_order_sn: string
  order_status_name: CustomerOrderState
  order_goods: string
  receivable_cents: number
  trade_time: string
  customer_id: string
  customer_network_name: string
  wechat_pass_time: string
  /** Others' customers buy here too. They can't be added, nor looked at. */
  is_own: number
  /** Also the partner's purchases. Whom nobody looks after yet would have been their own. */
  is_anothers: number | null
  image: string
  rate: number
  cents: number
  is_tenfold: number
  calculated_date: string
  settled_time: string | null
}

function shownState({ order_status_name: state, settled_time }: StoredOrder) {
  if (cameToNothing.includes(state)) return state
  if (settled_time) return commissionStates.settled
  return state === customerOrderStates.received ? commissionStates.settling : state
}

function flagOf({ wechat_pass_time, is_own, is_tenfold, trade_time, order_status_name }: StoredOrder) {
  if (is_tenfold || (is_own && wechat_pass_time)) return orderFlags.contact
  const isCertain = !is_own || trade_time < halfMonthOf(now()).from || cameToNothing.includes(order_status_name)
  return isCertain ? orderFlags.none : orderFlags.multipliable
}

function highestOf({ order_status_name, receivable_cents, rate, cents, is_anothers, is_tenfold }: StoredOrder) {
  if (cameToNothing.includes(order_status_name)) return 0
  return is_tenfold || is_anothers ? cents : partOf(receivable_cents, rate * tenfold)
}

const shownOrder = (order: StoredOrder): PartnerOrder => ({
  id: order.id,
  platform_order_sn: order.platform_order_sn,
  order_status_name: shownState(order),
  trade_time: order.trade_time,
  customer_network_name: order.customer_network_name,
  customer_id: order.is_own ? order.customer_id : '',
  flag: flagOf(order),
  calculated_date: order.calculated_date,
  goodsList: [
    {
      image: order.image,
      goods_name: order.order_goods,
      commission_rate: order.rate / 100,
      single_amount: yuan(order.receivable_cents),
      commission: yuan(cameToNothing.includes(order.order_status_name) ? 0 : order.cents),
      highest_commission: yuan(highestOf(order)),
    },
  ],
})

const kinds: Record<number, string> = { 2: "AND distributor = ''", 3: "AND distributor <> ''" }

endpoint('GET /tarvoPartner/public/getOrderList', { for: 'user' }, ({ id }, sent) => {
  const found = page<StoredOrder>(
    sent,
    `SELECT customer_orders.*, commissions.*, coalesce(nullif(customer_network_name, ''), name) AS customer_network_name, wechat_pass_time,
       customers.partner_id IS commissions.partner_id AS is_own,
       customers.partner_id <> commissions.partner_id OR ${isSelf} AS is_anothers
     FROM ${withOrders} JOIN customers ON customers.id = commissions.customer_id
     WHERE commissions.partner_id = ? AND commissions.trade_time BETWEEN ? AND ?
       AND platform_order_sn LIKE ? ESCAPE '\\' AND order_goods LIKE ? ESCAPE '\\'
       AND coalesce(nullif(customer_network_name, ''), name) LIKE ? ESCAPE '\\'
       ${whole(sent.flag) === orderFlags.contact ? "AND (is_tenfold OR is_own AND wechat_pass_time <> '')" : ''} ${kinds[whole(sent.type)] ?? ''}
     ORDER BY commissions.trade_time DESC, commissions.id DESC`,
    JSON.stringify(selfOf(id)),
    id,
    text(sent.startDate),
    text(sent.endDate) || now(),
    containing(sent.platform_order_sn),
    containing(sent.order_goods),
    containing(sent.customer_network_name),
  )
  return { ...found, records: found.records.map(shownOrder) }
})

/** From the first day of the week, the month or the year on. */
function since(tab: number) {
  const weekday = (new Date(`${today()}T00:00:00Z`).getUTCDay() + 6) % 7
  if (tab === 0) return before(`${weekday}d`).slice(0, 10)
  return tab === 2 ? `${today().slice(0, 4)}-01-01` : `${today().slice(0, 7)}-01`
}

/** What somebody's store has sold, the best-selling first. */
export function soldGoods({ id }: Pick<Caller, 'id'>, sent: Record<string, unknown>) {
  const found = page<{ id: string; name: string; image: string; price: number; earned: number; sold: number }>(
    sent,
    `SELECT goods_id AS id, order_goods AS name, max(image) AS image, max(price_cents) AS price, sum(commissions.cents) AS earned, sum(quantity) AS sold
     FROM ${withOrders} WHERE partner_id = ? AND commissions.trade_time BETWEEN ? AND ? AND ${orderCounts}
     GROUP BY goods_id, order_goods ORDER BY sold DESC, earned DESC, name`,
    id,
    text(sent.startDate) || since(whole(sent.date_tab, 1)),
    text(sent.endDate) || now(),
  )
  const shown = ({ id: goodsId, name, image, price, earned, sold }: (typeof found.records)[number]) => ({
    id: goodsId,
    image,
    goods_name: name,
    sales_svolume: sold,
    received_price: yuan(price),
    sum_share_commission_price: yuan(earned),
  })
  return { ...found, records: found.records.map(shown) }
}
