/*
 * Plays the duty of agents against one running backend: who is given a work order, who sees and
 * may audit the queue, and what that earns. Agents are hired and orders filed through the
 * endpoints, while direct SQL forces some states and reads who holds what. Agents, limits, working
 * states and orders stay from one test to the next, so the order of the tests matters. A test that
 * moves the clock puts it back at its end, or later periods and daily counts would be reckoned
 * from another day.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { disputeKinds, type DisputeKind } from '../../../contract/disputes/complaints'
import { agentRoles, roleText, type RoleGrant } from '../../../contract/people/agents'
import { roleNames, roles } from '../../../contract/people/roles'
import { after, before, now, today } from '../../core/clock'
import { db } from '../../core/database'
import { holdings } from '../../core/ledger'
import { form, playedWork } from '../../testing/playedWork'
import { taskIds } from '../../seeds/tasks'
import { letSamplesRest, newIntention, people, startBackend } from '../../testing'
import { findOrder } from '../disputes/workOrders'
import { findTake } from '../tasks/takes'

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

const { agent: operator, newcomer, partner, almost, talent, merchant } = people
type Person = { id: string }
/**
 * A date relative to the backend's clock: `day(-1)` is yesterday, `day(9)` nine days ahead. It
 * moves along when a test moves the clock.
 */
const day = (ahead: number) => (ahead < 0 ? before(`${-ahead}d`) : after(`${ahead}d`)).slice(0, 10)

/** Operations make somebody an agent with one role, or change what the agent may do. */
async function hire(user: Person, role: string, limits: Partial<RoleGrant> = {}, until = day(9)) {
  const none = { money: '', simultaneous_singular: '', lowest_singular: '', highest_singular: '' }
  // The form carries all roles, with only the chosen one switched on. `limits` is spread last, so
  // it wins over the blanks, and what a test leaves out is sent blank.
  const permission_list = agentRoles.map((role_id): RoleGrant => {
    const grant = { role_id, role_name: roleNames[role_id], ...none }
    return role_id === role ? { ...grant, state: '1', ...limits } : { ...grant, state: '' }
  })
  // Somebody hired before is edited under their agent id; an empty id stands for a new agent. So a
  // second `hire` replaces the limits of the first.
  const known = db.one<{ id: string }>('SELECT id FROM agents WHERE user_id = ?', user.id)?.id
  const saved = await backend.call(operator, 'POST /customer/service/edit', {
    id: known ?? '',
    user_id: user.id,
    work_start_time: day(-9),
    work_end_time: until,
    state: 0,
    customer_service_role: roleText(permission_list),
    permission_list,
  })
  expect(saved).toMatchObject({ success: true })
}

/**
 * An order names the agent, not their user, hence the join. An order that nobody holds gives no
 * row and throws here, which fails the test.
 */
const holderOf = (orderId: string) =>
  db.one<Person>(
    'SELECT agents.user_id AS id FROM complaints JOIN agents ON agents.id = customer_service_id WHERE complaints.id = ?',
    orderId,
  )!.id

async function file(task_id: string, delivery_type: DisputeKind, who: Person = talent) {
  const sent = {
    user_id: '',
    complaint_id: '',
    reason_for_complaint: '私下交易',
    picture: '',
    type: 0,
    explain: '加微信',
  }
  const { result } = await backend.call(who, 'POST /complaints/saveComplaint', {
    ...sent,
    task_id,
    delivery_type,
  })
  return result.id!
}

/** Who is given a new report. */
const report = async (task_id: string) => holderOf(await file(task_id, disputeKinds.report))

test('new work orders go by the agents’ limits and periods, and never to nobody', async () => {
  await backend.call(operator, 'POST /customer/service/working/state/edit', { id: '', working_state: 1 })
  await hire(newcomer, roles.reports, { simultaneous_singular: '1' })
  await hire(partner, roles.reports, {}, day(-1))
  // The newcomer is there and free. With one report open against a limit of 1 they are full, and
  // being full weighs more in `rank` than having gone home, so the next goes to the operator.
  expect(await report(taskIds.visit)).toBe(newcomer.id)
  expect(await report(taskIds.film)).toBe(operator.id)

  // Now only the day counts: the newcomer has had one report, the next makes two, and 2 >= 2 is
  // full. Just after midnight the count starts from zero again.
  await hire(newcomer, roles.reports, { highest_singular: '2' })
  expect(await report(taskIds.note)).toBe(newcomer.id)
  expect(await report(taskIds.unboxing)).toBe(operator.id)
  await backend.operate('POST clock', { now: `${day(1)} 00:00:01` })
  expect(await report(taskIds.announcement)).toBe(newcomer.id)

  // All are full: whoever is there and has the least to do.
  db.run('UPDATE agent_grants SET simultaneous_singular = 0')
  // Hired after the update, so they need their own 0. Unlike null, 0 is a limit: `open >= 0` holds
  // even without work. They tie with the newcomer on all else, and having fewer open reports
  // decides.
  await hire(almost, roles.reports, { simultaneous_singular: '0' })
  expect(await report(taskIds.poster)).toBe(almost.id)
  await backend.operate('POST clock', { reset: true })
})

