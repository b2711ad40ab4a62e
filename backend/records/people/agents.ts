/*
 * Lets operations staff find users, make them agents and change their period, state and rights,
 * and reminds both sides when a period runs out. A save reads and checks the whole form first,
 * then writes, notes the act and tells the agent what has changed. Grants pass between form and
 * database through a pair of conversions, in which an empty field is null and money is kept in
 * cents. An operator command outside these forms gives or takes the operations role itself.
 */
import {
  agentCommission,
  agentRoles,
  agentStates,
  type Agent,
  type AgentOrUser,
  type AgentRole,
  type RoleGrant,
} from '../../../contract/people/agents'
import { messageKinds } from '../../../contract/messages'
import { searchedPerson } from '../../../contract/numbers'
import { roleNames, roles } from '../../../contract/people/roles'
import { isOneOf } from '../../../contract/states'
import type { Caller } from '../../core/caller'
import { centsOf, yuan } from '../../core/cents'
import { after, isDay, today } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { operator } from '../../core/operator'
import { containing, fields, list, page, pageOf, text, whole } from '../../core/read'
import { needSameVersion } from '../../core/sameVersion'
import { dayInWords, daysInWords, notifyUser } from '../messages/notifications'
import { standingCard } from '../messages/processingCards'
import { createAgent, employ, grantsOf, rolesText, type Employment, type Grant } from './customerService'
import { isSamePerson } from './samePerson'
import { noteAct, theOperator } from './staffActs'
import { grantRole, hasLeft, isStillThere, needUser, revokeRole, shownPhone } from './users'
import { pathOf } from '../messages/pagePaths'

/** How the operations staff make users agents of customer service, and change what these may do. */

const columns = `agents.id, agents.version, user_id, job_id, state, working_state, work_start_time, work_end_time,
  realname AS name, ${shownPhone()} AS mobile_phone_number`
type Row = Omit<Agent, 'customer_service_role'>
/**
 * The roles aren't among the selected columns, so they are added to each row by the agent's id.
 */
const withRoles = (row: Row): Agent => ({ ...row, customer_service_role: rolesText(row.id) })

endpoint('POST /customer/service/list', { for: roles.operations }, (_caller, sent) => {
  const wanted = containing(searchedPerson(text(sent.search)))
  // Nothing here filters out closed accounts, so their agents stay in the list.
  const found = page<Row>(
    sent,
    `SELECT ${columns} FROM agents JOIN users ON users.id = user_id
     WHERE realname LIKE ? ESCAPE '\\' OR phone LIKE ? ESCAPE '\\' OR job_id LIKE ? ESCAPE '\\' ORDER BY state, job_id`,
    wanted,
    wanted,
    wanted,
  )
  return { ...found, records: found.records.map(withRoles) }
})

/** Whoever knows nobody's name or number is looking for many. */
endpoint('POST /customer/service/add/search', { for: roles.operations, most: 20 }, ({ id }, sent) => {
  const first = { pageNo: 1, pageSize: 15 }
  // An empty search would match everybody, so it gets an empty page without asking the database.
  if (!text(sent.search).trim()) return pageOf<AgentOrUser>(first, [])
  const wanted = containing(searchedPerson(text(sent.search)))
  // For users who aren't agents, the user_id of the joined table is null, so the id is taken from
  // users instead. `replace` changes only the first match, which is that column. Those who are
  // agents already come first.
  const found = page<Omit<Row, 'id'> & { id: string | null }>(
    first,
    `SELECT ${columns.replace('user_id', 'users.id AS user_id')}
     FROM users LEFT JOIN agents ON user_id = users.id -- reads all: staff know any part of a name or number
     WHERE users.id <> ? AND ${isStillThere()} AND (realname LIKE ? ESCAPE '\\' OR phone LIKE ? ESCAPE '\\') ORDER BY job_id IS NULL, users.id DESC`,
    id,
    wanted,
    wanted,
  )
  // A null id means that no agent was joined; the empty agent columns are then left out of the
  // reply.
  const records = found.records.map((row): AgentOrUser => {
    const { name, mobile_phone_number, user_id } = row
    return row.id ? withRoles(row as Row) : { name, mobile_phone_number, user_id }
  })
  return { ...found, records }
})

