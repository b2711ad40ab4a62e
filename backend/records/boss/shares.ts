import { firstLevel } from '../../../contract/boss/membership'
import { talentStates } from '../../../contract/boss/teams'
import { partOf } from '../../core/cents'
import { db } from '../../core/database'
import { schema } from '../../core/schema'
import { hasLeftShop, orderCounts, whenOrder } from '../customers/shopOrders'
import { leavesLate, paidLast, payEarnings } from '../distribution/paydays'
import { whenSold } from '../partners/commissions'
import { halfMonthOf, type Span } from '../partners/months'
import { isSamePerson } from '../people/samePerson'
import { isBoss, teamJoinedBy, teamOf, type BossTeam } from './teams'

/**
 * The leader's part of what the members of a team sell. It is noted with the sale, so that nobody who joins, leaves
 * or rises later changes it.
 */
schema('bossShares', [
  `CREATE TABLE boss_shares (
    id TEXT PRIMARY KEY REFERENCES commissions (id) ON DELETE CASCADE,
    team_id TEXT NOT NULL REFERENCES boss_teams (id) ON DELETE CASCADE,
    member_id TEXT NOT NULL,
    trade_time TEXT NOT NULL,
    sold INTEGER NOT NULL,
    cents INTEGER NOT NULL,
    calculated_date TEXT NOT NULL,
    settled_time TEXT
  ) STRICT;
  CREATE INDEX boss_shares_of_team ON boss_shares (team_id, trade_time);
  CREATE INDEX boss_shares_at ON boss_shares (trade_time);
  CREATE INDEX boss_shares_due ON boss_shares (calculated_date) WHERE settled_time IS NULL`,
  `DROP INDEX boss_shares_due;
  CREATE INDEX boss_shares_due ON boss_shares (calculated_date, team_id) WHERE settled_time IS NULL;
  CREATE INDEX boss_shares_open ON boss_shares (team_id, calculated_date) WHERE settled_time IS NULL`,
  // In hundredths of a percent: after a refund in part, the share of the rest is exact.
  `ALTER TABLE boss_shares ADD COLUMN rate INTEGER NOT NULL DEFAULT 0;
  UPDATE boss_shares SET rate = CASE cents WHEN sold * 50 / 10000 THEN 50 WHEN sold * 80 / 10000 THEN 80 ELSE 100 END`,
])

/** Those of orders that came to nothing don't count. */
export const withOrders = `boss_shares JOIN customer_orders ON customer_orders.id = boss_shares.id AND ${orderCounts}`

/** All that a team has ever sold, in cents. */
const teamSales = (teamId: string) =>
  db.one<{ sold: number }>(`SELECT coalesce(sum(sold), 0) AS sold FROM ${withOrders} WHERE team_id = ?`, teamId)!.sold

/** What the whole team has to have sold, in cents; how many members it may have; the leader's part of each sale. */
export const levels = [
  { from: 0, ...firstLevel },
  { from: 100_000_00, members: 10, hundredthsOfPercent: 80 },
  { from: 500_000_00, members: 20, hundredthsOfPercent: 100 },
]

/** From 1 to 3. */
export const levelOf = (team: BossTeam) => levels.findLastIndex(({ from }) => teamSales(team.id) >= from) + 1
export const rightsOf = (team: BossTeam) => levels[levelOf(team) - 1]!

/** 0 for whoever leads no team. */
export function leaderLevel(userId: string) {
  const team = teamOf(userId)
  return team ? levelOf(team) : 0
}

whenSold(({ id, partner_id: member_id, trade_time, receivable_cents: sold }) => {
  const team = teamJoinedBy(member_id, trade_time)
  if (!team || isSamePerson(team.leader_id, member_id)) return
  // The team's level still counts what brings a former member nothing.
  const rate = isBoss(team.leader_id, trade_time) ? rightsOf(team).hundredthsOfPercent : 0
  db.insert('boss_shares', {
    id,
    team_id: team.id,
    member_id,
    trade_time,
    sold,
    rate,
    cents: partOf(sold, rate),
    calculated_date: halfMonthOf(trade_time).to,
  })
})

/** The part of what was given back isn't sold. */
whenOrder(
  'refunded',
  ({ id, receivable_cents: sold }) =>
    void db.run('UPDATE boss_shares SET cents = ? * rate / 10000, sold = ? WHERE id = ?', sold, sold, id),
)

whenOrder('sent', leavesLate('boss_shares'))

/**
 * What each member has sold in a span of time, the largest first. Those who have left are among them with what they
 * sold before.
 */
export const sharesByMember = (team: BossTeam, { from, to }: Span) =>
  db.all<{ id: string; name: string; sold: number; cents: number; unpaid: number }>(
    `SELECT users.id, staff.name, coalesce(sum(shares.sold), 0) AS sold, coalesce(sum(shares.cents), 0) AS cents,
       coalesce(sum(shares.cents) FILTER (WHERE settled_time IS NULL), 0) AS unpaid
     FROM boss_talents JOIN users ON users.id = talent_id JOIN staff ON staff.id = staff_id
     LEFT JOIN (SELECT member_id, sold, cents, settled_time FROM ${withOrders} WHERE team_id = ? AND boss_shares.trade_time BETWEEN ? AND ?) AS shares
       ON member_id = talent_id
     WHERE boss_talents.leader_id = ?
     GROUP BY users.id HAVING boss_talents.state = ${talentStates.joined} OR count(shares.sold) > 0
     ORDER BY sold DESC, users.id`,
    team.id,
    from,
    to,
    team.leader_id,
  )

/** Pays leaders for the half-months whose payday has come. */
export const settleShares = payEarnings(
  {
    table: 'boss_shares',
    owner: 'team_id',
    day: 'calculated_date',
    lastDue: () => `${paidLast().last} 23:59:59`,
    own: 'team_id IN (SELECT id FROM boss_teams WHERE leader_id = ?)',
    ready: hasLeftShop('boss_shares'),
    name: '团队提成',
  },
  ({ owner: team, day: end }, unpaid) => {
    const { first, cents } = db.one<{ first: string | null; cents: number }>(
      `SELECT min(boss_shares.id) AS first, coalesce(sum(cents), 0) AS cents FROM ${withOrders} WHERE ${unpaid}`,
      end,
      team,
    )!
    const { leader_id: user } = db.one<{ leader_id: string }>('SELECT leader_id FROM boss_teams WHERE id = ?', team)!
    const remark = `${halfMonthOf(end).from.slice(0, 10)}至${end.slice(0, 10)}的团队销售`
    return { key: `team shares from ${first}`, cents, user, by: 'team', remark }
  },
)
