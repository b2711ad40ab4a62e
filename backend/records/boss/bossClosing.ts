import { yuan } from '../../core/cents'
import { db } from '../../core/database'
import { refuse } from '../../core/refuse'
import { whenClosing } from '../people/closing'
import { withOrders } from './shares'
import { leaveTeams, teamOf } from './teams'

/** Leaders wait for their part of what was sold. Their team ends with them, and its members can join another one. */
whenClosing(({ id }) => {
  const { cents } = db.one<{ cents: number }>(
    `SELECT coalesce(sum(cents), 0) AS cents FROM ${withOrders} WHERE team_id = ? AND settled_time IS NULL`,
    teamOf(id)?.id ?? '',
  )!
  if (cents) refuse(`您还有${yuan(cents)}元团队提成未结算，请等到账并提现后再注销。`)
  leaveTeams(id)
  db.run('DELETE FROM friend_reviews WHERE user_id = ?', id)
})
