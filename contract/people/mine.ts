import type { Endpoint, Nothing } from '../envelope'
import type { AgentState } from './agents'

/** Somebody of the platform's customer service. */
export interface CustomerServiceAgent {
  id: string
  user_id: string
  state: AgentState
}

/** In place of a record: this user is no agent. */
export const noAgent = 'id参数错误'

/** How much waits for the user behind the entries of the mine tab. */
export interface PendingCounts {
  operation: number
  service: number
  taskCentre: number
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
}

declare module '../envelope' {
  interface Api extends MineApi {}
}
