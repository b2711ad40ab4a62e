/*
 * Tells leaders what each team level offers and what their members sold within a span of days. The
 * totals are added up from the same rows as the list of members, so the two agree. Whoever has no
 * team gets null.
 */
import type { TeamLevel, TeamOverview } from '../../../contract/boss/teams'
import { yuan } from '../../core/cents'
import { now } from '../../core/clock'
import { endpoint } from '../../core/endpoint'
import { text, whole } from '../../core/read'
import { halfMonthOf, type Span } from '../partners/months'
import { levels, rightsOf, sharesByMember } from './shares'
import { membershipEnd, teamOf } from './teams'

// Thresholds are in cents, so 5_000_000 is shown as 5万元.
endpoint('GET /boss/page/teamConfig', { for: 'user' }, () =>
  levels.map(({ from, members, hundredthsOfPercent }, at): TeamLevel => ({
    team_level: `Lv${at + 1}`,
    level_threshold: from ? `累计销售额满${from / 10_000_00}万元` : '无门槛',
    number_team_members: members,
    boss_incentive_ratio: hundredthsOfPercent / 100,
  })),
)

const day = /^\d{4}-\d\d-\d\d$/
/**
 * Both days must be given in full form, or the current half month is used. The last day counts up
 * to its final second.
 */
function spanOf(first: string, last: string): Span {
  return day.test(first) && day.test(last) ? { from: `${first} 00:00:00`, to: `${last} 23:59:59` } : halfMonthOf(now())
}

endpoint('GET /boss/page/findTeam', { for: 'user' }, (caller, sent): TeamOverview | null => {
  const team = teamOf(caller.id)
  if (!team) return null
  const { name, photo, end } = membershipEnd(caller)
  const members = sharesByMember(team, spanOf(text(sent.startDate), text(sent.endDate)))
  const sum = (of: 'sold' | 'unpaid') => members.reduce((total, member) => total + member[of], 0)
  const sold = sum('sold')
  // Shares are rounded to two decimals: 100 of 300 gives 33.33. Without sales they are 0, which
  // avoids dividing by zero.
  const shown = members.map((member) => ({
    id: member.id,
    name: member.name,
    sales_volume: yuan(member.sold),
    sales_volume_percentage: sold ? Math.round((member.sold / sold) * 10_000) / 100 : 0,
    estimated_boss_revenue: yuan(member.cents),
  }))
  // The total income counts what is still unpaid, unlike the members' own revenue. Type 1 turns
  // their order round.
  return {
    id: team.id,
    team_avatar: photo,
    team_nickname: `${name}的团队`,
    member_expiration_date: end ?? '',
    boss_incentive_ratio: rightsOf(team).hundredthsOfPercent / 100,
    totalIncome: yuan(sum('unpaid')),
    totalSalesVolume: yuan(sold),
    team_members: whole(sent.type) === 1 ? shown.toReversed() : shown,
  }
})