test('whoever serves somebody earns the commission of the role, once', async () => {
  const { publish } = playedWork(() => backend)
  const submit = async () =>
    (await backend.call(merchant, 'POST /task/info/save', { ...form({}), intention_key: newIntention() })).result
  const submitAgain = (id: string) =>
    backend.call(merchant, 'POST /task/info/update', { ...form({}), id, intention_key: newIntention() })
  await hire(newcomer, roles.taskAudit, { money: '0.8', highest_singular: '1' })
  const figures = async () => {
    const agent = { customer_service_id: '' }
    return (await backend.call(newcomer, 'GET /customer/service/anticipatedRevenue', agent)).result
  }
  const queue = async (who: Person) => {
    const sent = { pageNo: 1, pageSize: 50, state: '0' as const, search: '', customer_service_id: '' }
    return (await backend.call(who, 'POST /customer/service/task/list', sent)).result.total
  }
  expect(await figures()).toEqual({ incomes: '0.00', predictMonet: '0.00' })
  expect(await queue(newcomer)).toBeGreaterThan(1)

  const reject = { version: 1, task_status: '10', review_remarks: '请写明时间' } as const
  const check = (id: string, version = 1) =>
    backend.call(newcomer, 'POST /customer/service/task/check', { id, ...reject, version })
  // The calls run in this order: the first decides the work, so the second with the same version
  // fails and must not earn a second 0.80.
  expect([(await check(taskIds.survey)).success, (await check(taskIds.survey)).success]).toEqual([true, false])
  expect(await figures()).toEqual({ incomes: '0.00', predictMonet: '0.80' })
  const { records } = (
    await backend.call(newcomer, 'GET /task/capital/userBillPage', {
      pageNo: 1,
      pageSize: 9,
      time: today().slice(0, 7),
      code: 'WDSZMX',
      underway: 0,
    })
  ).result
  expect(records[0]).toMatchObject({ business_name: '任务审核收益', amount: '0.80', way: '客服审核收入' })

  // The day's part is done, so the others see to the rest as long as one of them is there.
  await backend.call(operator, 'POST /customer/service/working/state/edit', { id: '', working_state: 0 })
  // The first test left 0 on the existing grants. `shareOf` asks `isFull` with `open: 0`, so 0 >=
  // 0 would make the operator full, nobody would be free, and the newcomer would still see the
  // whole queue.
  db.run(
    'UPDATE agent_grants SET simultaneous_singular = NULL WHERE agent_id = (SELECT id FROM agents WHERE user_id = ?)',
    operator.id,
  )
  // The newcomer has served 1 of 1 and the operator is free, so only the operator's own work would
  // be left to the newcomer.
  expect(await queue(newcomer)).toBe(0)
  expect(await queue(operator)).toBeGreaterThan(0)
  await backend.call(operator, 'POST /customer/service/working/state/edit', { id: '', working_state: 1 })
  expect(await queue(newcomer)).toBeGreaterThan(0)
  // Together with a merchant who submits and cancels, an agent could earn without end.
  expect((await check(await submit())).success).toBe(true)
  expect(await figures()).toEqual({ incomes: '0.00', predictMonet: '0.80' })
  // Nor does it bring more where they may serve many: it is one person, until tomorrow.
  await hire(newcomer, roles.taskAudit, { money: '0.8' })
  // In cents, so a commission of 0.8 shows up as 80.
  const earned = () => holdings('wallet', newcomer.id).available
  const before = earned()
  const known = await submit()
  await check(known)
  expect(earned() - before).toBe(0)
  await backend.operate('POST clock', { now: `${day(1)} 00:00:01` })
  // The booking key holds the day and the person, not the work. On the new day the merchant counts
  // once more, and the second work checked that day adds nothing: 80, not 160.
  await submitAgain(known)
  expect((await check(known, 2)).success).toBe(true)
  await check(await submit())
  expect(earned() - before).toBe(80)
  await backend.operate('POST clock', { reset: true })
  await publish()
  expect(await queue(merchant)).toBe(0)
})

