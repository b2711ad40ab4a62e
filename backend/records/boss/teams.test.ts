/*
 * Follows teams from the request for a talent to the payout of the leader's share, moving the
 * clock to reach paydays and the ends of memberships. Leaders act through backend.call, customer
 * service through backend.operate, and sales are recorded directly with sell. Amounts go in as
 * cents and come back from the pages as yuan with two decimals. The tests share one backend and
 * its database, so their order matters, and each that depends on a date sets the clock itself.
 */
import type { CustomerOrderState } from '../../../contract/customers/orders'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { bossOffers } from '../../../contract/boss/membership'
import type { MemberList } from '../../../contract/boss/teams'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { holdings } from '../../core/ledger'
import { charge } from '../../core/movements'
import { buy } from '../../seeds/purchases'
import { closeAccount, people, resetClock, setClock, startBackend } from '../../testing'
import { addCustomer } from '../customers/customers'
import { createUser, userByPhone } from '../people/users'
import { allowToSell } from './talents'
import { foundTeam, joinedAnywhere } from './teams'

/**
 * Later tests find the boss's team, square and wallet as earlier ones left them. The test of the
 * level's room founds no team and sets no membership: it relies on both from the test before it.
 */
let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterEach(resetClock)
afterAll(() => backend.stop())

const { supervisor: boss, newcomer } = people

/**
 * Makes a new customer of the seller for each purchase. The default time is read at the call, so
 * it follows setClock; an earlier one stands for an order that is told of late.
 */
function sell(partner_id: string, cents: number, outcome?: CustomerOrderState, time = now()) {
  const customer = addCustomer({ partner_id, name: '顾客' })
  buy({ customer, goods: { id: '', image: '', name: '茶', cents } }, outcome, time)
}

/**
 * Without a type no list is chosen, and entries come back whatever their state.
 */
const square = async (type?: MemberList) =>
  (
    await backend.call(boss, 'GET /boss/talent/square/find/talent/square', {
      pageNo: 1,
      pageSize: 20,
      name: '',
      ...(type && { type }),
    })
  ).result.records
const team = async (startDate = '', endDate = '') =>
  (await backend.call(boss, 'GET /boss/page/findTeam', { startDate, endDate, type: 0 })).result!