const agentBy = (id: unknown) =>
  db.one<Row>(`SELECT ${columns} FROM agents JOIN users ON users.id = user_id WHERE agents.id = ?`, text(id)) ??
  refuse('没有这位客服。')

/**
 * Keeps null apart from 0: nothing entered gives '', a limit of zero gives '0'. `countIn` reads
 * both back the same way.
 */
const written = (count: number | null) => (count === null ? '' : `${count}`)

/**
 * A role without a stored grant still gets an entry, with empty fields. Testing the type of money
 * lets 0 cents show as an amount and not as empty; 50 cents gives '0.50'.
 */
function grantFor(role_id: AgentRole, grants: Grant[]): RoleGrant {
  const grant = grants.find((one) => one.role_id === role_id)
  return {
    state: written(grant?.state ?? null) as RoleGrant['state'],
    role_id,
    role_name: roleNames[role_id],
    money: typeof grant?.money === 'number' ? yuan(grant.money) : '',
    simultaneous_singular: written(grant?.simultaneous_singular ?? null),
    lowest_singular: written(grant?.lowest_singular ?? null),
    highest_singular: written(grant?.highest_singular ?? null),
  }
}

endpoint('POST /customer/service/info', { for: roles.operations }, (_caller, sent) => {
  const agent = agentBy(sent.id)
  const grants = grantsOf(agent.id)
  // Lists every role, so that the form can send back the complete set that `grantsIn` insists on.
  return { ...withRoles(agent), permission_list: agentRoles.map((role) => grantFor(role, grants)) }
})

const most = 99_999
/**
 * Blank input is null, no limit given. '99999' passes and '100000' is refused; text that is no
 * number becomes -1 and is refused by the same test.
 */
function countIn(value: unknown, name: string) {
  const typed = text(value).trim()
  if (!typed) return null
  const count = whole(typed, -1)
  return count >= 0 && count <= most ? count : refuse(`${name}请填写0到${most}之间的整数。`)
}

/** One that isn't granted earns nothing, whatever stands there. */
function commissionIn(value: unknown, isGranted: boolean) {
  if (!text(value).trim()) return null
  // Runs for roles that aren't granted too, so an unreadable amount is refused there as well; only
  // the upper limit is waived for them.
  const cents = centsOf(value)
  const { most } = agentCommission
  return isGranted && cents > most * 100 ? refuse(`佣金不能超过${most}元/人。`) : cents
}

/** All four have to be there: a form that doesn't know what an agent may do must not take it away. */
function grantsIn(sent: unknown): Grant[] {
  const grants = list(sent).map(fields)
  // Goes by the known roles and not by what was sent: roles unknown here are dropped, and of two
  // entries for one role the first counts.
  return agentRoles.map((role_id) => {
    const grant = grants.find((one) => one.role_id === role_id) ?? refuse('客服的权限没有读取完整，请返回后重试。')
    // Three values are kept: '' stays null, '1' becomes 1 and anything else 0.
    const state = text(grant.state)
    return {
      role_id,
      state: state === '' ? null : Number(state === '1'),
      money: commissionIn(grant.money, state === '1'),
      simultaneous_singular: countIn(grant.simultaneous_singular, '同时最高接待量'),
      lowest_singular: countIn(grant.lowest_singular, '每日接待下限'),
      highest_singular: countIn(grant.highest_singular, '每日接待上限'),
    }
  })
}

function employmentIn(sent: { [Field in keyof Employment]?: unknown }): Employment {
  const [work_start_time, work_end_time] = [text(sent.work_start_time), text(sent.work_end_time)]
  if (!isDay(work_start_time) || !isDay(work_end_time)) refuse('请选择工作开始时间和结束时间！')
  // Compares the days as text, which works because isDay has accepted both. Start and end may be
  // the same day.
  if (work_start_time > work_end_time) refuse('工作开始时间不能大于结束时间！')
  // The fallback is -1 because 0 is a real state, and a missing one must not be taken for it.
  const state = whole(sent.state, -1)
  if (!isOneOf(Object.values(agentStates), state)) refuse('请选择工作状态！')
  return { work_start_time, work_end_time, state }
}

