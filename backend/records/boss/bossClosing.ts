import type { Caller } from '../../core/caller'
import { yuan } from '../../core/cents'
import { db } from '../../core/database'
import { refuse } from '../../core/refuse'
import { mayGiveUp, whenClosing } from '../people/closing'
import { withOrders } from './shares'
import { leaveTeams, teamOf } from './teams'

const unsettled = ({ id }: Pick<Caller, 'id'>) =>
  db.one<{ cents: number }>(
    `SELECT coalesce(sum(cents), 0) AS cents FROM ${withOrders} WHERE team_id = ? AND settled_time IS NULL`,
    teamOf(id)?.id ?? '',
  )!.cents

mayGiveUp({
  name: '未结算的团队提成',
  cents: (caller) => unsettled(caller) || undefined,
  giveUp: ({ id }) =>
    void db.run(
      'UPDATE boss_shares SET cents = 0, rate = 0 WHERE team_id = ? AND settled_time IS NULL',
      teamOf(id)?.id ?? '',
    ),
})

/** Leaders wait for their part of what was sold. Their team ends with them, and its members can join another one. */
whenClosing(({ id }) => {
  const cents = unsettled({ id })
  if (cents) refuse(`您还有${yuan(cents)}元团队提成未结算，请等到账并提现后再注销。`)
  leaveTeams(id)
  db.run('DELETE FROM friend_reviews WHERE user_id = ?', id)
})
