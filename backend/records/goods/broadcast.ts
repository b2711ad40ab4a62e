/*
 * Collects recent good news about other people for a ticker in the app. Each kind of news has its
 * own query, cut to its ten newest rows; these are joined, matched with the names and photos of
 * staff, and cut to ten again. The bare imports run those modules before the schema here, which
 * indexes tables that it doesn't create.
 */
import '../merchants/merchants'
import '../people/users'
import './orders'
import type { BroadcastNotice } from '../../../contract/goods/shop'
import { moneyStates } from '../../../contract/money'
import { entryStates } from '../../../contract/merchants'
import { before } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { letTimePass } from '../../core/ledger'
import { schema } from '../../core/schema'
import { isStillThere } from '../people/users'

// The index on withdrawn bills is partial, and its query insists on it by INDEXED BY. The state
// written here must equal the one in that query, or SQLite refuses to prepare the statement.
schema('broadcast', [
  `CREATE INDEX users_at ON users (create_time);
  CREATE INDEX merchants_at ON merchants (state, create_time);
  CREATE INDEX bills_withdrawn ON bills (end_time) WHERE movement = 'withdraw' AND state = 50`,
  'CREATE INDEX orders_by_payment ON mall_orders (payment_time)',
])

/** Good news by its type, since a time and about others. The newest of each kind are found without reading the rest. */
const news = [
  `SELECT 'register' AS type, id AS user_id, 0 AS cents, create_time AS time FROM users WHERE time >= ? AND user_id <> ?`,
  `SELECT 'addMerchant', id, 0, create_time AS time FROM merchants WHERE state = ${entryStates.approved} AND time >= ? AND id <> ?`,
  `SELECT 'order', user_id, (guide_cents - piece_cents) * product_count, payment_time AS time FROM mall_orders
   WHERE guide_cents > piece_cents AND time >= ? AND user_id <> ?`,
  `SELECT 'task', owner_id, money, create_time AS time FROM bills
   WHERE movement = 'pay' AND account = 'wallet' AND money > 0 AND time >= ? AND owner_id <> ?`,
  `SELECT 'income', owner_id, -money, end_time AS time FROM bills INDEXED BY bills_withdrawn
   WHERE movement = 'withdraw' AND state = ${moneyStates.withdrawn} AND time >= ? AND owner_id <> ?`,
]
/**
 * SQLite takes no ORDER BY or LIMIT inside a bare member of a UNION, hence the wrapping. The
 * column names come from the first query, so one that names `type`, `user_id`, `cents` and `time`
 * must stay in front.
 */
const newest = news
  .map((one) => `SELECT * FROM (${one} ORDER BY time DESC LIMIT 10 /* reads few: ten of each kind */)`)
  .join(' UNION ALL ')

/** Good things that happened to others since yesterday, the newest first: the app says that they have just happened. */
endpoint('POST /order/message', { for: 'user' }, (caller) => {
  letTimePass()
  // Each query has two placeholders, the time and then the caller, so the values are repeated once
  // for each in the same order. An amount of 1250 cents comes out as '12.50'.
  return db.all<BroadcastNotice>(
    `SELECT events.type, staff.name, staff.photo, printf('%.2f', events.cents / 100.0) AS savings FROM (${newest}) events
     JOIN users ON users.id = events.user_id AND ${isStillThere('users.phone')} JOIN staff ON staff.id = users.staff_id ORDER BY events.time DESC LIMIT 10`,
    ...news.flatMap(() => [before('24h'), caller.id]),
  )
})