test('a talent joins, brings the leader a part of each sale on the payday, and leaves after a month', async () => {
  setClock('2030-04-20 10:00:00')
  db.update('staff', boss.staffId, { boss_membership_expiration_date: '2031-01-01 00:00:00' })
  foundTeam(boss.id)
  const phone = '13900000031'
  const talent = createUser({ phone, realname: '小组员', staff: { director_id: boss.staffId, real_name: '小组员' } })
  expect(await square()).toEqual([])
  // Being invited puts nobody in the square yet. The entry is made here by allowToSell, for the
  // inviter that director_id points to.
  await backend.operate(`POST talents/${phone}/sell`, {})
  const [entry] = await square()
  expect(entry).toMatchObject({ name: '小组员', phone: '139****0031', state: 0 })

  const { id } = entry!
  // The entry belongs to the boss's square, so another user can't ask with its id; nor can the
  // boss ask twice while the first request waits.
  expect((await backend.call(newcomer, 'POST /boss/talent/square/add/team', { id })).success).toBe(false)
  await backend.call(boss, 'POST /boss/talent/square/add/team', { id })
  expect((await backend.call(boss, 'POST /boss/talent/square/add/team', { id })).success).toBe(false)
  // Sold while the request still waits: the talent has no team yet, so no share is noted.
  sell(talent, 500_000)
  await backend.operate(`POST talents/${phone}/accept`, {})
  sell(talent, 100_000)
  sell(talent, 70_000, '已退款')
  // One of the three sales counts: 100_000 cents at 50 hundredths of a percent make 500, shown as
  // 5.00. The refunded 70_000 adds neither sales nor income.
  expect(await team()).toMatchObject({ totalIncome: '5.00', totalSalesVolume: '1000.00', boss_incentive_ratio: 0.5 })
  expect((await team()).team_members).toMatchObject([
    { name: '小组员', sales_volume_percentage: 100, estimated_boss_revenue: '5.00' },
  ])
  expect((await backend.call(boss, 'POST /boss/talent/square/remove', { id })).message).toContain('不满一个月')

  // A sale of April 20 belongs to the half-month that ends on April 30. Its share is still unpaid
  // a minute before May 16 and is in the wallet on May 21. The request before each reading gives a
  // payout that is due the chance to happen.
  setClock('2030-05-01 00:00:00')
  await team()
  const had = holdings('wallet', boss.id).available
  setClock('2030-05-15 23:59:00')
  await team()
  expect(holdings('wallet', boss.id).available).toBe(had)
  setClock('2030-05-21 10:00:00')
  await team()
  // Asking again after the payday must not pay a second time.
  await team()
  const bonusOfApril = 500
  expect(holdings('wallet', boss.id).available - had).toBe(500 + bonusOfApril)

  // Allowed now: from April 20 to May 21 the member has stayed 31 days, and leastStay asks for 30.
  await backend.call(boss, 'POST /boss/talent/square/remove', { id })
  expect(await square(1)).toEqual([])
  expect(await square(2)).toMatchObject([{ state: 4, departure_time_from_team: '2030-05-21 10:00:00' }])
  sell(talent, 100_000)
  expect(await team()).toMatchObject({ totalIncome: '0.00', team_members: [] })
  // The member who left is still listed with the 5.00 of that half-month, while the total is 0.00
  // because it counts what is yet to be paid.
  expect(await team('2030-04-16', '2030-04-30')).toMatchObject({
    totalIncome: '0.00',
    team_members: [{ estimated_boss_revenue: '5.00' }],
  })
  // What is told of late counts by the team of its day.
  sell(talent, 200_000, '已付款', '2030-04-19 10:00:00')
  // On May 10 the talent was in the team, on April 19 not yet. So 200_000 joins the 100_000 of
  // April, which gives 3000.00, and its share of 1000 cents is the unpaid 10.00.
  sell(talent, 200_000, '已付款', '2030-05-10 10:00:00')
  expect(await team('2030-04-16', '2030-05-31')).toMatchObject({ totalIncome: '10.00', totalSalesVolume: '3000.00' })
  const paid = await backend.call(boss, 'GET /wxStore/statistics/myStoreDisBillPage', {
    pageNo: 1,
    pageSize: 9999,
    month: '2030-05',
  })
  expect(paid.result.records).toMatchObject([{ amount: '5.00' }])
})

test('a level has room for so many, and only customer service adds whoever is missing', async () => {
  setClock('2030-04-20 10:00:00')
  const add = (sent: object) => backend.call(boss, 'POST /boss/talent/square/add/square', sent)
  const phone = '13900000041'
  createUser({ phone, realname: '失散 的人' })
  expect((await add({ phone, name: '别人' })).message).toContain('没有找到')
  // nameAlone strips the dot, so a name of nothing else is as good as none.
  for (const name of ['', '·']) expect((await add({ phone, name })).message).toContain('至少填写一项')
  expect((await add({ phone, name: '失散的人' })).success).toBe(true)
  expect((await square()).some(({ name }) => name === '失散 的人')).toBe(false)
  // The rejection also removes the request, which is what lets the boss ask again below. With no
  // obstacle to name, the notice suggests a new request.
  await backend.operate(`POST talents/${phone}/accept`, { no: true })
  const { result: told } = await backend.call(boss, 'POST /sms/type', {
    sms_code: 'yhxx',
    receiver: boss.staffId,
    page: 1,
    page_size: 20,
  })
  expect(told.records).toContainEqual(
    expect.objectContaining({ content: expect.stringContaining('重新提交申请') as string }),
  )
  expect((await add({ phone, name: '失散的人' })).success).toBe(true)
  await backend.operate(`POST talents/${phone}/accept`, {})
  expect((await square()).some(({ name }) => name === '失散 的人')).toBe(true)

  for (let at = 0; at < 5; at++) {
    createUser({ phone: `1390000005${at}`, realname: `组员${at}`, staff: { director_id: boss.staffId } })
    await backend.operate(`POST talents/1390000005${at}/sell`, {})
  }
  const free = (await square()).filter(({ state }) => state === 0)
  const answers = []
  // One after the other, since each request takes a seat. Six are free, the one added by phone and
  // the five invited, and the sixth request exceeds the first level's room for five. The talent
  // removed in the test before takes no seat.
  for (const { id } of free)
    answers.push((await backend.call(boss, 'POST /boss/talent/square/add/team', { id })).success)
  expect(answers).toEqual([true, true, true, true, true, false])
})

