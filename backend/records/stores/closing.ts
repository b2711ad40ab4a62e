import { db } from '../../core/database'
import { refuse } from '../../core/refuse'
import { orderCounts, withOrders } from '../partners/commissions'
import { whenClosing } from '../people/closing'

/** Commissions wait for their payday, and nobody could be paid after leaving. */
whenClosing(({ id }) => {
  const open = `SELECT 1 FROM ${withOrders} WHERE partner_id = ? AND settled_time IS NULL AND commissions.cents > 0 AND ${orderCounts} LIMIT 1`
  if (db.one(open, id)) refuse('您还有未结算的店铺佣金，请等结算到账后再注销。')
})
