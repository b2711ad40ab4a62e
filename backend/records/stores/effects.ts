import { yuan } from '../../core/cents'
import { monday, now, today } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { operator } from '../../core/operator'
import { text, whole } from '../../core/read'
import { schema } from '../../core/schema'
import { whenOrder } from '../customers/shopOrders'
import { salesOf } from '../partners/commissions'
import { monthSpan, type Span } from '../partners/months'
import { needUser } from '../people/users'
import { productsSold } from './figures'

/** Who has opened the goods that an owner of a store has passed on. The mini program tells of it. */
schema('storeVisits', [
  `CREATE TABLE store_visits (
    id TEXT PRIMARY KEY,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    visitor TEXT NOT NULL,
    create_time TEXT NOT NULL
  ) STRICT;
  CREATE INDEX store_visits_of_user ON store_visits (user_id, create_time, visitor)`,
])

schema('2026-12-24 17:21 buyersVisits', [
  `INSERT INTO store_visits (id, user_id, visitor, create_time)
   SELECT 'order ' || customer_orders.id, seller_id, customer_id, trade_time
   FROM customer_orders JOIN users ON users.id = seller_id`,
])

export const visit = (user_id: string, visitor: string, create_time = now()) =>
  void db.insert('store_visits', { id: newId(), user_id, visitor, create_time })

/** Whoever buys from somebody has seen their goods, told of or not. */
whenOrder('ordered', ({ seller_id, customer_id, trade_time }) => {
  if (seller_id) visit(seller_id, customer_id, trade_time)
})

function spanOf(sent: { month_tab?: unknown; startDate?: unknown; endDate?: unknown }) {
  const first = { 0: today(), 1: monday(), 2: monthSpan().from.slice(0, 10) }[whole(sent.month_tab, -1)]
  return { from: `${first ?? text(sent.startDate)} 00:00:00`, to: `${first ? today() : text(sent.endDate)} 23:59:59` }
}

/** How often the goods that somebody has passed on were opened, and by how many. */
const clicksIn = (userId: string, { from, to }: Span) =>
  db.one<{ clicks: number; visitors: number }>(
    'SELECT count(*) AS clicks, count(DISTINCT visitor) AS visitors FROM store_visits WHERE user_id = ? AND create_time BETWEEN ? AND ?',
    userId,
    from,
    to,
  )!

/** The same where a few people could click for a thousand: each counts up to so many times a day. */
export const clicksOfMany = (userId: string, { from, to }: Span, mostADay: number) =>
  db.one<{ clicks: number }>(
    `SELECT coalesce(sum(min(clicks, ?)), 0) AS clicks FROM (SELECT count(*) AS clicks FROM store_visits
       WHERE user_id = ? AND create_time BETWEEN ? AND ? GROUP BY visitor, substr(create_time, 1, 10))`,
    mostADay,
    userId,
    from,
    to,
  )!.clicks

endpoint('GET /wxStore/statistics/effectData', { for: 'user' }, ({ id }, sent) => {
  const span = spanOf(sent)
  const sales = salesOf(id, span)
  const visits = clicksIn(id, span)
  return {
    click_count: visits.clicks,
    uv: visits.visitors,
    inure_order_count: sales.orders,
    inure_order_total: yuan(sales.cents),
    estimated_income: yuan(sales.commission),
  }
})

endpoint('GET /wxStore/statistics/myStoreAnalysis', { for: 'user' }, ({ id }, sent) => ({
  products: productsSold(id, spanOf(sent)),
}))

operator(
  'POST stores/PHONE/visit',
  'Somebody opens goods that the owner of the store has passed on: {"visitor": "a name", "times": 1}.',
  ({ PHONE, visitor, times }) => {
    const { id } = needUser(PHONE)
    for (let left = Math.min(Math.max(1, whole(times, 1)), 1000); left; left--) visit(id, text(visitor, 'somebody'))
  },
)
