/*
 * Keeps the customer service agents, with their job numbers, working times and a grant for each
 * role, and serves the agents' own pages. The grants are the lasting record, while the roles of
 * the user follow from them: `employ` writes both, and turns a grant into a role only for somebody
 * on duty. `createAgent` inserts the row first and then goes through `employ`. Closing an account
 * sets the agent to left and leaves row and grants in place. The endpoints ask `agentOf`, which
 * refuses whoever is not on duty; only the basic info answers everybody.
 */
import { noAgent, type CustomerServiceAgent } from '../../../contract/people/mine'
import { agentStates, roleText, workingStates, type AgentRole, type AgentState } from '../../../contract/people/agents'
import type { Caller } from '../../core/caller'
import { yuan } from '../../core/cents'
import { now, today } from '../../core/clock'
import { db, type Value } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { operator } from '../../core/operator'
import { owned } from '../../core/owned'
import { text, whole } from '../../core/read'
import { schema } from '../../core/schema'
import { setting } from '../../core/setting'
import { table } from '../forms/tables'
import { whenClosing } from './closing'
import { grantRole, revokeRole } from './users'

/** The platform's customer service. */
schema('agents', [
  `CREATE TABLE agents (
    id TEXT PRIMARY KEY,
    user_id TEXT NOT NULL UNIQUE REFERENCES users (id) ON DELETE CASCADE,
    state INTEGER NOT NULL DEFAULT 0
  ) STRICT`,
  `ALTER TABLE agents ADD COLUMN job_id TEXT NOT NULL DEFAULT '';
  ALTER TABLE agents ADD COLUMN working_state INTEGER NOT NULL DEFAULT 0;
  ALTER TABLE agents ADD COLUMN favorable_rate REAL NOT NULL DEFAULT 100`,
  // The grants say what somebody is trusted with; a role of the user opens the app only while the agent is on duty.
  `ALTER TABLE agents ADD COLUMN work_start_time TEXT NOT NULL DEFAULT '';
  ALTER TABLE agents ADD COLUMN work_end_time TEXT NOT NULL DEFAULT '';
  CREATE TABLE agent_grants (
    agent_id TEXT NOT NULL REFERENCES agents (id) ON DELETE CASCADE,
    role_id TEXT NOT NULL,
    state INTEGER,
    money INTEGER,
    simultaneous_singular INTEGER,
    lowest_singular INTEGER,
    highest_singular INTEGER,
    PRIMARY KEY (agent_id, role_id)
  ) STRICT;
  INSERT INTO agent_grants SELECT agents.id, role_id, 1, 50, 10, 10, 100 FROM agents JOIN user_roles USING (user_id)`,
  // How satisfied people are is asked outside of this app; nobody had been asked when everybody stood at 100.
  `ALTER TABLE agents DROP COLUMN favorable_rate;
  ALTER TABLE agents ADD COLUMN favorable_rate REAL`,
])

schema('2026-12-24 16:02 agents', ['ALTER TABLE agents ADD COLUMN version INTEGER NOT NULL DEFAULT 1'])

// When somebody went offline was not recorded before, so whoever is offline at the upgrade gets
// that moment, in time eight hours ahead of UTC. For the others it stays null, as it is while they
// work.
schema('2026-12-25 12:43 goneHome', [
  `ALTER TABLE agents ADD COLUMN offline_time TEXT;
  UPDATE agents SET offline_time = datetime('now', '+8 hours') WHERE working_state = 1`,
])

export interface Employment {
  state: AgentState
  work_start_time: string
  work_end_time: string
}

/** How many people may be served, and the commission for each in cents; null where nothing was filled in. */
export interface Grant {
  role_id: AgentRole
  /**
   * Only 1 makes a role of it. Null and any other number count as not granted.
   */
  state: number | null
  money: number | null
  simultaneous_singular: number | null
  lowest_singular: number | null
  highest_singular: number | null
}

/**
 * Each row carries `agent_id` too, which the type doesn't name.
 */
export const grantsOf = (agentId: string) => db.all<Grant>('SELECT * FROM agent_grants WHERE agent_id = ?', agentId)

/** The roles that an agent holds, as records show them. */
export const rolesText = (agentId: string) =>
  roleText(grantsOf(agentId).map(({ role_id, state }) => ({ role_id, state: state === 1 ? '1' : '' })))

/** Whoever is frozen or has left keeps the grants, and can do nothing with them. */
export function employ(id: string, employment: Employment, grants: Grant[]) {
  db.update('agents', id, { ...employment })
  const { user_id } = db.one<{ user_id: string }>('SELECT user_id FROM agents WHERE id = ?', id)!
  // The list replaces the rows as a whole; nothing of the earlier ones is merged in. The loop
  // below touches only the roles in the list, so a role is taken from the user by naming it with a
  // state other than 1.
  db.run('DELETE FROM agent_grants WHERE agent_id = ?', id)
  for (const grant of grants) {
    db.insert('agent_grants', { agent_id: id, ...(grant as unknown as Record<string, Value>) })
    // Both must be true. A grant with state 1 for a frozen agent is stored as 1 while the role is
    // revoked, so calling this again with the same grants and on duty gives the role back.
    const change = grant.state === 1 && employment.state === agentStates.onDuty ? grantRole : revokeRole
    change(user_id, grant.role_id)
  }
}

