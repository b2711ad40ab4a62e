import type { AsRead } from '../asRead'
import type { Endpoint, Nothing, PageRequest, PageResult } from '../envelope'
import type { Intention } from '../intention'
import type { Yuan } from '../money'
import { roles } from './roles'

/** What somebody of customer service can be trusted with. */
export type AgentRole = (typeof roles)['entryAudit' | 'taskAudit' | 'complaints' | 'reports']

/** In the order in which they are kept and shown. */
export const agentRoles: readonly AgentRole[] = [roles.entryAudit, roles.taskAudit, roles.complaints, roles.reports]

/** The tabs of the operations centre, which a card can open. */
export const operationTabs = { problems: 0, agents: 1, accounts: 2 } as const

/** `state` of an agent. */
export const agentStates = { onDuty: 0, frozen: 1, left: 2 } as const
export type AgentState = (typeof agentStates)[keyof typeof agentStates]

/** `working_state`: whether an agent takes new work at the moment. */
export const workingStates = { online: 0, offline: 1 } as const
export type WorkingState = (typeof workingStates)[keyof typeof workingStates]

/** In yuan for each decision: up to where a commission is usual, and the most that is paid. */
export const agentCommission = { usual: 5, most: 50 } as const

/** One of the four roles with its commission and limits, which stay while it isn't granted. */
export interface RoleGrant {
  /** "1" granted, "0" no longer, "" never. */
  state: '' | '0' | '1'
  role_id: AgentRole
  role_name: string
  /** For each person served. Whatever was left empty is an empty text. */
  money: Yuan
  simultaneous_singular: string
  lowest_singular: string
  highest_singular: string
}

/** The role ids as a record holds them: each is followed by a comma, but for the last of the four. */
export const roleText = (grants: Pick<RoleGrant, 'state' | 'role_id'>[]) =>
  agentRoles
    .filter((role) => grants.some(({ role_id, state }) => role_id === role && Number(state) === 1))
    .map((role) => (role === roles.reports ? role : `${role},`))
    .join('')

/** An agent's own record: a row of the table "KFXX", found by its `user_id`. */
export interface AgentRecord {
  id: string
  user_id: string
  name: string
  job_id: string
  state: AgentState
  working_state: WorkingState
  /** The ids of the agent's roles, comma-joined; "0" for none. */
  customer_service_role: string
}

export interface Agent extends AgentRecord, Required<AsRead> {
  mobile_phone_number: string
  /** The first and the last day of work. */
  work_start_time: string
  work_end_time: string
}

/** Whoever is no agent yet has a name, a number and a `user_id` only. */
export type AgentOrUser = Pick<Agent, 'name' | 'mobile_phone_number' | 'user_id'> & Partial<Agent>

interface Employment {
  /** Empty for a user who becomes an agent, and is then named by `user_id`. */
  id: string
  user_id?: string
  work_start_time: string
  work_end_time: string
  state: AgentState
  customer_service_role: string
  /** All four, whether granted or not. */
  permission_list: RoleGrant[]
}

type Search = PageRequest & { search: string }

export interface AgentsApi {
  'POST /customer/service/list': Endpoint<Search, PageResult<Agent>>
  'POST /customer/service/add/search': Endpoint<Search, PageResult<AgentOrUser>>
  'POST /customer/service/info': Endpoint<{ id: string }, Agent & { permission_list: RoleGrant[] }>
  'POST /customer/service/edit': Endpoint<Employment & AsRead & Partial<Intention>, null>

  /** In per cent. */
  /** Nothing until somebody has been asked. */
  'GET /customer/service/favorableRate': Endpoint<Nothing, { scoreAvg: number | null }>
  /** What the agent has earned so far, and what today is expected to add. */
  'GET /customer/service/anticipatedRevenue': Endpoint<
    { customer_service_id: string },
    { incomes: Yuan; predictMonet: Yuan }
  >
  'POST /customer/service/working/state/edit': Endpoint<{ id: string; working_state: WorkingState }, null>
}

declare module '../envelope' {
  interface Api extends AgentsApi {}
}

declare module '../forms/tables' {
  interface TableRecords {
    KFXX: AgentRecord
  }
}
