/*
 * Sells goods under a set clock and sends some of them back, checking that commission, subsidies,
 * a leader's share and a wage shrink with them. The clock goes from a month's last evening to
 * 23:59 on the 15th of the next, when goods can still come back, and on to midnight of the 16th,
 * when what is left becomes available and refunds are refused. Orders go through the one backend
 * that the tests share, while balances are read straight from the ledger in cents.
 */
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { firstPurchase } from '../../../contract/customers/customers'
import { partnerLevels } from '../../../contract/partners/accounts'
import { joinStates } from '../../../contract/partners/divisions'
import { after, now } from '../../core/clock'
import { db } from '../../core/database'
import { holdings } from '../../core/ledger'
import { promotions } from '../../seeds/promotions'
import { closeAccount, people, resetClock, setClock, startBackend } from '../../testing'
import { noteShared } from '../boss/wages'
import { extendMembership } from '../boss/membership'
import { addCustomer } from '../customers/customers'
import { cancelled, refunded } from '../customers/shopOrders'
import { openPartnerAccount, partnerLevel, setPartnerLevel } from '../partners/accounts'
import { joinEnterpriseWeChat, openEnterpriseWeChat } from '../partners/enterpriseWeChat'
import { addSteps, completeStep, indicators } from '../partners/steps'
import { lossesOf } from '../people/closing'
import { createUser, needUser, phoneOfNobody } from '../people/users'
import { visit } from '../stores/effects'

/** Whoever earns by goods, and has them sent back on the last day on which that is possible, is no richer. */

let backend: Awaited<ReturnType<typeof startBackend>>
// Orders and users stay in this backend from test to test, so each seller needs a phone of its
// own.
beforeAll(async () => void (backend = await startBackend()))
afterEach(resetClock)
afterAll(() => backend.stop())

/**
 * Only these two sums are kept, because toEqual would also compare whatever else the ledger
 * answers.
 */
const held = ({ id }: { id: string }) => {
  const { available, frozen } = holdings('wallet', id)
  return { available, frozen }
}

test('what a talent’s work has sold', async () => {
  const { talent } = people
  const sent = { taskId: promotions.copy, isDefaultResume: 1 }
  const work = (await backend.call(talent, 'GET /user/tasks/updateUserApplicationStatus', sent)).result!
  setClock('2026-12-31 23:00:00')
  for (const order of ['1', '2']) await backend.operate(`POST promotion/${work}/sale`, { order, amount: '10000.00' })
  setClock('2027-01-15 23:59:00')
  // Taken while both sales are still frozen; the sums below are differences from this moment.
  const { available, frozen } = held(talent)
  const refund = (order: string) => backend.operate(`POST promotion/${work}/refund`, { order })
  await refund('1')
  // One refund lowers the frozen money by one commission: 1000.00 for a sale of 10000.00.
  const commission = frozen - held(talent).frozen
  expect([commission, held(talent).available]).toEqual([1000_00, available])
  setClock('2027-01-16 00:00:00')
  // Both commissions have left the frozen money, but only that of order 2 has become available.
  expect(held(talent)).toEqual({ available: available + commission, frozen: frozen - 2 * commission })
  expect(await refund('2')).toHaveProperty('error')
})

/** Somebody new, whose customers buy so much on a month's last evening that it is just enough. */
async function seller(phone: string, orders: number) {
  createUser({ phone, realname: '卖家' })
  const who = { ...needUser(phone), phone }
  openPartnerAccount(who, after('60d'))
  // The seller's last four digits go into the customers' phones: 13900002222 gets 13722220000 to
  // 13722220009. Tests below write such numbers out by hand.
  const numbers = Array.from({ length: 10 }, (_, at) => `137${phone.slice(-4)}${`${at}`.padStart(4, '0')}`)
  const customers = numbers.map((number) =>
    addCustomer({ partner_id: who.id, name: '客户', phone: number, standing: 'kept' }),
  )
  customers.forEach(addSteps)
  // Order and customer both follow from the index, so orders with different indexes come from
  // different customers. It must lie between 0 and 9.
  const buy = (at: number) =>
    backend.operate(`POST shop/${phone}${at}/paid`, { customer: numbers[at], goods: '赣南脐橙 5斤装', amount: 100 })
  for (let at = 0; at < orders; at++) expect(await buy(at)).not.toHaveProperty('error')
  // Takes back the order with index 0, which has to be bought before. The phone is remembered
  // here, so this works even after the user's row has got another one.
  const sendBack = () => backend.operate(`POST shop/${phone}0/refunded`, {})
  return { ...who, customers, buy, sendBack }
}
type Seller = Awaited<ReturnType<typeof seller>>
/**
 * The answer is not used in these tests; the request is made before balances and cards are
 * checked.
 */
const look = (who: { id: string }) => backend.call(who, 'GET /user/getStaff', {})
const titles = async (who: { id: string }) => (await backend.cards(who)).map(({ title }) => title)