/**
 * Whoever isn't at work gets the message without the link to the service centre.
 */
const tell = (userId: string, title: string, content: string, isAtWork = true) =>
  notifyUser(userId, {
    kind: messageKinds.user,
    title,
    content,
    door: isAtWork ? ['去客服中心', 'customerServiceCenter'] : undefined,
    card: { kind: 'employment', profile_picture: '/static/images/pages_mine/kf.png' },
  })

/** What somebody is trusted with, as they read it. */
function termsOf({ id, work_start_time, work_end_time }: Pick<Agent, 'id' | 'work_start_time' | 'work_end_time'>) {
  const held = grantsOf(id).filter(({ state }) => state === 1)
  // Follows the order of agentRoles and not that of the stored grants, so the same rights give the
  // same text. `tellChange` relies on this when it compares.
  const names = agentRoles.filter((role) => held.some(({ role_id }) => role_id === role)).map((role) => roleNames[role])
  const period = `工作期为${daysInWords(work_start_time, work_end_time)}。`
  // Says only whether anything is paid. Amounts and daily limits aren't in the text, so a change
  // from 0.50 to 0.60 alone sends no message.
  const isPaid = held.some(({ money }) => money)
  return `负责${names.join('、') || '的工作待安排'}，${period}${isPaid ? '佣金按人计算，同一人每天计一次。' : ''}`
}

/** Agents hear what has changed for them, and not that somebody has looked at the form. */
function tellChange(before: { state: number; terms: string }, agent: Row) {
  // Back on duty is told first, then changed terms while on duty. After the silent return only a
  // new state off duty is left: a pause, or the end, which also covers somebody who was paused
  // before.
  const [isAtWork, was] = [agent.state === agentStates.onDuty, before.state === agentStates.onDuty]
  const terms = termsOf(agent)
  if (isAtWork && !was) tell(agent.user_id, '您的客服工作已恢复', `您可以继续处理工单。${terms}`)
  else if (isAtWork && terms !== before.terms) tell(agent.user_id, '您的客服工作有调整', terms)
  else if (before.state === agent.state || isAtWork) return
  else if (agent.state === agentStates.frozen)
    tell(agent.user_id, '您的客服工作已暂停', '暂停期间由其他客服处理您的工单，恢复后会通知您。', false)
  else tell(agent.user_id, '您的客服工作已结束', '感谢您的付出。您的工单已转给其他客服，已有的收益不受影响。', false)
}

function newAgent(caller: Caller, userId: string) {
  if (isSamePerson(userId, caller.id)) refuse('不能把自己设为客服，请由其他运营人员操作。')
  if (!db.one('SELECT id FROM users WHERE id = ?', userId)) refuse('没有找到该用户，请返回后重试。')
  if (db.one('SELECT id FROM agents WHERE user_id = ?', userId)) refuse('该用户已经是客服，请在客服列表中修改。')
  return userId
}

// Reminds an agent on duty of their own period. An empty end is left out by the query, as it would
// sort before every day and be shown as over.
standingCard('agentEnd', ({ id }) => {
  const agent = db.one<{ end: string }>(
    `SELECT work_end_time AS end FROM agents WHERE user_id = ? AND state = ${agentStates.onDuty} AND work_end_time <> ''`,
    id,
  )
  // On the 1st, an end on the 8th gives a card and one on the 9th doesn't. The last day itself
  // still counts as ending soon, and a period already over keeps its card.
  if (!agent || agent.end > after('7d').slice(0, 10)) return
  const isOver = agent.end < today()
  return {
    about: `${isOver ? 'over' : 'soon'} ${agent.end}`,
    profile_picture: '/static/images/pages_mine/kf.png',
    title: isOver ? '您的客服工作期已结束' : '您的客服工作期即将结束',
    task_content: isOver
      ? `工作期到${dayInWords(agent.end)}为止，新的工作会分配给其他客服。需要继续的话，请联系运营人员延长。`
      : `工作期到${dayInWords(agent.end)}为止，请处理完手上的工单。需要继续的话，请联系运营人员延长。`,
    result_verification_method: '1',
  }
})

