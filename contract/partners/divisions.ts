import type { Endpoint, PageRequest, PageResult } from '../envelope'
import type { Yuan } from '../money'

/** `join_status`: has asked to join and waits; belongs to it. */
export const joinStates = { applied: 1, joined: 3 } as const
export type JoinState = (typeof joinStates)[keyof typeof joinStates]

/** How long a leader may take to accept somebody, before they are given another division. */
export const hoursToAdmit = 24

/** What the leader writes about a division. */
export interface TeamGroupText {
  team_name: string
  team_avatar: string
  team_introduction: string
  /** How to reach its leader, and its group, in WeChat. The last two are pictures of QR codes. */
  supervisor_wechat: string
  wechat_qr_code: string
  team_wechat_group: string
}

/** A division: partners who work together under one of them. */
export interface TeamGroup extends TeamGroupText {
  id: string
  /** The number by which others find it. */
  team_id: string
  /** Its leader's level. */
  team_level: number
  fk_basic_staff_id: string
  fk_basic_staff_id_name: string
}

export interface TeamGroupMember {
  worker_user_id: string
  worker_user_name: string
  worker_user_avatar: string
  worker_user_level: number
  team_level: number
  /** Their partner account has run out. */
  has_ended?: boolean
  join_status: JoinState
  /** Customers who have risen to Lv2 this month. */
  worker_lv2_count: number
  /** In percent. */
  completion_rate: number
  /** What their customers have spent this month and the last one. */
  performance: Yuan
  last_performance: Yuan
}

/** What a division has done this month. */
export interface DivisionResults {
  /** What the members' customers have spent, whether each member has sold enough, and how many have sold. */
  performance: Yuan
  has_reached_target: boolean
  sellers: number
  /** What the members earn by it. */
  income: Yuan
}

export interface OwnDivision {
  team_group_info: TeamGroup
  /** Its members by their level. */
  Commissioner: TeamGroupMember[]
  Managerial: TeamGroupMember[]
  results: DivisionResults
}

export interface JoinedDivision {
  join_status: JoinState
  team_group_info: TeamGroup
  /** The best first; nobody as long as the application waits. */
  team_users: TeamGroupMember[]
  /** The leader's partner account has run out, so the members may join another division. */
  has_lost_leader?: boolean
  /** The system chose the division, so they may join another one too. */
  is_given?: boolean
}

export const divisionLimits = { team_name: 20, team_introduction: 1000, supervisor_wechat: 50 } as const

export interface DivisionsApi {
  /** The division that the caller leads; without any field when there is none. */
  'GET /tarvoPartner/public/query_mine_team_group_info': Endpoint<{ staff_id: string }, Partial<OwnDivision>>
  /** Where the caller belongs, or has asked to. */
  'GET /tarvoPartner/public/query_mine_join_team_group_info': Endpoint<
    { join_team_group_user_id: string },
    JoinedDivision | null
  >
  'GET /tarvoPartner/public/query_team_group_page_list': Endpoint<
    PageRequest & { team_id: string },
    PageResult<TeamGroup>
  >
  /** With an `id` it changes that division. Its owner and its level are never taken from what is sent. */
  'POST /tarvoPartner/public/save_update_team_group': Endpoint<Partial<TeamGroup>, null>
  'POST /tarvoPartner/public/join_team_group': Endpoint<
    {
      team_group_id: string
      worker_user_id: string
      worker_user_avatar: string
      worker_user_name: string
      worker_user_level: number | string
      join_status: '1'
    },
    null
  >
  /** The caller lets somebody into their division who has asked for it, by the button of a card. */
  'POST /tarvoPartner/public/accept_team_group': Endpoint<{ worker_user_id: string; id?: string }, null>
}

declare module '../envelope' {
  interface Api extends DivisionsApi {}
}
