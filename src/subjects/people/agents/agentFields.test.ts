/*
 * Checks the way from an agent's record to the form's fields and back to what is sent, and the
 * rows and role names that lists show. One agent with two of the four grants serves as the sample,
 * so that missing, refused and given grants can be told apart.
 */
import { expect, test } from 'vitest'
import { agentRoles, type Agent, type RoleGrant } from '@contract/people/agents'
import { roleNames, roles } from '@contract/people/roles'
import { employmentFrom, fieldsOf, newAgentFields } from './agentFields'
import { agentRows, roleTexts } from './agentRows'

const grant = (role_id: RoleGrant['role_id'], state: RoleGrant['state']): RoleGrant => ({
  state,
  role_id,
  role_name: roleNames[role_id],
  money: '2.00',
  simultaneous_singular: '3',
  lowest_singular: '',
  highest_singular: '9',
})
const agent = {
  id: '1',
  version: 1,
  user_id: '2',
  job_id: 'KF0001',
  name: '罗佳',
  mobile_phone_number: '13800000041',
  work_start_time: '2026-01-01',
  work_end_time: '2026-12-31',
  state: 1,
  working_state: 0,
  customer_service_role: '',
  permission_list: [grant(roles.reports, '1'), grant(roles.taskAudit, '0')],
} satisfies Agent & { permission_list: RoleGrant[] }

test('a change of one role leaves the others as they were', () => {
  const fields = fieldsOf(agent)
  fields[roles.entryAudit].state = '1'
  const { permission_list, customer_service_role, ...employment } = employmentFrom(fields)
  expect(employment).toEqual({ work_start_time: '2026-01-01', work_end_time: '2026-12-31', state: 1 })
  // The order is that of `agentRoles`, not of the agent's own list. The first role had no grant,
  // so switching it on leaves its money blank; the refused one keeps its '0', and the third stays
  // empty.
  expect(permission_list.map(({ state, money }) => [state, money])).toEqual([
    ['1', ''],
    ['0', '2.00'],
    ['', ''],
    ['1', '2.00'],
  ])
  // Task audit is left out of the text because its state is '0', though its grant still goes
  // along.
  expect(customer_service_role).toBe(`${roles.entryAudit},${roles.reports}`)
})

test('a new agent has no role yet, and each with the usual limits', () => {
  const { permission_list, customer_service_role } = employmentFrom(newAgentFields())
  expect([permission_list.map(({ role_id }) => role_id), customer_service_role]).toEqual([[...agentRoles], ''])
  expect(permission_list[3]).toMatchObject({ state: '', money: '0.5', highest_singular: '100' })
})

// Empty parts and ids outside `agentRoles`, such as operations, vanish without leaving a
// separator.
test.each([
  ['0', ''],
  [',,', ''],
  [`${roles.taskAudit},`, '任务审核'],
  [`${roles.taskAudit},${roles.operations},${roles.reports}`, '任务审核，举报处理'],
])('the roles in %s', (ids, text) => expect(roleTexts(ids)).toBe(text))

test('a user who is no agent yet has neither a state nor roles', () => {
  const labels = (person: Parameters<typeof agentRows>[0]) => agentRows(person).map(({ label }) => label)
  const { name, mobile_phone_number, user_id } = agent
  // Without a `job_id` both texts are undefined, and such rows are dropped.
  expect(labels({ name, mobile_phone_number, user_id })).toEqual(['姓名', '手机号'])
  expect(labels({ ...agent, state: 0 })).toContain('工作状态')
})