test('a membership needs three conditions once, costs what the offer says, and renewing adds days', async () => {
  // Hides the imported buy within this test: it orders a membership, not goods.
  const buy = (who: { id: string }, payment_amount: string) =>
    backend.call(who, 'POST /boss/member/membershipPay', {
      product_name: 'BOSS会员',
      configure_identification: '1',
      grade: 1,
      payType: 2,
      payment_amount,
    })
  const [offer] = (await backend.call(newcomer, 'GET /global/public/type/config', { type: bossOffers })).result
  const price = offer!.config_value
  // The right price is sent here, so that the refusal can't be about the price.
  expect((await buy(newcomer, price)).message).toContain('开通条件')
  expect((await buy(people.partner, '0.01')).message).toContain('价格已更新')

  const end = async () =>
    (await backend.call(people.partner, 'GET /user/getStaff')).result.boss_membership_expiration_date!
  const before = await end()
  const { notify, amount } = JSON.parse((await buy(people.partner, price)).result.pay) as {
    notify: string
    amount: string
  }
  // Plays the payment provider's notification. It is sent twice and must extend the membership
  // once, by the offer's days counted from the old end.
  const pay = () =>
    fetch(backend.url + notify, { method: 'POST', body: JSON.stringify({ provider: 'alipay', amount }) })
  await pay()
  await pay()
  expect(Date.parse(await end()) - Date.parse(before)).toBe(Number(offer!.remark) * 86_400_000)
})

test('who leaves the platform waits for the team’s commission, and leaves no team behind that others can’t leave', async () => {
  setClock('2032-04-20 10:00:00')
  const user = (phone: string, staff = {}) => {
    createUser({ phone, realname: phone, staff })
    const { id, staff_id } = userByPhone(phone)!
    return { id, staffId: staff_id, phone }
  }
  const boss_membership_expiration_date = '2040-01-01 00:00:00'
  const leaders = [
    user('13900000081', { boss_membership_expiration_date }),
    user('13900000082', { boss_membership_expiration_date }),
  ] as const
  const member = user('13900000083')
  const entryOf = ({ id }: { id: string }) =>
    db.one<{ id: string }>('SELECT id FROM boss_talents WHERE leader_id = ?', id)!.id
  // Can run again for the same leader: allowToSell keeps an entry that is already there.
  const join = async (leader: (typeof leaders)[number]) => {
    foundTeam(leader.id)
    allowToSell(member.id, leader.id)
    const asked = await backend.call(leader, 'POST /boss/talent/square/add/team', { id: entryOf(leader) })
    await backend.operate(`POST talents/${member.phone}/accept`, {})
    return asked.success
  }
  expect(await join(leaders[0])).toBe(true)
  sell(member.id, 100_000)
  expect(() => closeAccount(leaders[0])).toThrow('5.00元团队提成未结算')
  // The first leader's membership still runs, so their team is an obstacle to joining another.
  expect(await join(leaders[1])).toBe(false)

  setClock('2032-05-16 00:00:00')
  // The leader's own commission is paid before they are answered.
  await backend.call(leaders[0], 'GET /user/getStaff')
  const spendAll = ({ id }: { id: string }) =>
    charge({ key: `all of ${id}`, cents: holdings('wallet', id).available, user: id, way: '', remark: '' })
  const monthlyBonus = 5_00
  // The share of the 100_000 sold is 500 cents, and the bonus is the rest. Spending both leaves
  // the wallet empty before the account is closed.
  expect(spendAll(leaders[0])).toMatchObject([{ money: -500 - monthlyBonus }])
  closeAccount(leaders[0])
  expect(await join(leaders[1])).toBe(true)

  spendAll(member)
  closeAccount(member)
  const { result } = await backend.call(leaders[1], 'GET /boss/page/findTeam', { startDate: '', endDate: '', type: 0 })
  expect(result!.team_members).toEqual([])
  // The entry outlives the closed account, but maySell no longer holds for it, so the request is
  // refused for the lost right.
  expect(
    (await backend.call(leaders[1], 'POST /boss/talent/square/add/team', { id: entryOf(leaders[1]) })).message,
  ).toContain('已被取消')
})

