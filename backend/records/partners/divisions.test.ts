/*
 * Drives a running backend through its endpoints as the app does, and uses operator commands or
 * direct database writes for states that those calls don't set up. The tests share one backend and
 * its data, so they must run in this order: the division that the partner opens in the first is
 * where the supervisor is placed in the second, and the third starts from the membership that the
 * second left behind.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { neighbours } from '../../seeds/home'
import { advanceClock, msOf, people, startBackend, upgrade } from '../../testing'
import { userByPhone } from '../people/users'
import { leaveDivisions, membershipOf } from './divisions'

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

const { supervisor, partner, newcomer } = people
/**
 * The staff_id sent is the supervisor's whoever calls, yet the partner gets the division they lead
 * themselves: the answer goes by the caller.
 */
const own = (who: typeof partner) =>
  backend.call(who, 'GET /tarvoPartner/public/query_mine_team_group_info', { staff_id: supervisor.staffId })
const joined = (who: typeof partner) =>
  backend.call(who, 'GET /tarvoPartner/public/query_mine_join_team_group_info', { join_team_group_user_id: '' })
const join = (who: typeof partner, team_group_id: string) =>
  backend.call(who, 'POST /tarvoPartner/public/join_team_group', {
    team_group_id,
    worker_user_id: supervisor.staffId,
    worker_user_avatar: '',
    worker_user_name: '',
    worker_user_level: '3',
    join_status: '1',
  })
const find = async (team_id: string) =>
  (
    await backend.call(partner, 'GET /tarvoPartner/public/query_team_group_page_list', {
      pageNo: 1,
      pageSize: 10,
      team_id,
    })
  ).result.records[0]
const toldOf = async (who: typeof partner) => (await backend.cards(who, '我加入的部门')).map(({ title }) => title)
const texts = {
  team_name: '新部门',
  team_avatar: '/files/upFiles/a.png',
  team_introduction: '一起努力',
  supervisor_wechat: 'wx',
  wechat_qr_code: '/files/upFiles/b.png',
  team_wechat_group: '/files/upFiles/c.png',
}
/**
 * Without an id this opens a division, with one it changes that division. `changes` is spread
 * last, so it wins over the defaults.
 */
const save = (who: typeof partner, changes = {}) =>
  backend.call(who, 'POST /tarvoPartner/public/save_update_team_group', { ...texts, team_level: 2, ...changes })

test('only a supervisor leads a division, and only their own', async () => {
  const { team_group_info: division } = (await own(supervisor)).result
  expect(await own(partner)).toMatchObject({ result: {} })
  expect((await save(partner)).success).toBe(false)
  // The level no longer stands in the way from here on, so the refusals below come from what is
  // sent.
  await backend.operate(`POST partners/${partner.phone}/level`, { level: 3 })
  expect((await save(partner, { id: division!.id })).message).toContain('自己的部门')
  expect((await save(partner, { team_introduction: ' ' })).message).toBe('请填写部门介绍')
  const elsewhere = { wechat_qr_code: 'https://stranger.example/b.png' }
  expect((await save(partner, elsewhere)).message).toContain('不是在这里上传的')
  expect((await save(partner)).code).toBe(200)
  expect((await save(partner)).message).toContain('已经有')

  // A change leaves the division at its leader's level, whatever the app sends.
  const mine = (await own(partner)).result.team_group_info!
  // As an earlier version has taken it.
  db.update('divisions', mine.id, elsewhere)
  // The foreign address was refused above when it was new. Here it is already stored and comes
  // back unchanged, so it mustn't keep the leader from renaming the division.
  await save(partner, { ...elsewhere, id: mine.id, team_name: '改名了' })
  // team_level was sent as 2, but shownDivision works it out from the level that the leader has
  // reached, here 3.
  expect((await own(partner)).result.team_group_info).toMatchObject({ team_name: '改名了', team_level: 3, id: mine.id })
})

test('who asks to join is accepted by the leader, or given another division after a day', async () => {
  const [first, second] = [(await find('100001'))!, (await find('100002'))!]
  expect(first).toMatchObject({ team_name: '高远的部门', supervisor_wechat: '' })
  expect((await join(newcomer, first.id)).message).toContain('还未开通合伙人')
  expect((await join(supervisor, first.id)).message).toContain('自己的部门')

  await join(partner, first.id)
  await join(partner, second.id)
  // staff_id is unique in division_members, so the second application has taken the place of the
  // first. Nobody is listed in team_users while the leader has yet to accept.
  expect((await joined(partner)).result).toMatchObject({
    join_status: 1,
    team_group_info: { id: second.id },
    team_users: [],
  })
  const leader = userByPhone(neighbours.hejing)!
  const asked = await backend.cards(leader, '申请加入您的部门')
  expect(asked.map(({ title }) => title)).toEqual(['陈一帆申请加入您的部门'])
  const accept = (who: { id: string }) =>
    backend.call(
      who,
      'POST /tarvoPartner/public/accept_team_group',
      JSON.parse(asked[0]!.trigger_interface_parameters_button),
    )
  // Who has thought better of it can't be let in by the one whom they asked first.
  expect((await accept(supervisor)).message).toContain('没有待审核')
  expect((await accept(leader)).success).toBe(true)
  const { join_status, team_users } = (await joined(partner)).result!
  expect([join_status, team_users.map(({ worker_user_id }) => worker_user_id)]).toEqual([3, [partner.staffId]])
  expect((await join(partner, first.id)).message).toContain('已经加入')
  expect(await toldOf(partner)).toEqual(['您已加入“何静的部门”'])

  // Nobody is given to somebody who leads no more.
  db.insert('divisions', { id: '0', team_id: '0', leader_id: newcomer.staffId, create_time: now(), ...texts })
  await join(supervisor, second.id)
  advanceClock(msOf('25h'))
  const given = (await joined(supervisor)).result!
  // The division asked for is left out, and so is the one that the supervisor leads. The row with
  // id '0' has no members either, but its leader has no running partner account, so the partner's
  // renamed division is the smallest one left.
  expect([given.join_status, given.team_group_info.team_name]).toEqual([3, '改名了'])
  expect(await toldOf(supervisor)).toEqual(['您已加入“改名了”'])
  // Nobody leads their own leader, and whom time has put somewhere may choose for themselves.
  expect((await join(partner, first.id)).message).toContain('您部门的成员')
  // is_given makes the difference: the partner, whom a leader accepted, was refused above, while
  // the supervisor may ask again.
  expect([given.is_given, (await join(supervisor, second.id)).code]).toEqual([true, 200])
})

