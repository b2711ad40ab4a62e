import { now } from '../../core/clock'
import { db, type Value } from '../../core/database'
import { booked } from '../../core/ledger'
import { earn } from '../../core/movements'
import { settleInParts } from '../../core/passing'
import { never, type Partner } from './accounts'
import { userOf } from './figures'
import { progressOf, scoreOf } from './indicators'
import { monthAfter, monthSpan, thisMonth, type Span } from './months'
import { subsidyKey, subsidyOf } from './subsidy'

/** After the first subsidy, paid in the month after, the account lasts until the 10th of the next, unless it lasts longer already. */
function afterFirst({ end_time, open_month }: Partner) {
  const until = `${monthAfter(monthAfter(open_month))}-10 23:59:59`
  return { paid_time: now(), ...(until > end_time && { end_time: until }) }
}

/** What was met while the account was open has been earned, also in the month in which it ends. */
export const openPart = ({ end_time }: Partner, { from, to }: Span): Span => ({
  from,
  to: end_time < to ? end_time : to,
})

function settle(account: Partner) {
  const { id, open_month: month, end_time, paid_time, level } = account
  const span = openPart(account, monthSpan(month))
  let changes: Record<string, Value> = { open_month: monthAfter(month) }
  const who = { staffId: id, id: userOf(id) }
  if (end_time <= span.from) changes = { open_month: never }
  else if (scoreOf(progressOf(who.id, span)) === 100) {
    const key = subsidyKey(who, span)
    // A clock that was moved back brings the same month again.
    if (!booked('earn by subsidy', key).length) {
      earn({
        key,
        cents: subsidyOf(who, span, level).total,
        user: who.id,
        by: 'subsidy',
        title: '保底补贴',
        remark: month,
      })
    }
    if (!paid_time) changes = { ...changes, ...afterFirst(account) }
  }
  db.update('partners', id, changes)
}

const due = 'SELECT * FROM partners WHERE open_month < ?'

/** A month in which all indicators were met is paid as soon as it is over. */
settleInParts(
  (caller) =>
    caller
      ? db.all<Partner>(`${due} AND id = ?`, thisMonth(), caller.staffId)
      : db.all<Partner>(`${due} ORDER BY open_month LIMIT 100`, thisMonth()),
  ({ id }) => db.all<Partner>(`${due} AND id = ?`, thisMonth(), id).forEach(settle),
)