/** Only operations can let somebody go on. */
standingCard('agentsEnd', ({ id, roles: held }) => {
  if (!held.includes(roles.operations)) return
  // Both bounds are included, so ends from today to seven days ahead are listed, but none that
  // have passed. The reader's own period is left out, since nobody may change their own record.
  const ending = db.all<{ id: string; job_id: string; name: string; end: string }>(
    `SELECT agents.id, job_id, realname AS name, work_end_time AS end FROM agents JOIN users ON users.id = user_id
     WHERE state = ${agentStates.onDuty} AND user_id <> ? AND work_end_time BETWEEN ? AND ? ORDER BY work_end_time`,
    id,
    today(),
    after('7d').slice(0, 10),
  )
  return ending.map(({ id: agent, job_id, name, end }) => ({
    about: `${agent} ${end}`,
    profile_picture: '/static/images/pages_mine/kf.png',
    title: '有客服的工作期即将结束',
    task_content: `${name}（${job_id}）的工作期到${dayInWords(end)}为止。需要继续的话，请在客服管理中延长。`,
    button_name: '去安排',
    button_path: pathOf(['authorityManagement', { id: agent }]),
    result_verification_method: '1',
  }))
})

endpoint('POST /customer/service/edit', { for: roles.operations }, (caller, sent) => {
  // Both halves of the form are read before anything is written, so a refusal in either leaves the
  // records as they were.
  const [employment, grants] = [employmentIn(sent), grantsIn(sent.permission_list)]
  if (!text(sent.id)) {
    const userId = newAgent(caller, text(sent.user_id))
    // Read back from the database for the job number, which the form doesn't supply.
    const agent = agentBy(createAgent(userId, employment, grants))
    noteAct(caller.id, userId, 'rights', { ...employment, grants })
    if (agent.state === agentStates.onDuty)
      tell(userId, '您已成为平台客服', `工号${agent.job_id}，${termsOf(agent)}请在客服中心处理分配给您的工作。`)
    return null
  }
  const agent = agentBy(sent.id)
  if (isSamePerson(agent.user_id, caller.id)) refuse('不能修改自己的权限，请由其他运营人员操作。')
  if (hasLeft(agent.user_id)) refuse('该客服已注销账号，不能再修改。')
  needSameVersion(agent, sent, '其他人员已修改这位客服的资料，请核对最新内容后再保存。')
  // Has to be taken before `employ`: the terms are read from the stored grants, and afterwards
  // there would be no difference to tell.
  const before = { state: agent.state, terms: termsOf(agent) }
  employ(agent.id, employment, grants)
  // Makes forms opened before this save out of date, so that their later saves are refused.
  db.update('agents', agent.id, { version: agent.version + 1 })
  noteAct(caller.id, agent.user_id, 'rights', { ...employment, grants })
  // The agent is read again, because `agent` still holds the row from before the change.
  tellChange(before, agentBy(agent.id))
  return null
})

operator(
  'POST operations/PHONE',
  'Makes a user senior staff, who run the platform and decide what agents propose: {"ends": true} takes it back.',
  ({ PHONE, ends }) => {
    const { id } = needUser(PHONE)
    // Noted before the role is touched, so the command leaves a note even when it changes nothing.
    // Only a literal true takes the role back; any other value of `ends` grants it.
    noteAct(theOperator, id, 'operations', { ends: ends === true })
    if (ends === true) return void revokeRole(id, roles.operations)
    // When grantRole reports nothing granted, the user gets no message.
    if (!grantRole(id, roles.operations)) return
    notifyUser(id, {
      kind: messageKinds.user,
      title: '您已成为运营人员',
      content: '您可以在“我的”页面进入运营中心，管理客服，并对投诉和申诉作出最终决定。',
      door: ['去运营中心', 'customerServiceManagementOperation'],
    })
  },
)