test('members may leave a division whose leader’s account has ended, and hear when it is closed', async () => {
  const leader = userByPhone(neighbours.hejing)!
  const division = (await joined(partner)).result!
  const size = () => db.one('SELECT members FROM divisions WHERE id = ?', division.team_group_info.id)
  const { end_time } = db.one<{ end_time: string }>('SELECT end_time FROM partners WHERE id = ?', leader.staff_id)!
  const other = (await find('100001'))!
  // Array elements are evaluated in order, so size() reads the counter after the refused join and
  // shows that the member is still counted.
  expect([division.has_lost_leader, (await join(partner, other.id)).code, size()]).toEqual([false, 400, { members: 1 }])
  db.update('partners', leader.staff_id, { end_time: now() })
  expect((await joined(partner)).result).toMatchObject({ has_lost_leader: true })
  // Now that the leader's account has ended, the same request passes, and the counter of the
  // division left behind falls from 1 to 0.
  expect([(await join(partner, other.id)).code, size()]).toEqual([200, { members: 0 }])

  db.update('partners', leader.staff_id, { end_time })
  await join(partner, division.team_group_info.id)
  await backend.operate(`POST divisions/${partner.phone}/accept`)
  // The members are gathered before the division is removed, because the removal takes their rows
  // along by cascade. So the membership is null below, and the partner is still told.
  leaveDivisions({ staffId: leader.staff_id })
  expect((await joined(partner)).result).toBeNull()
  const told = (await backend.openCards(partner)).filter((title) => title.includes('何静的部门'))
  expect(told).toEqual(['“何静的部门”已解散'])
})

test('a division is congratulated when nobody in it is left of those whose sales bring their leader a subsidy', async () => {
  await backend.operate(`POST partners/${supervisor.phone}/level`, { level: 3 })
  const sell = (seller: string, number: string) => {
    const order = { customer: `1370000${number}`, goods: '赣南脐橙 5斤装', amount: 2000, through: seller }
    return backend.operate(`POST shop/T${number}/paid`, order)
  }
  const reckoned = async () => {
    const wish = { staff_id: supervisor.staffId, year_month: '', subsidyt_type: 'departmental_subsidy' } as const
    const { result } = await backend.call(
      supervisor,
      'GET /indicator_statistics/query_guaranteed_subsidy_details',
      wish,
    )
    return [(await own(supervisor)).result.results!.has_reached_target, result.subsidy_info.unattained]
  }
  await sell(neighbours.suqing, '0001')
  // Together they have sold enough.
  expect(await reckoned()).toEqual([false, '300.00'])
  // The first member's sale left 300.00 outstanding although the total was enough. Only the sale
  // through the second member brings it to 0.00.
  await sell(neighbours.mayuanhang, '0002')
  expect(await reckoned()).toEqual([true, '0.00'])
})

test('the best member stands first, by the figures that the division looks at', async () => {
  const members = async () =>
    (await own(supervisor)).result.Commissioner!.map(({ worker_user_name }) => worker_user_name)
  const sale = { customer: '13912345011', goods: '赣南脐橙 5斤装', count: 200, through: '13800000012' }
  await backend.operate('POST shop/B1/paid', sale)
  // Set explicitly, as the test before left level 3. Between the two expectations only the
  // leader's level changes, and the same two members swap places.
  await backend.operate(`POST partners/${supervisor.phone}/level`, { level: 2 })
  expect(await members()).toEqual(['苏晴', '马远航'])
  await backend.operate(`POST partners/${supervisor.phone}/level`, { level: 3 })
  expect(await members()).toEqual(['马远航', '苏晴'])
})

test('of two partners who used to lead each other, the one who joined first stays', async () => {
  const { staff_id: first } = userByPhone(neighbours.suqing)!
  // With join_time at the present moment, this membership is later than the other partner's in the
  // supervisor's division, so it is the one that has to go.
  const joined = { division_id: '1', staff_id: supervisor.staffId, join_status: 3, apply_time: now(), join_time: now() }
  db.insert('divisions', { id: '1', team_id: '1', leader_id: first, create_time: now(), members: 1, ...texts })
  db.insert('division_members', { id: '1', ...joined })
  // The migration of this name notes the later membership in division_leavers, deletes it and then
  // counts the members of the divisions afresh.
  backend = await upgrade(backend, '2026-12-25 13:19 divisionMembers')
  expect([membershipOf(supervisor), membershipOf({ staffId: first })?.join_status]).toEqual([undefined, 3])
  // Division 1 was inserted with a counter of 1 and drops to 0 with its only member gone, while
  // the supervisor's division has 2.
  expect(db.all('SELECT members FROM divisions WHERE team_id IN (?, ?) ORDER BY id', '1', '100001')).toEqual([
    { members: 0 },
    { members: 2 },
  ])
})
