import { noAgent, type CustomerServiceAgent } from '../../../contract/people/mine'
import { roles, type RoleId } from '../../../contract/people/roles'
import type { Caller } from '../../core/caller'
import { yuan } from '../../core/cents'
import { today } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { owned } from '../../core/owned'
import { text, whole } from '../../core/read'
import { schema } from '../../core/schema'
import { table } from '../forms/tables'
import { rolesOf } from './users'

/** The platform's customer service. */
schema('agents', [
  `CREATE TABLE agents (
    id TEXT PRIMARY KEY,
    user_id TEXT NOT NULL UNIQUE REFERENCES users (id) ON DELETE CASCADE,
    state INTEGER NOT NULL DEFAULT 0
  ) STRICT`,
  // How satisfied people are is asked outside of this app.
  `ALTER TABLE agents ADD COLUMN job_id TEXT NOT NULL DEFAULT '';
  ALTER TABLE agents ADD COLUMN working_state INTEGER NOT NULL DEFAULT 0;
  ALTER TABLE agents ADD COLUMN favorable_rate REAL NOT NULL DEFAULT 100`,
])

export const createAgent = (user_id: string, job_id: string) => db.insert('agents', { id: newId(), user_id, job_id })

const agentRoles: readonly RoleId[] = [roles.entryAudit, roles.taskAudit, roles.complaints, roles.reports]

table('KFXX', {
  table: 'agents',
  columns: ['user_id', 'job_id', 'state', 'working_state'],
  owner: ({ id }) => ({ user_id: id }),
  read(row) {
    const held = rolesOf(text(row.user_id))
    const customer_service_role = agentRoles.filter((role) => held.includes(role)).join(',') || '0'
    const user = db.one<{ name: string }>('SELECT realname AS name FROM users WHERE id = ?', text(row.user_id))
    return { ...row, ...user, customer_service_role }
  },
})

const agents = owned<CustomerServiceAgent & { favorable_rate: number }>('agents', 'user_id')

const agentOf = (caller: Caller) =>
  agents.of(caller).all('SELECT * FROM mine WHERE state = 0')[0] ??
  refuse('您不是在职客服。', 400)

endpoint('GET /customer/service/favorableRate', { for: 'user' }, (caller) => ({ scoreAvg: agentOf(caller).favorable_rate }))

const earned = ({ id }: Caller, when: string) =>
  db.one<{ cents: number }>(
    `SELECT coalesce(sum(money), 0) AS cents FROM bills
     WHERE account = 'wallet' AND owner_id = ? AND movement = 'earn by service' AND ${when} ?`,
    id,
    today(),
  )!.cents

endpoint('GET /customer/service/anticipatedRevenue', { for: 'user' }, (caller) => {
  agentOf(caller)
  return { incomes: yuan(earned(caller, 'create_time <')), predictMonet: yuan(earned(caller, 'create_time >=')) }
})

endpoint('POST /customer/service/working/state/edit', { for: 'user' }, (caller, sent) => {
  db.update('agents', agentOf(caller).id, { working_state: whole(sent.working_state) === 1 })
  return null
})

endpoint('POST /customer/service/basics/info', { for: 'user' }, (caller) => {
  const [agent] = agents.of(caller).all<CustomerServiceAgent>('SELECT id, user_id, state FROM mine')
  return agent ?? noAgent
})
