import { boughtStates } from '../../../contract/goods/orders'
import { db } from '../../core/database'
import { orderCounts } from '../customers/shopOrders'

interface Shopping {
  orders: number
  /** In cents. */
  saved: number
}

/** What somebody has bought in the app's own shop and in that of the mini program, and below the usual price. */
export function shoppingOf(userId: string): Shopping {
  const own = db.one<Shopping>(
    `SELECT count(*) AS orders, coalesce(sum(max(guide_cents - piece_cents, 0) * product_count + rebate_cents), 0) AS saved
     FROM mall_orders WHERE user_id = ? AND order_status IN (${boughtStates.join()})`,
    userId,
  )!
  const outside = db.one<Shopping>(
    `SELECT count(*) AS orders, coalesce(sum(max(price_cents * quantity - receivable_cents, 0)), 0) AS saved
     FROM customer_orders JOIN customers ON customers.id = customer_id WHERE platform_customer_id = ? AND ${orderCounts}`,
    userId,
  )!
  return { orders: own.orders + outside.orders, saved: own.saved + outside.saved }
}