test('only those whose membership runs take part in the ranking of the month', async () => {
  const rank = async () =>
    (await backend.call(boss, 'GET /boss/page/commissionRanking', { pageNo: 1, pageSize: 10 })).result.currUserInfo.rank
  db.update('staff', boss.staffId, { boss_membership_expiration_date: '2034-01-01 00:00:00' })
  setClock('2033-12-30 10:00:00')
  sell(boss.id, 900_000)
  expect(await rank()).toBe(1)
  setClock('2034-01-02 10:00:00')
  // The same amount as in December, so that a lack of sales can't explain the missing rank.
  sell(boss.id, 900_000)
  expect(await rank()).toBe(-1)
})

test('a team brings nothing once its leader’s membership has ended, and its members can join another one', async () => {
  setClock('2034-04-20 10:00:00')
  const phone = '13900000095'
  const talent = createUser({ phone, realname: '小组员' })
  // Answers with the leader whose team the talent is in afterwards, so a refused request shows as
  // the former leader's id.
  const join = async ({ id, staffId }: { id: string; staffId: string }, boss_membership_expiration_date: string) => {
    db.update('staff', staffId, { boss_membership_expiration_date })
    foundTeam(id)
    allowToSell(talent, id)
    const entry = db.one<{ id: string }>(
      'SELECT id FROM boss_talents WHERE leader_id = ? AND talent_id = ?',
      id,
      talent,
    )!
    const asked = await backend.call({ id }, 'POST /boss/talent/square/add/team', entry)
    if (asked.success) await backend.operate(`POST talents/${phone}/accept`, {})
    return joinedAnywhere(talent)?.leader_id
  }
  const next = people.partner
  expect(await join(boss, '2034-05-01 00:00:00')).toBe(boss.id)
  expect(await join(next, '2040-01-01 00:00:00')).toBe(boss.id)
  sell(talent, 100_000)
  setClock('2034-05-02 10:00:00')
  // The talent is still in the team, so the sale is noted, but at a rate of 0. The next one is
  // judged by its own day, April 30, when the membership ran: 300_000 * 50 / 10000 = 1500.
  sell(talent, 200_000)
  sell(talent, 300_000, '已付款', '2034-04-30 10:00:00')
  // A team whose leader is no longer a member is no obstacle. Accepting makes the talent leave it
  // first, so the last sale counts for the new team.
  expect(await join(next, '2040-01-01 00:00:00')).toBe(next.id)
  sell(talent, 400_000)
  expect(db.all('SELECT sold, cents FROM boss_shares WHERE member_id = ? ORDER BY sold', talent)).toEqual([
    { sold: 100_000, cents: 500 },
    { sold: 200_000, cents: 0 },
    { sold: 300_000, cents: 1500 },
    { sold: 400_000, cents: 2000 },
  ])
})
