import type { CommissionRanking, RankedBoss } from '../../../contract/boss/rankings'
import { messageKinds } from '../../../contract/messages'
import type { Caller } from '../../core/caller'
import { centsOf, yuan } from '../../core/cents'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { kept } from '../../core/kept'
import { earn, repaidInWords } from '../../core/movements'
import { asTimePasses } from '../../core/passing'
import { pageOf } from '../../core/read'
import { schema } from '../../core/schema'
import { setting } from '../../core/setting'
import { notifyUser } from '../messages/notifications'
import { salesOf } from '../partners/commissions'
import { paidLast } from '../distribution/paydays'
import { monthInWords, monthAfter, monthBefore, monthSpan, thisMonth, type Span } from '../partners/months'
import { mustWait } from '../people/closing'
import { hasLeft } from '../people/users'
import { sales } from './rankings'
import { leaderLevel, withOrders } from './shares'
import { wasBoss } from './teams'

/** The months whose bonus was paid. */
schema('bossBonuses', [
  'CREATE TABLE boss_bonuses (month TEXT PRIMARY KEY, create_time TEXT NOT NULL) STRICT, WITHOUT ROWID',
])

/** So many get the bonus of the month. */
const winners = 10

/**
 * What each of them gets at most. It is never more than the month has brought them anyway: in a month with few members
 * one cheap order of one's own would win far more than the membership costs.
 */
const mostBonus = centsOf(setting('BOSS_BONUS', '200'))

/**
 * The BOSS members of a month by what it has brought them, the largest sum first. What was sold while they were members
 * counts, and nobody who has left takes part.
 */
function earnersOf({ from, to }: Span) {
  const cents = new Map<string, number>()
  const add = ({ user, sum }: { user: string; sum: number }) => void cents.set(user, (cents.get(user) ?? 0) + sum)
  db.all<{ user: string; sum: number }>(
    `SELECT partner_id AS user, sum(commissions.cents) AS sum FROM ${sales}
     WHERE commissions.trade_time BETWEEN ? AND ? AND ${wasBoss('partner_id', 'commissions.trade_time')}
     GROUP BY +partner_id -- reads all: every ten minutes`,
    from,
    to,
  ).forEach(add)
  db.all<{ user: string; sum: number }>(
    `SELECT leader_id AS user, sum(cents) AS sum FROM ${withOrders} JOIN boss_teams ON boss_teams.id = team_id
     WHERE boss_shares.trade_time BETWEEN ? AND ? AND ${wasBoss('leader_id', 'boss_shares.trade_time')} GROUP BY 1 -- reads all: every ten minutes`,
    from,
    to,
  ).forEach(add)
  return [...cents].filter(([user, sum]) => sum && !hasLeft(user)).sort(([, one], [, other]) => other - one)
}

const monthly = kept('10m', () => earnersOf(monthSpan()))
const winnersOf = (month: string) => earnersOf(monthSpan(month)).slice(0, winners)

function payBonuses(month: string) {
  winnersOf(month).forEach(([user, earned], at) => {
    const bonus = Math.min(earned, mostBonus)
    const remark = `${monthInWords(month)}佣金排行第${at + 1}名`
    const arrived = earn({
      key: `boss bonus ${month} ${user}`,
      cents: bonus,
      user,
      by: 'reward',
      title: 'BOSS额外奖金',
      remark,
    })
    notifyUser(user, {
      kind: messageKinds.user,
      title: '额外奖金已到账',
      content: `您获得${remark}，${yuan(bonus)}元奖金已转入您的余额${repaidInWords(...arrived)}。`,
      door: ['看账单', 'billDetails', { id: arrived[0]!.id }],
    })
  })
}

/**
 * The last month whose commissions have all been paid. Until then goods can be sent back, and somebody could win by what
 * they only buy for the last day.
 */
function lastCertainMonth() {
  const { last } = paidLast()
  const month = last.slice(0, 7)
  return monthSpan(month).to.startsWith(last) ? month : monthBefore(month)
}

const lastPaid = () => db.one<{ month: string | null }>('SELECT max(month) AS month FROM boss_bonuses')!.month

/** Pays for each month that has become certain since the last look, in its order. */
asTimePasses(() => {
  const last = lastPaid()
  const ended = lastCertainMonth()
  if (last !== null && last >= ended) return
  for (let month = last === null ? ended : monthAfter(last); month <= ended; month = monthAfter(month)) {
    // Where this begins, the months before were none of it.
    if (last !== null) payBonuses(month)
    db.insert('boss_bonuses', { month, create_time: now() })
  }
})

/** Nobody is paid after they have left. Before the month is over, nobody has won yet. */
mustWait(({ id }) => {
  const month = monthBefore(thisMonth())
  if ((lastPaid() ?? month) < month && winnersOf(month).some(([user]) => user === id))
    refuse('您上月的BOSS额外奖金还未发放，请等到账并提现后再注销。')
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
