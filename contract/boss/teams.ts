import type { Endpoint, Nothing, PageRequest, PageResult } from '../envelope'
import type { Yuan } from '../money'

/** Somebody in a BOSS member's team, with what they sold in the time that was asked for. */
export interface TeamMember {
  id: string
  name: string
  sales_volume: Yuan
  /** Of what the whole team has sold. */
  sales_volume_percentage: number
  estimated_boss_revenue: Yuan
}

/** A BOSS member's team and what it has brought in a span of days. */
export interface TeamOverview {
  id: string
  team_avatar: string
  team_nickname: string
  member_expiration_date: string
  /** In percent of what the team sells. */
  boss_incentive_ratio: number
  /** What is still to be paid of it. */
  totalIncome: Yuan
  totalSalesVolume: Yuan
  team_members: TeamMember[]
}

/** What a team may do once it has sold so much. */
export interface TeamLevel {
  team_level: string
  level_threshold: string
  number_team_members: number
  boss_incentive_ratio: number
}

/** How somebody stands to a team, as `state` says it. */
export const talentStates = { free: 0, asked: 1, joined: 2, elsewhere: 3, removed: 4 } as const
export type TalentState = (typeof talentStates)[keyof typeof talentStates]
/** Their BOSS member can ask them into the team. */
export const statesToAsk: readonly TalentState[] = [talentStates.free, talentStates.removed]

/** Whom a BOSS member has invited and can take into the team. */
export interface SquareTalent {
  id: string
  photo: string
  name: string
  real_name: string
  /** Masked. */
  phone: string
  join_team_time: string | null
  departure_time_from_team: string | null
  state: TalentState
  /** 0: may no longer sell goods. */
  is_talent_investment_flag: number
}

/** `type` of the lists of members; without one it is everybody who could be. */
export const memberLists = { current: 1, removed: 2 } as const
export type MemberList = (typeof memberLists)[keyof typeof memberLists]

export interface TeamsApi {
  /** The members come with the largest sales first, with `type` 1 last. Without dates it is the running half-month. */
  'GET /boss/page/findTeam': Endpoint<{ startDate?: string; endDate?: string; type: number | '' }, TeamOverview | null>
  'GET /boss/page/teamConfig': Endpoint<Nothing, TeamLevel[]>
  'GET /boss/talent/square/find/talent/square': Endpoint<
    PageRequest & { name: string; type?: MemberList },
    PageResult<SquareTalent>
  >
  'POST /boss/talent/square/add/team': Endpoint<{ id: string }, null>
  /** Asks customer service for somebody who is missing. Refuses with code 400. */
  'POST /boss/talent/square/add/square': Endpoint<{ phone?: string; name?: string; invitation_code?: string }, null>
  'POST /boss/talent/square/remove': Endpoint<{ id: string }, null>
}

declare module '../envelope' {
  interface Api extends TeamsApi {}
}
