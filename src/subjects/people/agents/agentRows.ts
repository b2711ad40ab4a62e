import type { DetailRow } from '@/components/DetailRows.vue'
import { agentRoles, agentStates, type AgentOrUser, type AgentState } from '@contract/people/agents'
import { roleNames } from '@contract/people/roles'

export const stateTexts: Record<AgentState, string> = {
  [agentStates.onDuty]: '正常',
  [agentStates.frozen]: '冻结',
  [agentStates.left]: '离职',
}

/** The roles that a record names by their ids, in its order. What is no role of an agent counts for nothing. */
export const roleTexts = (ids = '') =>
  ids
    .split(',')
    .flatMap((id) => agentRoles.filter((role) => role === id))
    .map((role) => roleNames[role])
    .join('，')

/** What lists say about an agent. A user who is none yet has a name and a number only. */
export function agentRows(person: AgentOrUser): DetailRow[] {
  const { job_id, name, mobile_phone_number, work_start_time, work_end_time, state, customer_service_role } = person
  const known = {
    编号: job_id,
    姓名: name,
    手机号: mobile_phone_number,
    工作开始时间: work_start_time,
    工作结束时间: work_end_time,
    工作状态: job_id && stateTexts[state!],
    拥有权限: job_id && roleTexts(customer_service_role),
  }
  return Object.entries(known).flatMap(([label, text]) => (text ? [{ label, text: `${text}` }] : []))
}
