/*
 * Plays sales, contacts, parcels and paydays against one running backend, and compares the order
 * list, the summary, the bills and the wallet. The tests share the database, so those that count
 * money first let a request pay what is already due and then measure from the balance they find.
 * Time moves only by `setClock`, and a payday takes effect with the next request after it. Most
 * expected sums come from 1.5 percent of the price, or 15 percent once the customer is a contact.
 */
import type { CustomerOrderState } from '../../../contract/customers/orders'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { before, now } from '../../core/clock'
import { db } from '../../core/database'
import { holdings } from '../../core/ledger'
import { buy } from '../../seeds/purchases'
import { people, resetClock, setClock, startBackend } from '../../testing'
import { addCustomer } from '../customers/customers'
import { sent } from '../customers/shopOrders'
import { openPartnerAccount } from './accounts'

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => {
  backend = await startBackend()
  openPartnerAccount(partner, '2050-01-01 00:00:00', 2)
})
afterEach(resetClock)
afterAll(() => backend.stop())

const { supervisor: partner } = people
/**
 * The dates span everything, so orders sold under a clock set far ahead are found too, even after
 * the clock is reset.
 */
const search = {
  pageNo: 1,
  pageSize: 10,
  id: partner.staffId,
  flag: 0,
  startDate: '2020-01-01',
  endDate: '9999-12-31',
  vip: '0',
}
/**
 * The list is sorted newest first, so `[0]` is the latest order whose goods match. An empty name
 * matches all and serves to make a request that settles what is due.
 */
const find = async (order_goods: string) =>
  (await backend.call(partner, 'GET /tarvoPartner/public/getOrderList', { ...search, order_goods })).result.records

/**
 * Each sale gets a customer of its own who isn't a contact yet, named after the goods, so that
 * `addToWeChat` can single them out.
 */
function sell(name: string, cents: number, outcome?: CustomerOrderState) {
  const customer = addCustomer({ partner_id: partner.id, name: `买${name}的人`, wechat_pass_time: '' })
  buy({ customer, goods: { id: '', image: '', name, cents } }, outcome)
  return customer
}
const addToWeChat = (name: string) => backend.operate('POST customers/contact', { customer: name })

test('a commission grows tenfold once, until its half-month is settled and paid', async () => {
  setClock('2030-03-10 10:00:00')
  // What is older is paid by the first request.
  await find('')
  // Taken after the first request, so that earlier earnings don't count in the differences below.
  const had = holdings('wallet', partner.id).available
  // 9999 cents at 1.5 percent are 149.985, cut to 149. Tenfold is worked out from the price again:
  // 1499.85, cut to 1499, and not ten times 149, which would be 1490.
  sell('甲', 9999)
  sell('乙', 10_000)
  sell('丙', 50_000, '已退款')
  expect((await find('甲'))[0]).toMatchObject({
    flag: 2,
    goodsList: [{ commission_rate: 1.5, single_amount: '99.99', commission: '1.49', highest_commission: '14.99' }],
  })

  await addToWeChat('买甲的人')
  // The second contact must change nothing: the row is already marked tenfold, and the rate stays
  // at 15 instead of reaching 150.
  await addToWeChat('买甲的人')
  expect((await find('甲'))[0]).toMatchObject({ flag: 1, goodsList: [{ commission_rate: 15, commission: '14.99' }] })
  const running = (await backend.call(partner, 'GET /tarvoPartner/public/getCommissionAmount', { id: '' })).result
  // 14.99 for the first order and 1.50 for the second make 16.49; the refunded one adds nothing.
  // The next payday, 16 March, is for the second half of February, so these sales wait for 1
  // April.
  expect(running).toMatchObject({
    estimate_commission: '16.49',
    beginDate: '2030-02-16',
    today: '2030-03-10',
    credited_time: '2030-03-16',
  })

  // Its half-month is over, so nothing grows any more, but the payday is still to come.
  setClock('2030-03-16 00:00:00')
  await addToWeChat('买乙的人')
  await find('')
  expect(holdings('wallet', partner.id).available).toBe(had)

  setClock('2030-04-01 00:00:00')
  const settled = (await backend.call(partner, 'GET /tarvoPartner/public/getCommissionAmount', { id: '' })).result
  expect(settled).toMatchObject({ estimate_commission: '0.00', settled_commission: '16.49', startDate: '2030-03-01' })
  // The request for the summary has already paid, so the wallet holds the 1649 cents before
  // anything else is asked for.
  expect(holdings('wallet', partner.id).available - had).toBe(1649)
  expect((await find('乙'))[0]).toMatchObject({ order_status_name: '已结算', goodsList: [{ commission: '1.50' }] })
  const [news] = await backend.cards(partner, '订单收益')
  const { id } = Object.fromEntries(new URLSearchParams(news!.button_path.split('?')[1])) as { id: string }
  const bill = await backend.call(partner, 'GET /application/queryById', { code: 'WDSZMX', id })
  expect(bill.result).toMatchObject({ amount: '16.49' })
  // Further requests and a look at the bill must not pay the same half-month again.
  expect(holdings('wallet', partner.id).available - had).toBe(1649)

  // The next payday's card leaves the one that nobody has read.
  sell('丁', 10_000)
  // Sold on 1 April, the last order belongs to the half-month that ends on the 15th, which is paid
  // on 1 May.
  setClock('2030-05-01 00:00:00')
  expect(await backend.openCards(partner, '订单收益')).toHaveLength(2)
})