/** Colleagues take over what lies with somebody who is gone. */
whenClosing(({ id }) => void db.run('UPDATE agents SET state = ? WHERE user_id = ?', agentStates.left, id))

/** "KF0019" after "KF0018". */
function nextNumber() {
  // Compared as numbers, since as text "KF9999" would come after "KF10000". An empty `job_id`, the
  // column's default, casts to 0.
  const { last } = db.one<{ last: number | null }>(
    'SELECT max(CAST(substr(job_id, 3) AS INTEGER)) AS last FROM agents',
  )!
  // The first agent of all gets "KF0001", as the maximum of no rows is null. Padding never cuts:
  // 10000 becomes "KF10000".
  return `KF${`${(last ?? 0) + 1}`.padStart(4, '0')}`
}

/**
 * The number is worked out only when none is passed. The row has to be there before `employ`,
 * which looks up its `user_id` and inserts grants that refer to it. A second agent for the same
 * user fails, as `user_id` is unique.
 */
export function createAgent(user_id: string, employment: Employment, grants: Grant[], job_id = nextNumber()) {
  const id = newId()
  db.insert('agents', { id, user_id, job_id })
  employ(id, employment, grants)
  return id
}

table('KFXX', {
  table: 'agents',
  columns: ['user_id', 'job_id', 'state', 'working_state'],
  owner: ({ id }) => ({ user_id: id }),
  read(row) {
    // "0" stands for an agent without any role in force.
    const customer_service_role = rolesText(row.id) || '0'
    const user = db.one<{ name: string }>('SELECT realname AS name FROM users WHERE id = ?', text(row.user_id))
    return { ...row, ...user, customer_service_role }
  },
})

const agents = owned<CustomerServiceAgent & { favorable_rate: number | null; offline_time: string | null }>(
  'agents',
  'user_id',
)

/**
 * At most one row can match, as a user is an agent only once. Frozen agents and those who have
 * left are refused like strangers.
 */
const agentOf = (caller: Caller) =>
  agents.of(caller).all('SELECT * FROM mine WHERE state = ?', agentStates.onDuty)[0] ?? refuse('您不是在职客服。', 400)

/** The one job that the app may start. What happens by time alone has happened by the time that anybody asks. */
const queueJob = setting('QUEUE_JOB', '1694282280448483330')

endpoint('GET /sys/quartzJob/execute', { for: 'user' }, (caller, { id }) => {
  agentOf(caller)
  return id === queueJob ? null : refuse('没有这项任务。', 400)
})

// Null until a rating has been entered for the agent.
endpoint('GET /customer/service/favorableRate', { for: 'user' }, (caller) => ({
  scoreAvg: agentOf(caller).favorable_rate,
}))

operator(
  'POST agents/PHONE/rating',
  'How many of a hundred people whom the agent has served were satisfied: {"rate": 98.5}.',
  (sent) => {
    const agent =
      db.one<{ id: string }>(
        'SELECT agents.id FROM agents JOIN users ON users.id = user_id WHERE phone = ?',
        text(sent.PHONE),
      ) ?? refuse('No agent has this number.')
    // `Number('')` would be 0, and a forgotten rate would be stored as the worst one; NaN is
    // refused below.
    const rate = Number(text(sent.rate) || NaN)
    // Written as a negation so that NaN is caught too: every comparison with it is false.
    if (!(rate >= 0 && rate <= 100)) refuse('Give the "rate" from 0 to 100.')
    db.update('agents', agent.id, { favorable_rate: rate })
  },
)

/**
 * `when` goes into the SQL as it stands, so it must be a fixed piece that ends where the date
 * follows. Without any bills the sum is null, hence the `coalesce`.
 */
const earned = ({ id }: Caller, when: string) =>
  db.one<{ cents: number }>(
    `SELECT coalesce(sum(money), 0) AS cents FROM bills
     WHERE account = 'wallet' AND owner_id = ? AND movement = 'earn by service' AND ${when} ?`,
    id,
    today(),
  )!.cents

endpoint('GET /customer/service/anticipatedRevenue', { for: 'user' }, (caller) => {
  agentOf(caller)
  // Split at the start of today: what was earned yesterday is income, what was earned this morning
  // is still expected.
  return { incomes: yuan(earned(caller, 'create_time <')), predictMonet: yuan(earned(caller, 'create_time >=')) }
})

endpoint('POST /customer/service/working/state/edit', { for: 'user' }, (caller, sent) => {
  const { id, offline_time } = agentOf(caller)
  const isOffline = whole(sent.working_state) === workingStates.offline
  // Going offline twice keeps the first moment; coming back clears it. Any state sent other than
  // offline counts as working.
  db.update('agents', id, { working_state: isOffline, offline_time: isOffline ? (offline_time ?? now()) : null })
  return null
})

endpoint('POST /customer/service/basics/info', { for: 'user' }, (caller) => {
  // Not limited to those on duty, so somebody frozen still learns their state instead of being
  // refused.
  const [agent] = agents.of(caller).all<CustomerServiceAgent>('SELECT id, user_id, state FROM mine')
  return agent ?? noAgent
})
