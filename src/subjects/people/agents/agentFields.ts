import { formatNowDate } from '@/common/util/dateText'
import {
  agentRoles,
  agentStates,
  roleText,
  type Agent,
  type AgentRole,
  type RoleGrant,
  type AgentState,
} from '@contract/people/agents'
import { roleNames } from '@contract/people/roles'
import { stateTexts } from './agentRows'

/**
 * What the form about an agent holds. Each grant is a field of its own, so that a draft keeps only those that were
 * changed.
 */
export type AgentFields = Pick<Agent, 'work_start_time' | 'work_end_time' | 'state'> & Record<AgentRole, RoleGrant>

const byRole = (grantOf: (role: AgentRole) => Partial<RoleGrant> | undefined) =>
  Object.fromEntries(
    agentRoles.map((role_id) => [
      role_id,
      {
        state: '',
        role_id,
        role_name: roleNames[role_id],
        money: '',
        simultaneous_singular: '',
        lowest_singular: '',
        highest_singular: '',
        ...grantOf(role_id),
      },
    ]),
  ) as Record<AgentRole, RoleGrant>

const usual = { money: '0.5', simultaneous_singular: '10', lowest_singular: '10', highest_singular: '100' }

export const newAgentFields = (): AgentFields => ({
  work_start_time: formatNowDate(),
  work_end_time: formatNowDate(),
  state: agentStates.onDuty,
  ...byRole(() => usual),
})

export const fieldsOf = (agent: Agent & { permission_list: RoleGrant[] }): AgentFields => ({
  work_start_time: agent.work_start_time || formatNowDate(),
  work_end_time: agent.work_end_time || formatNowDate(),
  state: Number(agent.state) as AgentState,
  ...byRole((role) => agent.permission_list.find(({ role_id }) => role_id === role)),
})

/** All four grants go along, whether they are given or not, and the text names those that are. */
export function employmentFrom(fields: AgentFields) {
  const { work_start_time, work_end_time, state } = fields
  const permission_list = agentRoles.map((role) => fields[role])
  return { work_start_time, work_end_time, state, customer_service_role: roleText(permission_list), permission_list }
}

/** The granted roles that pay more than an amount for each decision. */
export const paidAbove = (fields: AgentFields, yuan: number) =>
  agentRoles.map((role) => fields[role]).filter((grant) => isGranted(grant) && Number(grant.money) > yuan)

/** How an agent is employed, in a few words. */
export function employmentInWords({ work_start_time, work_end_time, state, ...roles }: AgentFields) {
  const paid = Object.values(roles).flatMap((grant) =>
    isGranted(grant) ? `${grant.role_name}${grant.money}元/人` : [],
  )
  return [stateTexts[state], `${work_start_time}至${work_end_time}`, ...paid].join('，')
}

export const isGranted = ({ state }: RoleGrant) => Number(state) === 1
