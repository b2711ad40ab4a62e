import { messageKinds } from '../../../contract/messages'
import { agentStates, type AgentRole, type WorkingState } from '../../../contract/people/agents'
import { roleNames } from '../../../contract/people/roles'
import type { Caller } from '../../core/caller'
import { afterWorkingDay, now, today } from '../../core/clock'
import { db } from '../../core/database'
import { booked } from '../../core/ledger'
import { earn } from '../../core/movements'
import { refuse } from '../../core/refuse'
import { schema } from '../../core/schema'
import { dayInWords, notifyUser } from '../messages/notifications'
import { accountsOfPerson, isAmong, ownOf } from './samePerson'

/** Whom agents have served, and who of them gets the next. */
schema('services', [
  `CREATE TABLE services (
    agent_id TEXT NOT NULL REFERENCES agents (id) ON DELETE CASCADE,
    role_id TEXT NOT NULL,
    about TEXT NOT NULL,
    create_time TEXT NOT NULL,
    PRIMARY KEY (agent_id, role_id, about)
  ) STRICT, WITHOUT ROWID`,
])

/** An agent on duty who holds a role, with the limits there; null limits nothing. */
interface OnDuty {
  id: string
  user_id: string
  working_state: WorkingState
  offline_time: string | null
  work_start_time: string
  work_end_time: string
  money: number | null
  simultaneous_singular: number | null
  lowest_singular: number | null
  highest_singular: number | null
}

/** Whoever is frozen, has left or can't sign in isn't among them. */
export const onDutyFor = (role: AgentRole) =>
  db.all<OnDuty>(
    `SELECT agents.id, agents.user_id, working_state, offline_time, work_start_time, work_end_time,
       money, simultaneous_singular, lowest_singular, highest_singular
     FROM agents JOIN agent_grants ON agent_id = agents.id AND agent_grants.state = 1
     WHERE agents.state = ${agentStates.onDuty} AND role_id = ? AND NOT EXISTS (SELECT 1 FROM bans
       WHERE bans.user_id = agents.user_id AND barred_from = 'signing in' AND end_time_sealing > ? AND start_time_sealing <= ?)
     ORDER BY agents.id`,
    role,
    now(),
    now(),
  )

const isAway = ({ work_start_time: from, work_end_time: until }: OnDuty) =>
  (!!from && from > today()) || (!!until && until < today())

/** Whoever has gone home or whose period is over does nothing until somebody calls them back. */
const thereFor = (role: AgentRole) => onDutyFor(role).filter((agent) => !agent.working_state && !isAway(agent))
export const isSomebodyThere = (role: AgentRole) => thereFor(role).length > 0
export const isThere = (role: AgentRole, agentId: string | null) => thereFor(role).some(({ id }) => id === agentId)

/** Whoever has gone home for the night or the weekend comes back to what they have begun. */
const isBackSoon = ({ offline_time }: OnDuty) => !!offline_time && afterWorkingDay(offline_time) > now()
export const keepsWork = (role: AgentRole, agentId: string | null) =>
  onDutyFor(role).some((agent) => agent.id === agentId && !isAway(agent) && (!agent.working_state || isBackSoon(agent)))

export const hasColleague = (role: AgentRole, agentId: string | null) => thereFor(role).some(({ id }) => id !== agentId)

const isOver = ({ id }: Caller, role: AgentRole) =>
  onDutyFor(role).some((agent) => agent.user_id === id && isAway(agent))
const begins = ({ id }: Caller, role: AgentRole) =>
  onDutyFor(role).find(({ user_id, work_start_time }) => user_id === id && work_start_time > today())?.work_start_time

/**
 * Whoever's period is over audits only where nobody else would: then all work and entries would stand still. So would
 * those of the only one who is there, which are known by `about`: the owner, and the number that an entry names.
 */
export const mayAudit = (caller: Caller, role: AgentRole, ...about: (string | null | undefined)[]) =>
  !isOver(caller, role) || thereFor(role).every(({ user_id }) => ownOf(user_id).some((own) => about.includes(own)))

export function needAuditor(caller: Caller, role: AgentRole, ...about: (string | null | undefined)[]) {
  if (mayAudit(caller, role, ...about)) return
  const first = begins(caller, role)
  if (first) refuse(`您的客服工作期从${dayInWords(first)}开始，在那之前审核由在岗的客服处理。`)
  refuse('您的客服工作期已结束，审核由在岗的客服处理。需要继续的话，请联系运营人员。')
}

