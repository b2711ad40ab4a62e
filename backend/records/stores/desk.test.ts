/*
 * Plays a store's life through the endpoints: customers buy, commissions are settled, distributors
 * bring orders, and the owner edits the store. The clock is set by hand, because what the desk
 * shows depends on which half-month an order falls in and whether its payday has come. The tests
 * share one backend and its seeded people, so they compare balances before and after or pick out
 * their own orders. Amounts go in as cents and come back as text in yuan.
 */
import type { CustomerOrderState } from '../../../contract/customers/orders'
import { mkdirSync, writeFileSync } from 'node:fs'
import type { StoreOrderState } from '../../../contract/stores/desk'
import { dirname } from 'node:path'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { codePicture } from '../../beside/codePicture'
import { now } from '../../core/clock'
import { holdings } from '../../core/ledger'
import { buy } from '../../seeds/purchases'
import { people, resetClock, setClock, startBackend } from '../../testing'
import { addCustomer } from '../customers/customers'
import { storedAt } from '../files/files'

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
// The clock is shared, so without this the next test would start in the year the last one ended
// in.
afterEach(resetClock)
afterAll(() => backend.stop())

const { supervisor: owner, partner: other } = people
const paged = { pageNo: 1, pageSize: 10, search: '' }
const half = { startDate: '2030-03-01', endDate: '2030-03-15' }

/**
 * Each sale gets a customer of its own, and the order number is S followed by the name, which the
 * tests use to recognise it. The customer is added at the time of the order.
 */
function sell(name: string, cents: number, outcome?: CustomerOrderState, goods = '龙井', time = now()) {
  const customer = addCustomer({ partner_id: owner.id, name, wechat_pass_time: time })
  buy({ number: `S${name}`, customer, goods: { id: '', image: '', name: goods, cents } }, outcome, time)
}
const orders = async (order_status: StoreOrderState | '') =>
  (await backend.call(owner, 'GET /wxdistribution/getOrderList', { ...paged, order_status })).result.records

test('the desk counts what was sold, and the commission is paid a month after its half-month has begun', async () => {
  // The last second of the half-month: orders made now must still belong to it.
  setClock('2030-03-15 23:59:59')
  sell('甲', 9999)
  sell('乙', 20_000, '已完成', '咖啡')
  sell('丙', 90_000, '已退款')
  sell('丁', 70_000, '已取消')

  // Only 甲 and 乙 count: 9999 + 20000 cents are 299.99. The refunded and the cancelled order are
  // left out of the products and the customers too.
  expect((await backend.call(owner, 'GET /wxdistribution/wxAnalysis', half)).result).toEqual({
    products: 2,
    wx_user_count: 2,
    sum_sales_amount: '299.99',
  })
  const rank = (await backend.call(owner, 'GET /wxdistribution/myDistributionUserRank', { ...paged, ...half })).result
  // Ranked by what they paid, 200.00 before 99.99.
  expect(rank.records.map(({ user_nickname }) => user_nickname)).toEqual(['乙', '甲'])
  const goods = (
    await backend.call(owner, 'GET /wxdistribution/myDistributionGoods', { ...paged, ...half, search: '龙' })
  ).result
  // The search leaves only 龙井. Its commission is 15% of 99.99, which is 14.9985, and the fraction
  // of a cent is dropped.
  expect(goods.records).toEqual([
    { goods_name: '龙井', sum_goods_num: 1, sum_pay_amount: '99.99', sum_estimated_commission: '14.99' },
  ])

  // Keeps numbers of two characters, such as S甲, so that longer ones from the seeds don't disturb
  // the lists.
  const names = async (status: StoreOrderState | '') =>
    (await orders(status)).map(({ order_sn }) => order_sn).filter((sn) => sn.length === 2)
  // Without a status all four appear, even those that earn nothing.
  expect((await names('')).sort()).toEqual(['S丁', 'S丙', 'S乙', 'S甲'])
  expect((await names(20)).sort()).toEqual(['S乙', 'S甲'])
  // The cancelled order is under 5 and the refunded one under 41; 50 stays empty until the
  // commission is paid.
  expect([await names(5), await names(41), await names(50)]).toEqual([['S丁'], ['S丙'], []])

  // One second before payday the money is still pending: 14.99 for 甲 and 30.00 for 乙 make 44.99.
  setClock('2030-03-31 23:59:59')
  const data = async () => (await backend.call(owner, 'GET /wxdistribution/statistics/wxSettlementData')).result
  expect(await data()).toMatchObject({
    pending_settlement_commission: '44.99',
    estimatedStart: '2030-03-01',
    nextAccount: '2030-04-01',
  })
  // Taken before the clock moves on, so the differences below show only what is paid from here on,
  // whatever the owner held already.
  const had = holdings('wallet', owner.id).available
  setClock('2030-04-01 00:00:00')
  expect(await data()).toMatchObject({
    monthly_settled_income: '44.99',
    settledStart: '2030-03-01',
    settledEnd: '2030-03-15',
  })
  expect(holdings('wallet', owner.id).available - had).toBe(4499)
  // The payment has moved both orders to 50, which was empty above.
  expect((await names(50)).sort()).toEqual(['S乙', 'S甲'])

  // The mini program can tell of an order after its half-month was paid.
  setClock('2030-04-02 00:00:00')
  // Dated 15 March but told on 2 April. Its 15.00 is added to what was settled, 44.99 + 15.00 =
  // 59.99, and reaches the wallet without waiting for another payday.
  sell('戌', 10_000, '已发货', '龙井', '2030-03-15 10:00:00')
  expect(await data()).toMatchObject({ monthly_settled_income: '59.99' })
  expect(holdings('wallet', owner.id).available - had).toBe(5999)

  const month = { pageNo: 1, pageSize: 99, month: '2030-04' }
  const bills = (await backend.call(owner, 'GET /wxStore/statistics/myStoreDisBillPage', month)).result.records
  // The late order has a bill of its own, listed first; the earlier bill keeps its amount.
  expect(bills.map(({ amount }) => amount)).toEqual(['15.00', '44.99'])
  // The remark is JSON in a text field. Its actual_amount is the 299.99 of sales, not the
  // commission of 44.99.
  expect(JSON.parse(bills[1]!.remark)).toEqual({
    settlementStartTime: '2030-03-01',
    settlementEndTime: '2030-03-15',
    actual_amount: '299.99',
  })
})