test("an order of another partner's customer promises nothing for adding them", async () => {
  setClock('2031-03-10 10:00:00')
  const customer = addCustomer({ partner_id: people.partner.id, name: '别人的客户', wechat_pass_time: '' })
  buy({ customer, seller: partner.id, goods: { id: '', image: '', name: '戊', cents: 10_000 } })
  // The order belongs to the seller, but the customer to someone else: no customer id is given
  // away, and the highest commission equals the present one.
  const promised = { flag: 0, customer_id: '', goodsList: [{ commission: '1.50', highest_commission: '1.50' }] }
  expect((await find('戊'))[0]).toMatchObject(promised)
  // Growth needs the commission's partner to be the customer's own, so this contact leaves the
  // seller's row alone.
  await addToWeChat('别人的客户')
  expect((await find('戊'))[0]).toMatchObject(promised)
})

test('an order of a customer whom nobody looks after tells what a partner could have earned', async () => {
  const customer = addCustomer({ partner_id: null, name: '散客', standing: 'pool', wechat_pass_time: '' })
  buy({ customer, seller: partner.id, goods: { id: '', image: '', name: '己', cents: 10_000 } })
  // With no partner on the customer, nobody else has a claim, so the highest sum is the tenfold
  // 15.00. The flag is still 0, since the customer isn't the seller's own.
  const goodsList = [{ commission: '1.50', highest_commission: '15.00' }]
  expect((await find('己'))[0]).toMatchObject({ flag: 0, customer_id: '', goodsList })
})

// The first run stops on both sides of each payday: 1 January pays early December, 16 January late
// December and 1 February early January. The second finds all three overdue at once and must still
// write three bills.
test.each([
  ['day by day', 2032, ['01-01 00:00:00', '01-15 23:59:59', '01-16 00:00:00', '02-01 00:00:00', '03-20 12:00:00']],
  ['at once after a long stop', 2034, ['03-20 12:00:00']],
])('what is sold around New Year is paid once and under its own half-month, %s', async (_, year, moments) => {
  setClock(`${year}-12-01 10:00:00`)
  await find('')
  const had = holdings('wallet', partner.id).available
  // The moments lie on the last and first seconds of the half-months: one sale falls in early
  // December, two in late December and one in early January.
  for (const moment of [
    `${year}-12-15 23:59:59`,
    `${year}-12-16 00:00:00`,
    `${year}-12-31 23:59:59`,
    `${year + 1}-01-01 00:00:00`,
  ]) {
    setClock(moment)
    sell('年货', 100_000)
  }
  for (const moment of moments) {
    setClock(`${year + 1}-${moment}`)
    // Asking twice at the same moment shows that a half-month already paid isn't paid again.
    for (const _again of [1, 2]) await find('')
  }
  const paid = db.all<{ money: number; remark: string }>(
    "SELECT money, remark FROM bills WHERE movement = 'earn by orders' AND owner_id = ? AND create_time > ? ORDER BY json_extract(remark, '$.settlementStartTime')",
    partner.id,
    `${year}-12-02`,
  )
  // Each sale of 100,000 cents brings 1500, so the middle bill has 3000. `actual_amount` is what
  // was sold, not what was earned.
  expect(paid.map(({ money, remark }) => [money, JSON.parse(remark)])).toEqual([
    [1500, { settlementStartTime: `${year}-12-01`, settlementEndTime: `${year}-12-15`, actual_amount: '1000.00' }],
    [3000, { settlementStartTime: `${year}-12-16`, settlementEndTime: `${year}-12-31`, actual_amount: '2000.00' }],
    [
      1500,
      { settlementStartTime: `${year + 1}-01-01`, settlementEndTime: `${year + 1}-01-15`, actual_amount: '1000.00' },
    ],
  ])
  expect(holdings('wallet', partner.id).available - had).toBe(6000)
})

