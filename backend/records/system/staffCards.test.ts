/*
 * Follows staff through hiring, suspension and the end of their period, and reads after each step
 * which cards stand on their message tab. Helpers save an agent with all roles and fetch the
 * cards. Both tests share one back end with its clock and data, so the first puts the clock back
 * when it is done.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { disputeKinds } from '../../../contract/disputes/complaints'
import { agentRoles, agentStates, roleText, type AgentState } from '../../../contract/people/agents'
import { roleNames } from '../../../contract/people/roles'
import { after, now } from '../../core/clock'
import { db } from '../../core/database'
import { taskIds } from '../../seeds/tasks'
import { people, startBackend } from '../../testing'

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

const { agent: operator, newcomer, talent, merchant, senior } = people
type Person = { id: string }
/**
 * The date part of a time that many days ahead on the back end's own clock, so it moves along when
 * a test advances that.
 */
const day = (ahead: number) => after(`${ahead}d`).slice(0, 10)

/** What stands open on somebody's message tab. */
const told = (who: Person) => backend.openCards(who)

/**
 * Saves the whole agent each time, with every role. Without an id in the changes it is used to
 * take the newcomer on; later calls pass the agent's id to change that record. The default end is
 * worked out anew at each call, 20 days from then.
 */
async function employ(changes: { id?: string; state?: AgentState }, until = day(20)) {
  const permission_list = agentRoles.map((role_id) => ({
    role_id,
    role_name: roleNames[role_id],
    state: '1' as const,
    money: '0.5',
    simultaneous_singular: '',
    lowest_singular: '99',
    highest_singular: '',
  }))
  const sent = { id: '', user_id: newcomer.id, state: agentStates.onDuty, ...changes, permission_list }
  const period = { work_start_time: day(0), work_end_time: until }
  // Derived from the same list that is sent, so the text and the permissions agree.
  const customer_service_role = roleText(permission_list)
  const saved = await backend.call(operator, 'POST /customer/service/edit', {
    ...sent,
    ...period,
    customer_service_role,
  })
  expect(saved).toMatchObject({ success: true })
}

test('a new agent hears of their work and its end, and operations of work that nobody is there for', async () => {
  const offline = { id: '', working_state: 1 } as const
  await backend.call(operator, 'POST /customer/service/working/state/edit', offline)
  await employ({})
  expect(await told(newcomer)).toContain('您已成为平台客服')

  const report = {
    user_id: '',
    complaint_id: '',
    reason_for_complaint: '私下交易',
    picture: '',
    type: 0,
    explain: '加微信',
  }
  const about = { task_id: taskIds.visit, delivery_type: disputeKinds.report }
  await backend.call(talent, 'POST /complaints/saveComplaint', { ...report, ...about })
  expect(await told(newcomer)).toContain('有1个工单等您处理')

  // The edits that follow need the id of the agent record, which is not the user's id.
  const agent = (await backend.call(newcomer, 'POST /customer/service/basics/info')).result as { id: string }
  await employ({ id: agent.id, state: agentStates.frozen })
  expect(await told(newcomer)).toContain('您的客服工作已暂停')
  await employ({ id: agent.id })
  expect(await told(newcomer)).toContain('您的客服工作已恢复')

  // The period lasts 20 days: after 14 there are 6 left and the end is announced, after 28 it is 8
  // days over.
  await backend.operate('POST clock', { advance: '14d' })
  expect(await told(newcomer)).toContain('您的客服工作期即将结束')
  expect((await told(senior)).join()).not.toContain('没有客服在岗')
  await backend.operate('POST clock', { advance: '14d' })
  expect(await told(newcomer)).toContain('您的客服工作期已结束')
  // The talent's report has now waited far longer than a day with nobody on duty, so the senior is
  // sent to the tab of agents.
  const [arrange] = await backend.cards(senior, '没有客服在岗')
  expect(arrange!.button_path).toContain('tab=1')
  await backend.operate('POST clock', { reset: true })
})

test('an operator appoints senior staff, who find what waits for their decision', async () => {
  // Whether the list of agents may be read serves as the test for being an operator.
  const may = async () =>
    (await backend.call(merchant, 'POST /customer/service/list', { pageNo: 1, pageSize: 9, search: '' })).success
  expect(await may()).toBe(false)
  await backend.operate(`POST operations/${merchant.phone}`)
  expect([await may(), await told(merchant)]).toEqual([true, expect.arrayContaining(['您已成为运营人员'])])
  await backend.operate(`POST operations/${merchant.phone}`, { ends: true })
  expect(await may()).toBe(false)
  // The link tells which list the card opens: 0 for appeals, which go first, and 1 for complaints.
  const toDecide = async () => (await backend.cards(senior, '投诉或申诉等您决定'))[0]!.button_path
  expect(await toDecide()).toContain('index=0')
  // Ends the appeals straight in the database, so that complaints are what is left to decide.
  db.run(`UPDATE complaints SET end_time = ? WHERE delivery_type = ${disputeKinds.appeal}`, now())
  await backend.operate('POST clock', { advance: '2m' })
  expect(await toDecide()).toContain('index=1')
})
