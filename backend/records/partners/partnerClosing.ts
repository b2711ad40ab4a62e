import { yuan } from '../../core/cents'
import { db } from '../../core/database'
import { refuse } from '../../core/refuse'
import { orderCounts } from '../customers/shopOrders'
import { whenClosing } from '../people/closing'
import { partnerAccount } from './accounts'
import { withOrders } from './commissions'
import { leaveDivisions } from './divisions'
import { isEntitled } from './enterpriseWeChat'
import { completionOf } from './indicators'
import { monthSpan } from './months'
import { openPart } from './subsidyPay'

/** Nobody is paid after they have left, so what is still to come is waited for. Their account and division end with them. */
whenClosing((caller) => {
  const { cents } = db.one<{ cents: number }>(
    `SELECT coalesce(sum(commissions.cents), 0) AS cents FROM ${withOrders}
     WHERE partner_id = ? AND settled_time IS NULL AND ${orderCounts}`,
    caller.id,
  )!
  if (cents) refuse(`您还有${yuan(cents)}元佣金未结算，请等到账并提现后再注销。`)
  const account = partnerAccount(caller)
  const month = monthSpan()
  if (account && isEntitled(caller, month.to) && completionOf(caller.staffId, openPart(account, month)) === 100)
    refuse('您本月的保底补贴还未发放，请等到账并提现后再注销。')
  leaveDivisions(caller)
  db.run('DELETE FROM partners WHERE id = ?', caller.staffId)
})
