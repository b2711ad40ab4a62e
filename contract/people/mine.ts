import type { Endpoint, Nothing } from '../envelope'

/** Somebody of the platform's customer service. */
export interface CustomerServiceAgent {
  id: string
  user_id: string
  /** 0 on duty, 1 frozen, 2 left. */
  state: number
}

/** In place of a record: this user is no agent. */
export const noAgent = 'id参数错误'

/** How much waits for the user behind the entries of the mine tab. */
export interface PendingCounts {
  operation: number
  service: number
  taskCentre: number
}

/** A department: partners who work together under one of them. */
export type Division = Record<string, unknown>

export interface JoinedDivision {
  /** 3: the user belongs to it; anything else: they have asked to. */
  join_status: number
  team_group_info: Division
}

export interface MineApi {
  'POST /customer/service/basics/info': Endpoint<
    { code: 'KFXX'; key: 'user_id'; user_id: string },
    CustomerServiceAgent | typeof noAgent
  >
  /** Runs a job of the server that otherwise waits for its time. */
  'GET /sys/quartzJob/execute': Endpoint<{ id: string }, null>
  'GET /global/pending': Endpoint<Nothing, PendingCounts>
  'POST /mine/user/statistics/data': Endpoint<Nothing, { userMedalsList: { icon: string }[] }>
  /** The department that the user leads; without any field when there is none. */
  'GET /tarvoPartner/public/query_mine_team_group_info': Endpoint<{ staff_id: string }, Division>
  'GET /tarvoPartner/public/query_mine_join_team_group_info': Endpoint<
    { join_team_group_user_id: string },
    JoinedDivision | null
  >
}

declare module '../envelope' {
  interface Api extends MineApi {}
}
