/*
 * Drives a running backend as an operator, through hiring and changing agents and through banning
 * accounts, and checks both the replies and what the database then holds. The helpers build a
 * complete form, save it and find the person again. All tests share one backend, so a changed
 * account phone or clock is put back before the next test relies on it.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { agentRoles, roleText, agentStates, type RoleGrant } from '../../../contract/people/agents'
import { roleNames, roles } from '../../../contract/people/roles'
import { after, before } from '../../core/clock'
import { db } from '../../core/database'
import { people, startBackend } from '../../testing'
import { phoneOfNobody, rolesOf } from './users'

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

const { agent: operator, newcomer, merchant, talent } = people
/**
 * Gives a day relative to now: day(-1) asks before('1d'), day(2) asks after('2d'), and the first
 * ten characters are the date without the time.
 */
const day = (ahead: number) => (ahead < 0 ? before(`${-ahead}d`) : after(`${ahead}d`)).slice(0, 10)
const search = { pageNo: 1, pageSize: 15, search: '' }

/**
 * Every role gets an entry, granted or not, because the backend refuses an incomplete list. '0.5'
 * and the empty lower limit are there to show how they come back.
 */
const grants = (...held: string[]): RoleGrant[] =>
  agentRoles.map((role_id) => ({
    role_id,
    role_name: roleNames[role_id],
    state: held.includes(role_id) ? '1' : '',
    money: '0.5',
    simultaneous_singular: '10',
    lowest_singular: '',
    highest_singular: '100',
  }))
/**
 * Without changes the id is empty, which the backend takes as adding an agent. The changes are
 * spread last, so they win over the defaults.
 */
const employment = (permission_list: RoleGrant[], changes = {}) => ({
  id: '',
  work_start_time: day(0),
  work_end_time: day(90),
  state: agentStates.onDuty,
  customer_service_role: roleText(permission_list),
  permission_list,
  ...changes,
})
const save = (permission_list: RoleGrant[], changes: object) =>
  backend.call(operator, 'POST /customer/service/edit', employment(permission_list, changes))
/**
 * Takes the first hit only. The search leaves out the operator who asks, so it can't be used to
 * find their own record.
 */
const find = async (name: string) =>
  (await backend.call(operator, 'POST /customer/service/add/search', { ...search, search: name })).result.records[0]!

test('a user becomes an agent once, and has the roles only while on duty', async () => {
  const user_id = newcomer.id
  // Exactly these three fields: somebody who isn't an agent yet comes back without id, job number
  // or roles.
  expect(await find(newcomer.realname)).toEqual({
    name: newcomer.realname,
    mobile_phone_number: newcomer.phone,
    user_id,
  })
  expect((await save(grants(roles.taskAudit), { user_id })).success).toBe(true)
  expect(rolesOf(user_id)).toEqual([roles.taskAudit])
  const { id, job_id, customer_service_role } = await find(newcomer.realname)
  expect([job_id, customer_service_role]).toEqual(['KF0019', `${roles.taskAudit},`])

  // The search page may still offer to add somebody who has just been added.
  expect((await save(grants(), { user_id })).message).toContain('已经是客服')
  // The refused form granted nothing, so this shows that it didn't take away the role held before.
  expect(rolesOf(user_id)).toEqual([roles.taskAudit])

  const { permission_list } = (await backend.call(operator, 'POST /customer/service/info', { id: id! })).result
  // Index 1 has to be the place of taskAudit in agentRoles, the only role granted above. '0.5' was
  // stored as 50 cents and returns as '0.50'.
  expect(permission_list[1]).toMatchObject({ state: '1', money: '0.50', lowest_singular: '', highest_singular: '100' })
  // Roles are held only in state 0. The text of granted roles stays the same throughout, which is
  // why returning to 0 gives the role back. These saves send no version and still pass.
  for (const [state, held] of [
    [1, []],
    [0, [roles.taskAudit]],
    [2, []],
  ] as const) {
    expect((await save(permission_list, { id, state })).success).toBe(true)
    expect(rolesOf(user_id)).toEqual(held)
    expect((await find(newcomer.realname)).customer_service_role).toBe(`${roles.taskAudit},`)
  }

  // Two of the staff have opened the agent, and one lets them go.
  const { version } = await find(newcomer.realname)
  // The first save raises the version, so the second one, sent with the same number, is out of
  // date. Without that refusal its state 0 would put the agent back on duty.
  expect(await save(permission_list, { id, version, state: 2 })).toMatchObject({ success: true })
  expect((await save(permission_list, { id, version, state: 0 })).message).toContain('其他人员已修改')
  expect(rolesOf(user_id)).toEqual([])

  // Work would be given to nobody.
  db.update('users', user_id, { phone: phoneOfNobody(user_id) })
  // The placeholder phone is what makes the account count as closed; the real one is put back
  // right after.
  expect((await save(permission_list, { id, state: 0 })).message).toContain('已注销')
  db.update('users', user_id, { phone: newcomer.phone })
})

