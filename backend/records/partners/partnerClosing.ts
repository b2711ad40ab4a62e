import type { Caller } from '../../core/caller'
import { yuan } from '../../core/cents'
import { db } from '../../core/database'
import { refuse } from '../../core/refuse'
import { orderCounts } from '../customers/shopOrders'
import { mayGiveUp, whenClosing } from '../people/closing'
import { partnerAccount } from './accounts'
import { withOrders } from './commissions'
import { leaveDivisions } from './divisions'
import { isEntitled } from './enterpriseWeChat'
import { completionOf } from './indicators'
import { monthSpan } from './months'
import { openPart } from './subsidyPay'

const unsettled = ({ id }: Caller) =>
  db.one<{ cents: number }>(
    `SELECT coalesce(sum(commissions.cents), 0) AS cents FROM ${withOrders}
     WHERE partner_id = ? AND settled_time IS NULL AND ${orderCounts}`,
    id,
  )!.cents

/** Their customers may go on buying for ever. The rows stay: buyers can still send goods back, and others earn by them. */
mayGiveUp({
  name: '未结算的佣金',
  cents: (caller) => unsettled(caller) || undefined,
  giveUp: ({ id }) =>
    void db.run('UPDATE commissions SET cents = 0, rate = 0 WHERE partner_id = ? AND settled_time IS NULL', id),
})

/** Nobody is paid after they have left, so what is still to come is waited for. Their account and division end with them. */
whenClosing((caller) => {
  const cents = unsettled(caller)
  if (cents) refuse(`您还有${yuan(cents)}元佣金未结算，请等到账并提现后再注销。`)
  const account = partnerAccount(caller)
  const month = monthSpan()
  if (account && isEntitled(caller, month.to) && completionOf(caller.staffId, openPart(account, month)) === 100)
    refuse('您本月的保底补贴还未发放，请等到账并提现后再注销。')
  leaveDivisions(caller)
  db.run('DELETE FROM partners WHERE id = ?', caller.staffId)
})
