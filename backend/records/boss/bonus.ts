import type { CommissionRanking, RankedBoss } from '../../../contract/boss/rankings'
import type { Caller } from '../../core/caller'
import { yuan } from '../../core/cents'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { kept } from '../../core/kept'
import { pageOf } from '../../core/read'
import { salesOf } from '../partners/commissions'
import { monthSpan } from '../partners/months'
import { sales } from './rankings'
import { leaderLevel, withOrders } from './shares'
import { isBoss } from './teams'

/** So many get the bonus of the month. */
const winners = 10

const monthly = kept('1m', () => {
  const { from } = monthSpan()
  const cents = new Map<string, number>()
  const add = ({ user, sum }: { user: string; sum: number }) => void cents.set(user, (cents.get(user) ?? 0) + sum)
  db.all<{ user: string; sum: number }>(
    `SELECT partner_id AS user, sum(commissions.cents) AS sum FROM ${sales} WHERE commissions.trade_time >= ? GROUP BY +partner_id`,
    from,
  ).forEach(add)
  db.all<{ user: string; sum: number }>(
    `SELECT leader_id AS user, sum(cents) AS sum FROM ${withOrders} JOIN boss_teams ON boss_teams.id = team_id
     WHERE boss_shares.trade_time >= ? GROUP BY 1`,
    from,
  ).forEach(add)
  // Only BOSS members take part.
  return [...cents].filter(([user]) => isBoss(user)).sort(([, one], [, other]) => other - one)
})

function shownBoss(userId: string, cents: number): RankedBoss {
  const { gender, staff_age, ...staff } = db.one<{
    photo: string
    name: string
    gender: string
    region: string
    staff_age: string
  }>(
    "SELECT photo, name, gender, coalesce(region, '') AS region, staff_age FROM staff JOIN users ON users.staff_id = staff.id WHERE users.id = ?",
    userId,
  )!
  const told = `${gender ?? ''}` === '' ? null : Number(gender)
  return {
    ...staff,
    gender: told,
    age: `${staff_age ?? ''}`,
    team_level: leaderLevel(userId),
    estimated_total_revenue: yuan(cents),
    unit: '元',
  }
}

function ownPlace({ id }: Caller) {
  const place = monthly().findIndex(([user]) => user === id)
  const own = monthly()[place]?.[1] ?? salesOf(id, monthSpan()).commission
  return { ...shownBoss(id, own), rank: place >= 0 && place < winners ? place + 1 : -1 }
}

endpoint('GET /boss/page/commissionRanking', { for: 'user' }, (caller, sent): CommissionRanking => {
  const found = pageOf(sent, monthly())
  const { from, to } = monthSpan()
  return {
    firstDay: from.slice(0, 10),
    endDay: to.slice(0, 10),
    mapIPage: { ...found, records: found.records.map(([user, cents]) => shownBoss(user, cents)) },
    currUserInfo: ownPlace(caller),
  }
})