test('a month’s subsidy, with the level that it has brought', async () => {
  setClock('2027-03-31 20:00:00')
  const [keeps, returns] = [await seller('13900001111', 2), await seller('13900002222', 2)]
  // Without enterprise WeChat nothing keeps this one from closing the account.
  const leaves = await seller('13900006666', 2)
  // Their leader's own customers have bought long ago.
  const leader = await seller('13900005555', 0)
  setPartnerLevel(leader, partnerLevels.supervisor)
  leader.customers.forEach((customer) => completeStep(customer, firstPurchase))
  // Whichever division comes first will do, as its leader is replaced at once. The leader is
  // entered by staffId, not by user id.
  const division_id = db.one<{ id: string }>('SELECT id FROM divisions')!.id
  db.update('divisions', division_id, { leader_id: leader.staffId })
  for (const who of [keeps, returns, leaves, leader]) {
    if (who !== leaves) {
      openEnterpriseWeChat(who)
      joinEnterpriseWeChat(who)
    }
    // The last indicator is left out, so the month hangs on the two orders, and one refund is
    // enough to undo it.
    for (const { step } of indicators.slice(0, -1)) who.customers.forEach((customer) => completeStep(customer, step))
  }
  for (const { id, staffId: staff_id } of [keeps, returns, leaves]) {
    const time = { apply_time: now(), join_time: now() }
    db.insert('division_members', { id, division_id, staff_id, join_status: joinStates.joined, ...time })
  }
  setClock('2027-04-01 00:00:00')
  for (const who of [keeps, returns]) {
    await look(who)
    // The subsidy is there on the first of the month, but frozen, while the level has already
    // risen to 2.
    expect([held(who), partnerLevel(who)]).toEqual([{ available: 0, frozen: 1000_00 }, 2])
    expect(await titles(who)).toContain('3月保底补贴4月16日到账')
  }
  await look(leader)
  // The leader's own 1000.00 is available at once; the 200.00 for each of the three members waits.
  expect(held(leader)).toEqual({ available: 1000_00, frozen: 3 * 200_00 })
  setClock('2027-04-15 23:59:00')
  // Another order takes its place for the new month only.
  await backend.operate('POST shop/again/paid', { customer: `13722220000`, goods: '赣南脐橙 5斤装', amount: 100 })
  // The customer who ordered again is the one whose March order goes back now. March still loses
  // it, and with it the subsidy and the level.
  await returns.sendBack()
  expect([held(returns), partnerLevel(returns)]).toEqual([{ available: 0, frozen: 0 }, 1])
  expect(await titles(returns)).toContain('3月保底补贴有变动')
  expect([held(leader).frozen, await titles(leader)]).toEqual([
    2 * 200_00,
    expect.arrayContaining(['3月组员培养补贴有变动']),
  ])
  // Everything that closing would cost is given up first, then the account is closed and its phone
  // replaced.
  const caller = { ...leaves, roles: [] }
  lossesOf(caller).forEach(({ giveUp }) => giveUp(caller))
  closeAccount(leaves)
  db.update('users', leaves.id, { phone: phoneOfNobody(leaves.id) })
  // A closed account alone takes nothing from the leader. The share goes only when the member's
  // order is sent back, from 400.00 to 200.00.
  expect(held(leader).frozen).toBe(2 * 200_00)
  await leaves.sendBack()
  expect(held(leader).frozen).toBe(200_00)
  setClock('2027-04-16 00:00:00')
  await look(keeps)
  // The subsidy of 1000.00 comes with 1.50 for each of the two orders, 1003.00 in all.
  expect([held(keeps).available, partnerLevel(keeps)]).toEqual([1000_00 + 2 * 1_50, 2])
  expect(await keeps.sendBack()).toHaveProperty('error')
})

test('the wage of a BOSS member', async () => {
  setClock('2027-05-01 08:00:00')
  const members = [await seller('13900003333', 0), await seller('13900004444', 0)]
  for (const who of members) {
    extendMembership(who, 60)
    db.transaction(() => {
      // A thousand visits by a hundred different friends, ten from each.
      for (let click = 0; click < 1000; click++) visit(who.id, `friend ${click % 100}`)
    })
  }
  for (let day = 1; day <= 22; day++) {
    setClock(`2027-05-${`${day}`.padStart(2, '0')} 20:00:00`)
    for (const who of members) for (const work of ['poster', 'article'] as const) noteShared(who, work)
  }
  setClock('2027-05-31 20:00:00')
  // Three orders each, so that a single refund leaves two, which is too few for the wage.
  for (const who of members) for (const at of [0, 1, 2]) await who.buy(at)
  setClock('2027-06-01 00:00:00')
  const [keeps, returns] = members as [Seller, Seller]
  await look(keeps)
  // Only one of the two has called the backend, yet both wallets must show the wage.
  expect(members.map(held)).toEqual(members.map(() => ({ available: 0, frozen: 220_00 })))
  expect(await titles(keeps)).toContain('5月保底工资6月16日到账')
  setClock('2027-06-15 23:59:00')
  await returns.sendBack()
  expect(held(returns)).toEqual({ available: 0, frozen: 0 })
  expect(await titles(returns)).toContain('5月保底工资有变动')
  // What never was theirs isn't billed as taken from them either.
  const bills = { code: 'WDSZMX', underway: 1, pageNo: 1, pageSize: 50, time: '2027-06' } as const
  expect((await backend.call(returns, 'GET /task/capital/userBillPage', bills)).result.records).toEqual([])
  // The shop tells late of an order, which takes the place of another one and never leaves.
  const late = { customer: '13733330000', goods: '赣南脐橙 5斤装', amount: 100, time: '2027-05-31 21:00:00' }
  // It is told on 15 June but dated 31 May, so it counts for May: with it, three orders remain
  // after the refund that follows.
  await backend.operate('POST shop/late/paid', { ...late, through: keeps.phone })
  await keeps.sendBack()
  setClock('2027-06-16 00:00:00')
  // Nobody has been paid yet on this day.
  expect(() => refunded('139000033331')).toThrow('不能再退款')
  // Called directly, without a request to the backend. The order still becomes cancelled, but the
  // wage it helped to earn stays.
  expect(cancelled('late').order_status_name).toBe('已取消')
  expect(held(keeps).available).toBe(220_00)
})