test('what would harm an agent’s record is refused with a reason', async () => {
  const { id } = await find('罗佳')
  const before = (await backend.call(operator, 'POST /customer/service/info', { id: id! })).result
  // The operator is an agent too, and the list, unlike the search for adding, does show their own
  // record.
  const own = (await backend.call(operator, 'POST /customer/service/list', { ...search, search: operator.phone }))
    .result.records[0]!
  const all = grants(...agentRoles)
  const paid = (money: string) => [{ ...all[0]!, money }, ...all.slice(1)]
  // Each case spoils one thing in an otherwise valid form. '50.01' is 5001 cents, one more than
  // the 5000 allowed.
  for (const [permissions, changes, reason] of [
    [[], { id }, '没有读取完整'],
    [all, { id, work_end_time: day(-1) }, '不能大于'],
    [all, { id, work_start_time: '' }, '请选择工作开始时间'],
    [all, { id, state: 7 }, '请选择工作状态'],
    [paid('一元'), { id }, '正确的金额'],
    [paid('50.01'), { id }, '不能超过50元'],
    [all, { id: own.id }, '不能修改自己'],
    [all, { user_id: operator.id }, '不能把自己'],
  ] as const) {
    expect((await save([...permissions], changes)).message).toContain(reason)
  }
  // None of the refusals may have saved part of a form, so the whole record has to equal what was
  // read at the start.
  expect((await backend.call(operator, 'POST /customer/service/info', { id: id! })).result).toEqual(before)
  // Turned away for lacking the operations role, so it is the code that is checked here and not a
  // message.
  expect(
    (await backend.call(merchant, 'POST /customer/service/edit', employment(all, { user_id: merchant.id }))).code,
  ).toBe(403)
})

test('an account is banned for whole days, each by what it does', async () => {
  const ban = {
    id: merchant.id,
    state: 1,
    start_time_sealing: day(1),
    end_time_sealing: day(2),
    reason_for_suspension: '私下交易',
  } as const
  const edit = (kind: 'user' | 'merchant', sent: object) =>
    backend.call(operator, `POST /operation/${kind}/state/edit`, { ...ban, ...sent })
  // Each case overrides part of a valid ban that runs from tomorrow to the day after. The last two
  // are refused for who is to be banned: the operator themselves, and somebody else of the
  // operations staff.
  for (const [sent, reason] of [
    [{ end_time_sealing: day(0) }, '不能早于'],
    [{ start_time_sealing: day(-3), end_time_sealing: day(-1) }, '已过'],
    [{ end_time_sealing: '' }, '请选择时间'],
    [{ reason_for_suspension: ' ' }, '请输入原因'],
    [{ id: operator.id }, '自己'],
    [{ id: people.senior.id }, '运营人员'],
  ] as const) {
    expect((await edit('user', sent)).message).toContain(reason)
  }

  // Returns the bar on signing in, the merchant's own state and the bar on publishing. Only the
  // last should move, since a bar on publishing must leave the other two alone.
  const stands = async () => {
    const [user] = (await backend.call(operator, 'POST /operation/user/search', { search: merchant.phone })).result
    const record = (await backend.call(merchant, 'POST /task/getMerchantInfoById')).result
    return [user!.state, record!.state, record!.sealing_state]
  }
  expect((await edit('merchant', {})).success).toBe(true)
  // The ban has been saved but begins tomorrow, so nothing is barred yet.
  expect(await stands()).toEqual([0, 2, 0])
  // One minute before the last day ends, the ban must still hold, as it runs to 23:59:59.
  await backend.operate('POST clock', { now: `${day(2)} 23:59:00` })
  expect(await stands()).toEqual([0, 2, 1])
  const [found] = (await backend.call(operator, 'POST /operation/merchant/search', { search: merchant.phone })).result
  expect(found).toMatchObject({
    state: 1,
    reason_for_suspension: '私下交易',
    sealing_operation_name: operator.realname,
  })
  expect((await edit('merchant', {})).message).toContain('请先解封')
  expect((await edit('merchant', { state: 0 })).success).toBe(true)
  expect(await stands()).toEqual([0, 2, 0])
  await backend.operate('POST clock', { reset: true })

  // Starts today, so that it takes effect at once and the next call is already turned away.
  expect((await edit('user', { id: talent.id, start_time_sealing: day(0) })).success).toBe(true)
  expect((await backend.call(talent, 'POST /mine/user/info')).message).toContain(`${day(2)} 23:59:59解封`)
  await edit('user', { id: talent.id, state: 0 })
  expect((await backend.call(talent, 'POST /mine/user/info')).success).toBe(true)
  const { acts } = await backend.operate(`GET staff-acts/${talent.phone}`)
  expect(acts).toMatchObject(['ban', 'unban'].map((act) => ({ act, by_phone: operator.phone })))
})

test('a merchant is found by the shop’s number and by the account’s, until the account is closed', async () => {
  db.update('merchants', merchant.id, { contact_number: '13912340009' })
  const found = async (text: string) =>
    (await backend.call(operator, 'POST /operation/merchant/search', { search: text })).result.map(({ id }) => id)
  expect([await found('13912340009'), await found(merchant.phone)]).toEqual([[merchant.id], [merchant.id]])
  // The merchant's record and its contact number stay as they are; the account's phone alone takes
  // it out of the search.
  db.update('users', merchant.id, { phone: phoneOfNobody(merchant.id) })
  expect(await found('13912340009')).toEqual([])
  db.update('users', merchant.id, { phone: merchant.phone })
})