test('the commission of a parcel that hasn’t left waits, whatever payday passes, and then for the next one', async () => {
  let had = 0
  // Sets the clock, lets a request settle what is due, and only then reads the figures. It also
  // checks that the distribution desk shows the same coming and settled sums.
  const summary = async (moment: string) => {
    setClock(moment)
    await find('')
    const { result } = await backend.call(partner, 'GET /tarvoPartner/public/getCommissionAmount', { id: '' })
    const desk = (await backend.call(partner, 'GET /wxdistribution/statistics/wxSettlementData')).result
    expect([desk.pending_settlement_commission, desk.monthly_settled_income]).toEqual([
      result.coming_commission,
      result.settled_commission,
    ])
    const arrived = holdings('wallet', partner.id).available - had
    return [result.coming_commission, result.estimate_commission, result.settled_commission, arrived]
  }
  // This run only pays what is older; its result is dropped, and `had` is set afterwards for the
  // calls that count.
  await summary('2040-03-10 10:00:00')
  had = holdings('wallet', partner.id).available
  // Somebody plays the shop, and lets the parcel lie.
  process.env.OPERATOR = 'off'
  try {
    sell('慢件', 100_000)
    // Sold on 10 March, the order is due on 1 April, so on 31 March it is still expected in full.
    expect(await summary('2040-03-31 10:00:00')).toEqual(['15.00', '15.00', '0.00', 0])
    // That payday has passed with the parcel still in the shop. The sum leaves the coming payday
    // but stays in the estimate, since it isn't lost.
    expect(await summary('2040-04-10 10:00:00')).toEqual(['0.00', '15.00', '0.00', 0])
    expect(await summary('2040-04-20 10:00:00')).toEqual(['0.00', '15.00', '0.00', 0])
    // Sent on 20 April, the commission moves to the half-month that ends on the 30th, and so to
    // the payday of 16 May.
    sent((await find('慢件'))[0]!.platform_order_sn)
    expect(await summary('2040-05-01 10:00:00')).toEqual(['15.00', '15.00', '0.00', 0])
    expect(await summary('2040-05-16 10:00:00')).toEqual(['0.00', '0.00', '15.00', 1500])
  } finally {
    // In `finally`, so that a failed expectation doesn't leave the setting behind for the tests
    // that follow.
    delete process.env.OPERATOR
  }
})

test('nobody reads the orders or figures of another partner', async () => {
  const mine = await find('')
  // `search` still carries the first partner's id, but the list goes by the caller.
  const others = await backend.call(people.partner, 'GET /tarvoPartner/public/getOrderList', search)
  expect(others.result.records.map(({ id }) => id)).not.toEqual(expect.arrayContaining(mine.map(({ id }) => id)))
  // Naming another partner's staff id isn't refused here; the figures just come back as zero.
  const figures = await backend.call(people.newcomer, 'POST /qelapi/partner/userDataStatistics', {
    partner_id: partner.staffId,
    start_time: before('90d'),
    end_time: now(),
  })
  expect(figures.data).toMatchObject({ sales_amount: '0.00', active_customer_count: 0 })
})
