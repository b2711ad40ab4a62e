/*
 * Keeps the people who sell on for a store owner and answers the owner's questions about them: a
 * searchable, paged list and one person's sales in a month. The operator's command adds rows
 * through addDistributor after finding the owner and checking the mobile number. Both endpoints
 * filter by the caller's user id and pass rows through the same masking of the number. Sales
 * aren't kept here but summed from the orders whose distributor column holds the openid.
 */
import { isMobileNumber } from '../../../contract/numbers'
import type { WxDistributionUser } from '../../../contract/stores/desk'
import { yuan } from '../../core/cents'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { operator } from '../../core/operator'
import { containing, needed, page, text, whole } from '../../core/read'
import { schema } from '../../core/schema'
import { orderCounts } from '../customers/shopOrders'
import { whenClosing } from '../people/closing'
import { withOrders } from '../partners/commissions'
import { lastMonth, monthSpan } from '../partners/months'
import { needUser } from '../people/users'

/** Who sells the goods of a store on. */
schema('storeDistributors', [
  `CREATE TABLE store_distributors (
    openid TEXT PRIMARY KEY,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    avatar TEXT NOT NULL DEFAULT '',
    nickname TEXT NOT NULL,
    mobile TEXT NOT NULL,
    associated_date TEXT NOT NULL
  ) STRICT;
  CREATE INDEX store_distributors_of_user ON store_distributors (user_id, associated_date);
  CREATE TABLE distributor_orders (
    id TEXT PRIMARY KEY REFERENCES commissions (id) ON DELETE CASCADE,
    openid TEXT NOT NULL REFERENCES store_distributors (openid) ON DELETE CASCADE,
    distributor_cents INTEGER NOT NULL CHECK (distributor_cents >= 0)
  ) STRICT;
  CREATE INDEX distributor_orders_by_openid ON distributor_orders (openid)`,
  // Each order tells by whom it came.
  `UPDATE customer_orders SET distributor = (SELECT openid FROM distributor_orders WHERE id = customer_orders.id)
     WHERE id IN (SELECT id FROM distributor_orders);
  DROP TABLE distributor_orders;
  CREATE INDEX customer_orders_of_distributor ON customer_orders (distributor, trade_time) WHERE distributor <> ''`,
])

/** Their names and numbers were for the owner alone. */
whenClosing(({ id }) => void db.run('DELETE FROM store_distributors WHERE user_id = ?', id))

/**
 * Keeps the first three and last four digits, so 13912345678 turns into 139****5678. The pattern
 * needs at least eight digits and nothing else; other text comes back unchanged.
 */
const shown = (user: WxDistributionUser): WxDistributionUser => ({
  ...user,
  mobile: user.mobile.replace(/^(\d{3})\d+(\d{4})$/, '$1****$2'),
})
/**
 * Without user_id, which the owner's pages don't need; distributorWith selects it as well.
 */
const fields = 'openid, avatar, nickname, mobile, associated_date'

endpoint('GET /wxdistribution/wxmini/distributionUserList', { for: 'user' }, ({ id }, sent) => {
  // The openid breaks ties between equal times, so rows keep their place from one page to the
  // next.
  const found = page<WxDistributionUser>(
    sent,
    `SELECT ${fields} FROM store_distributors WHERE user_id = ? AND nickname LIKE ? ESCAPE '\\' ORDER BY associated_date DESC, openid`,
    id,
    containing(sent.search),
  )
  return { ...found, records: found.records.map(shown) }
})

endpoint('GET /wxdistribution/distribution/userInfo', { for: 'user' }, ({ id }, sent) => {
  const openid = text(sent.openid)
  // Asking for the caller's id too makes another owner's distributor look the same as an unknown
  // one.
  const user = db.one<WxDistributionUser>(
    `SELECT ${fields} FROM store_distributors WHERE openid = ? AND user_id = ?`,
    openid,
    id,
  )
  if (!user) return refuse('没有找到该分销用户。')
  const { from, to } = whole(sent.month_tab) === 1 ? lastMonth() : monthSpan()
  // Who has brought an order gets a third of the commission from the owner.
  const { sold, theirs, mine, count } = db.one<{ sold: number; theirs: number; mine: number; count: number }>(
    `SELECT coalesce(sum(receivable_cents), 0) AS sold, coalesce(sum(commissions.cents / 3), 0) AS theirs,
       coalesce(sum(commissions.cents), 0) AS mine, count(*) AS count
     FROM ${withOrders} WHERE distributor = ? AND distributor <> '' AND commissions.trade_time BETWEEN ? AND ? AND ${orderCounts}`,
    openid,
    from,
    to,
  )!
  return {
    ...shown(user),
    sum_pay_amount: yuan(sold),
    sum_secondary_distribution: yuan(theirs),
    sum_estimated_commission: yuan(mine),
    count,
  }
})

/** Somebody has accepted the invitation to sell for a store. */
export function addDistributor(
  user_id: string,
  { nickname, mobile, avatar = '' }: Pick<WxDistributionUser, 'nickname' | 'mobile'> & { avatar?: string },
) {
  const openid = `o${newId()}`
  db.insert('store_distributors', { openid, user_id, avatar, nickname, mobile, associated_date: now() })
  return openid
}

operator(
  'POST stores/PHONE/distributors',
  'Somebody accepts the invitation to sell for the store: {"name": "小满", "phone": "13912345678"}.',
  (sent) => {
    // Two numbers arrive here: "phone" is the seller's own, while PHONE from the path finds the
    // store's owner.
    const [nickname, mobile] = [needed(sent.name, 'Give a "name".'), text(sent.phone)]
    if (!isMobileNumber(mobile)) refuse('Give the "phone" number.')
    return { openid: addDistributor(needUser(sent.PHONE).id, { nickname, mobile }) }
  },
)

/**
 * Looks in all stores, so callers compare user_id themselves where the owner matters. The mobile
 * number comes unmasked.
 */
export const distributorWith = (openid: string) =>
  db.one<WxDistributionUser & { user_id: string }>('SELECT * FROM store_distributors WHERE openid = ?', openid) ??
  refuse('没有这位分销用户。', 400)