test('the owner reads their own distributors with masked numbers, and what came by them', async () => {
  setClock('2031-05-10 12:00:00')
  const { openid } = (await backend.operate(`POST stores/${owner.phone}/distributors`, {
    name: '小满',
    phone: '13912345678',
  })) as { openid: string }
  const order = { customer: '13912340001', goods: '赣南脐橙 5斤装', amount: '100', distributor: openid }
  // The same order is reported twice under one number and must count once, hence the count of 1
  // and the 100.00 below.
  for (const _again of [1, 2]) await backend.operate('POST shop/S9/paid', order)

  const list = (await backend.call(owner, 'GET /wxdistribution/wxmini/distributionUserList', paged)).result.records
  expect(list).toMatchObject([{ openid, nickname: '小满', mobile: '139****5678' }])
  const read = (who: typeof owner, month_tab: number) =>
    backend.call(who, 'GET /wxdistribution/distribution/userInfo', { openid, month_tab })
  // Of the 100.00, the distributor's figures are 1.50 and 0.50.
  expect((await read(owner, 0)).result).toMatchObject({
    sum_pay_amount: '100.00',
    sum_secondary_distribution: '0.50',
    sum_estimated_commission: '1.50',
    count: 1,
  })
  expect((await read(owner, 1)).result).toMatchObject({ sum_pay_amount: '0.00', count: 0 })
  // The distributor belongs to the supervisor's store, so another partner is refused.
  expect((await read(other, 0)).success).toBe(false)
})

test('only the owner renames a store, and not to nothing', async () => {
  const read = async () => (await backend.call(other, 'GET /wxdistribution/getStoreInfo', { id: '' })).result!
  const store = await read()
  const save = (who: typeof other, changes: object) =>
    backend.call(who, 'POST /wxdistribution/editStoreName', { id: store.id, ...changes })
  // The store's id is right but the caller isn't its owner, and the answer is the same as for a
  // store that doesn't exist.
  expect(await save(owner, { store_name: '别人的店' })).toMatchObject({ success: false, code: 400 })
  expect(await save(other, { store_name: ' ' })).toMatchObject({ success: false, message: '请输入店铺名称' })
  // 31 characters are one more than allowed.
  expect(await save(other, { store_name: '长'.repeat(31) })).toMatchObject({
    success: false,
    message: '店铺名称最多30个字',
  })
  // None of the three refused attempts may have changed anything.
  expect(await read()).toEqual(store)
  expect(await save(other, { store_name: '新店名' })).toMatchObject({ success: true, result: '保存成功' })
  expect(await read()).toEqual({ ...store, store_name: '新店名' })
})

test('only a picture with the code of a contact becomes the owner’s contact code', async () => {
  const store = (await backend.call(other, 'GET /wxdistribution/getStoreInfo', { id: '' })).result!
  // Writes straight to where an uploaded file would lie and returns the address by which the app
  // would name it.
  const upload = (name: string, content: string | Buffer) => {
    const place = `upFiles/upload/${name}.png`
    mkdirSync(dirname(storedAt(place)), { recursive: true })
    writeFileSync(storedAt(place), content)
    return `/files/${place}`
  }
  // `codePicture` gives a data URL; what follows the comma is the picture in base64.
  const code = (text: string) => Buffer.from(codePicture(text).split(',')[1]!, 'base64')
  const right = upload('right', code('https://work.weixin.qq.com/u/vc1'))
  // A real code that leads elsewhere, a file that is no picture, and an address outside the
  // uploads.
  const wrong = [
    upload('wrong', code('https://example.com/')),
    upload('text', 'no picture'),
    'https://example.com/a.png',
  ]
  // The picture can be saved in two ways, by the store's own endpoint and by the general form
  // edit, and both have to give the same verdict.
  const save = async (personal_wechat_qr_code: string) => [
    (await backend.call(other, 'POST /wxdistribution/editStoreName', { ...store, personal_wechat_qr_code })).success,
    (
      await backend.call(other, 'POST /application/edit', {
        code: 'XCXFXDPGL',
        id: store.id,
        personal_wechat_qr_code,
      })
    ).success,
  ]
  for (const picture of wrong) expect(await save(picture)).toEqual([false, false])
  expect((await backend.call(other, 'GET /wxdistribution/getStoreInfo', { id: '' })).result).toEqual(store)
  expect(await save(right)).toEqual([true, true])

  // Everybody's photos wait behind the pictures of one who sends them without end.
  for (let time = 0; time < 5; time++) await save(wrong[0]!)
  // This runs last because the limit would also turn away the good picture. The message is
  // compared, since a wrong picture would fail anyway.
  const sent = { ...store, personal_wechat_qr_code: wrong[0]! }
  expect((await backend.call(other, 'POST /wxdistribution/editStoreName', sent)).message).toContain('太频繁')
})