interface Load {
  /** How many wait for the agent, and how many were given to them today. */
  open: number
  today: number
}

const isFull = ({ simultaneous_singular: most, highest_singular: aDay }: OnDuty, load: Load) =>
  (most !== null && load.open >= most) || (aDay !== null && load.today >= aDay)

/** The lower, the sooner; what stands first decides. Where all are away or full, somebody gets the work all the same. */
const rank = (agent: OnDuty, load: Load) => [
  Number(isAway(agent)),
  Number(isFull(agent, load)),
  agent.working_state,
  Number(load.today >= (agent.lowest_singular ?? 0)),
  load.open,
]

export function nextAgent(role: AgentRole, notThese: string[], loadOf: (agentId: string) => Load) {
  const [next] = onDutyFor(role)
    .filter(({ user_id }) => !notThese.includes(user_id))
    .map(({ id, ...agent }) => ({ id, rank: rank({ id, ...agent }, loadOf(id)) }))
    .sort((one, other) => one.rank.map((place, at) => place - other.rank[at]!).find(Boolean) ?? 0)
  return next?.id ?? null
}

const servedToday = (agentId: string, role: AgentRole) =>
  db.one<{ count: number }>(
    'SELECT count(*) AS count FROM services WHERE agent_id = ? AND role_id = ? AND create_time >= ?',
    agentId,
    role,
    today(),
  )!.count

const everything = '*'

/**
 * Audits are a queue that agents share: whoever is away, or has done their part of the day, leaves it to those who are
 * free. Goes into `isShared` of what the queue holds.
 */
export function shareOf(caller: Caller, role: AgentRole) {
  const { id } = caller
  const agents = onDutyFor(role).filter(({ working_state, user_id }) => !working_state || user_id === id)
  const onlyHelps = isOver(caller, role)
  const free = agents.filter(
    (agent) => !isAway(agent) && (onlyHelps || !isFull(agent, { open: 0, today: servedToday(agent.id, role) })),
  )
  if (!free.length || free.some(({ user_id }) => user_id === id)) return JSON.stringify([everything])
  // Nobody decides about their own work, so that of the only one who is free is for the others.
  return JSON.stringify(free.length === 1 ? ownOf(free[0]!.user_id) : [])
}
export const isShared = (...owners: string[]) => isAmong(`'${everything}'`, ...owners)

/**
 * An agent has served somebody, and earns the commission of the role: once a day for each person, and for no more people
 * than operations have set. A merchant can submit and cancel work all day long, which costs nothing.
 */
export function served(caller: Caller, role: AgentRole, about: string, userId: string) {
  const agent = onDutyFor(role).find(({ user_id }) => user_id === caller.id)
  const isNewToday = `INSERT INTO services VALUES (?, ?, ?, ?)
    ON CONFLICT DO UPDATE SET create_time = excluded.create_time WHERE create_time < ?`
  if (!agent || !db.run(isNewToday, agent.id, role, about, now(), today())) return
  if (!agent.money) return
  const [count, most] = [servedToday(agent.id, role), agent.highest_singular ?? Infinity]
  if (count > most) return
  const keyOf = (person: string) => `service ${agent.id} ${role} ${today()} ${person}`
  if (!accountsOfPerson(userId).some((one) => booked('earn by service', keyOf(one)).length))
    earn({ key: keyOf(userId), cents: agent.money, user: caller.id, by: 'service', title: `${roleNames[role]}收益` })
  if (count === most) tellFull(caller, role, most)
}

/** Whether an agent, by the id of their user, has decided in this role about what stands in a column. */
export const wasServed = (column: string, role: AgentRole) =>
  `${column} IN (SELECT about FROM services JOIN agents ON agents.id = agent_id
     WHERE agents.user_id = ? AND role_id = '${role}')`

const tellFull = ({ id }: Caller, role: AgentRole, most: number) =>
  notifyUser(id, {
    kind: messageKinds.user,
    title: '今天的接待量已满',
    content: `您今天的${roleNames[role]}已达到每日接待上限${most}人，继续处理不再计算佣金。需要提高上限的话，请联系运营人员。`,
  })