test('nobody has a rating before people were asked', async () => {
  const rating = async () => (await backend.call(operator, 'GET /customer/service/favorableRate')).result.scoreAvg
  expect(await rating()).toBeNull()
  await backend.operate(`POST agents/${operator.phone}/rating`, { rate: 98.5 })
  expect(await rating()).toBe(98.5)
})

test('a work order that nobody opens goes to a colleague who is there, and never holds pay for good', async () => {
  const online = (who: Person, working_state: 0 | 1) =>
    backend.call(who, 'POST /customer/service/working/state/edit', { id: '', working_state })
  await hire(newcomer, roles.complaints)
  // A daily minimum puts an agent first until it is reached: 0 >= 5 is false and ranks 0, while
  // the newcomer without a minimum ranks 1.
  await hire(almost, roles.complaints, { lowest_singular: '5' })
  const id = await file(taskIds.unboxing, disputeKinds.complaint)
  expect(holderOf(id)).toBe(almost.id)
  await backend.operate('POST clock', { advance: '73h' })
  await backend.call(almost, 'POST /mine/user/info')
  expect(holderOf(id)).toBe(newcomer.id)

  // Whoever has opened it keeps it, as long as they are there.
  const state = () => backend.call(newcomer, 'GET /complaints/taskComplaintFormInfo', { complaint_form_id: id })
  await backend.call(newcomer, 'POST /complaints/taskComplaintFormUpdateStatus', { id, complaint_status: 20 })
  await backend.operate('POST clock', { advance: '73h' })
  // The request has to come before `holderOf`, which reads the database directly.
  expect([(await state()).result.complaint_status, holderOf(id)]).toEqual([20, newcomer.id])
  // Also over night.
  await online(newcomer, 1)
  // Makes the order due without moving the clock. The newcomer has only just gone offline, so
  // `isBackSoon` still holds and they keep it; 73 hours later it no longer does, and the order
  // goes on unopened, with status 10.
  db.update('complaints', id, { due_time: now() })
  await backend.call(almost, 'POST /mine/user/info')
  expect(holderOf(id)).toBe(newcomer.id)
  await backend.operate('POST clock', { advance: '73h' })
  await backend.call(almost, 'POST /mine/user/info')
  expect([findOrder(id)!.complaint_status, holderOf(id)]).toEqual([10, almost.id])

  await online(almost, 1)
  const held = () => findTake(findOrder(id)!.take_id!)!.former_status !== null
  expect(held()).toBe(true)
  letSamplesRest()
  await backend.operate('POST clock', { advance: '30d' })
  await backend.call(almost, 'POST /mine/user/info')
  // The hold on the take ends although the order itself is still undecided.
  expect([held(), findOrder(id)!.end_time]).toEqual([false, null])
  await backend.operate('POST clock', { reset: true })
})

test('whoever’s period is over audits only while no colleague is there', async () => {
  await backend.operate('POST clock', { reset: true })
  db.run('UPDATE agents SET working_state = 1')
  // The work needn't exist: the tests only look whether the message is the refusal about the
  // working period or something else.
  const audit = async (id = 'no such work') =>
    (
      await backend.call(almost, 'POST /customer/service/task/check', {
        id,
        version: 1,
        task_status: '20',
      })
    ).message
  await hire(almost, roles.taskAudit, {}, day(-1))
  // Everybody has gone home, and `every` on an empty list is true, so even an agent whose period
  // is over may audit. The shorter text rules out both refusals, for periods not begun and for
  // those over.
  expect(await audit()).not.toContain('工作期')
  await hire(partner, roles.taskAudit)
  db.run('UPDATE agents SET working_state = 0 WHERE user_id = ?', partner.id)
  expect(await audit()).toContain('工作期已结束')
  // Whoever is there alone can't audit their own work.
  await hire(merchant, roles.taskAudit)
  // The comparison gives 1 for everybody but the merchant, who alone is there. Their own work
  // `visit` is then open to the agent whose period is over, while other work is left to the
  // merchant.
  db.run('UPDATE agents SET working_state = (user_id <> ?)', merchant.id)
  expect([await audit(), await audit(taskIds.visit)]).toEqual([
    expect.stringContaining('工作期已结束'),
    expect.not.stringContaining('工作期已结束'),
  ])
  // With a running period it no longer matters who else is there.
  await hire(almost, roles.taskAudit)
  expect(await audit()).not.toContain('工作期')
})
