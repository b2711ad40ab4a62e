/*
 * Answers the desk of a store's owner: totals for a span of days, settlement figures, the list of
 * orders, and rankings of goods and buyers. The queries here read the joined commissions and
 * orders of withOrders, narrowed to the caller as partner. Amounts stay in cents through SQL and
 * turn into yuan only when a row is shaped for the page. The totals and rankings also apply
 * orderCounts, whereas the order list leaves it out and shows a state for each order instead.
 */
import { customerOrderStates as orders } from '../../../contract/customers/orders'
import {
  storeOrderStates as states,
  type ProducingGoods,
  type StoreBuyer,
  type StoreOrderState,
  type WxStoreOrder,
} from '../../../contract/stores/desk'
import { yuan } from '../../core/cents'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { containing, page, text, whole } from '../../core/read'
import { orderCounts } from '../customers/shopOrders'
import { settlementBy } from '../distribution/paydays'
import { payableFor, salesOf, withOrders } from '../partners/commissions'
import type { Span } from '../partners/months'

/** The desk of a store's owner. Its orders are those that bring the partner commissions, so both tell the same. */

interface Question {
  /**
   * All unknown, since they come straight from the request; text, containing and page read them
   * before use.
   */
  pageNo?: unknown
  pageSize?: unknown
  search?: unknown
  startDate?: unknown
  endDate?: unknown
}

/**
 * Both days count in full: the same day as start and end runs from 00:00:00 to 23:59:59. The
 * bounds are compared with trade_time as text.
 */
const spanOf = (sent: Pick<Question, 'startDate' | 'endDate'>) => ({
  from: `${text(sent.startDate)} 00:00:00`,
  to: `${text(sent.endDate)} 23:59:59`,
})

/** How many kinds of goods were ordered. */
export const productsSold = (id: string, { from, to }: Span) =>
  db.one<{ products: number }>(
    `SELECT count(DISTINCT order_goods) AS products FROM ${withOrders}
     WHERE partner_id = ? AND commissions.trade_time BETWEEN ? AND ? AND ${orderCounts}`,
    id,
    from,
    to,
  )!.products

endpoint('GET /wxdistribution/wxAnalysis', { for: 'user' }, ({ id }, sent) => {
  // One span serves both queries, so the kinds of goods and the sales cover the same days.
  const span = spanOf(sent)
  const { cents, customers } = salesOf(id, span)
  return { products: productsSold(id, span), wx_user_count: customers, sum_sales_amount: yuan(cents) }
})

// settlementBy hands over the days to add up; the payday itself isn't needed for the sum.
endpoint('GET /wxdistribution/statistics/wxSettlementData', { for: 'user' }, ({ id }) =>
  settlementBy((_payday, days) => payableFor(id, days)),
)

/**
 * The first match wins, so the order matters: an order that was settled and then refunded shows as
 * refunded, and a received one shows as settled once it has a settled_time. Whatever fits no case
 * counts as paid. Only constants of the contract are pasted into the SQL.
 */
const state = `CASE WHEN order_status_name = '${orders.cancelled}' THEN ${states.cancelled} WHEN order_status_name = '${orders.refunded}' THEN ${states.refunded}
  WHEN settled_time IS NOT NULL THEN ${states.settled} WHEN order_status_name = '${orders.received}' THEN ${states.received} ELSE ${states.paid} END`
/** Whoever asks for what is paid means what has arrived as well. */
const asked = (status: unknown) =>
  whole(status) === states.paid ? [states.paid, states.received] : [whole(status), whole(status)]

interface StoredOrder {
  id: string
  platform_order_sn: string
  state: StoreOrderState
  trade_time: string
  receivable_cents: number
  /**
   * The commission, while receivable_cents is what the buyer pays.
   */
  cents: number
  image: string
  order_goods: string
  rate: number
}

/**
 * An order has one line of goods here, so the list holds a single entry. The rate is stored in
 * hundredths: 1250 is shown as 12.5.
 */
const shownOrder = (order: StoredOrder): WxStoreOrder => ({
  id: order.id,
  order_sn: order.platform_order_sn,
  order_status: order.state,
  trade_time: order.trade_time,
  pay_amount: yuan(order.receivable_cents),
  received_amount: yuan(order.receivable_cents),
  commission: yuan(order.cents),
  order_goods_list: [{ image: order.image, goods_name: order.order_goods, commission_ratio: order.rate / 100 }],
})

endpoint('GET /wxdistribution/getOrderList', { for: 'user' }, ({ id }, sent) => {
  const search = containing(sent.search)
  // The status clause and its values hang on the same condition and have to stay in step. It has
  // two placeholders, which is why asked gives a pair even for a single status, with the value
  // repeated.
  const found = page<StoredOrder>(
    sent,
    `SELECT commissions.id, platform_order_sn, ${state} AS state, commissions.trade_time, receivable_cents, cents, image, order_goods, rate
     FROM ${withOrders} WHERE partner_id = ? AND (platform_order_sn LIKE ? ESCAPE '\\' OR order_goods LIKE ? ESCAPE '\\')
     ${text(sent.order_status) ? `AND ${state} IN (?, ?)` : ''} ORDER BY commissions.trade_time DESC, commissions.id DESC`,
    id,
    search,
    search,
    ...(text(sent.order_status) ? asked(sent.order_status) : []),
  )
  return { ...found, records: found.records.map(shownOrder) }
})

/**
 * One row of a ranking; paid and earned are in cents.
 */
interface Sums {
  name: string
  number: number
  paid: number
  earned: number
}

/** What was sold in a span of time, by goods or by buyers, the largest sum first. */
function sums(id: string, sent: Question, name: string, by: string) {
  const { from, to } = spanOf(sent)
  // name and by are pasted in as SQL, so they must be fixed text from this code and never come
  // from a request. The search is applied before grouping, and by settles ties between equal sums.
  return page<Sums>(
    sent,
    `SELECT ${name} AS name, sum(quantity) AS number, sum(receivable_cents) AS paid, sum(cents) AS earned
     FROM ${withOrders} JOIN customers ON customers.id = commissions.customer_id
     WHERE commissions.partner_id = ? AND commissions.trade_time BETWEEN ? AND ? AND ${orderCounts} AND ${name} LIKE ? ESCAPE '\\'
     GROUP BY ${by} ORDER BY paid DESC, ${by}`,
    id,
    from,
    to,
    containing(sent.search),
  )
}
const money = ({ paid, earned }: Sums) => ({ sum_pay_amount: yuan(paid), sum_estimated_commission: yuan(earned) })

endpoint('GET /wxdistribution/myDistributionGoods', { for: 'user' }, ({ id }, sent) => {
  // Grouped by title, so orders with the same order_goods add up in one row.
  const found = sums(id, sent, 'order_goods', 'order_goods')
  return {
    ...found,
    records: found.records.map((row): ProducingGoods => ({
      goods_name: row.name,
      sum_goods_num: row.number,
      ...money(row),
    })),
  }
})

endpoint('GET /wxdistribution/myDistributionUserRank', { for: 'user' }, ({ id }, sent) => {
  // Grouped by customer id, so two buyers of the same name stay apart. The name stands in where
  // the network name is null or empty.
  const found = sums(id, sent, "coalesce(nullif(customer_network_name, ''), name)", 'commissions.customer_id')
  return { ...found, records: found.records.map((row): StoreBuyer => ({ user_nickname: row.name, ...money(row) })) }
})
