/*
 * Takes orders of the app's shop from placing to receipt, refund or removal through the requests
 * that the app makes. Payments are settled with backend.pay, while backend.operate ships parcels,
 * lists refunds and moves the clock. One backend serves all the tests, so orders, refunds and
 * elapsed time carry over from one to the next. Tests that change an order first place a new one.
 * The last three look at coupons, the ranking of goods and the welcome of newcomers.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { orderRequests, type OrderRequest } from '../../../contract/goods/mallOrders'
import {
  mallOrderStates as states,
  sampleRequests,
  type MallOrderState,
  type SampleRequest,
} from '../../../contract/goods/orders'
import { payTypes, type PayType } from '../../../contract/money'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { goods } from '../../seeds/promotions'
import { newIntention, people, startBackend } from '../../testing'
import { createUser, phoneOfNobody } from '../people/users'

const { talent, partner } = people

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

/**
 * The value -1 is none of the states and asks for orders whatever their state.
 */
const list = async (orderStatus: MallOrderState | -1, who = talent) =>
  (await backend.call(who, 'POST /order/list', { orderStatus, pageNum: 1, pageSize: 50 })).result.records
/**
 * This just begins a payment. Nothing counts as paid until its result is handed to backend.pay.
 */
const pay = (id: string, payType: PayType = payTypes.wechat, who = talent) =>
  backend.call(who, 'GET /pay/payToPlaceAnOrder', { id, payType })
const ask = (id: string, status: OrderRequest, who = talent) =>
  backend.call(who, 'POST /order/up/status', { id, status })

async function place() {
  const [address] = (await backend.call(talent, 'POST /application/pageList', { code: 'SHDZ' })).result.records
  const { specs_list: specs } = (await backend.call(talent, 'GET /sample/getSpecsById', { product_id: goods.towel }))
    .result
  // Three pieces at 18.80 make the 56.40 that later tests expect back as a refund. Placing the
  // order already begins a payment, which is returned as first.
  const placed = await backend.call(talent, 'POST /sample/addOrder', {
    intention_key: newIntention(),
    zor_product_id: goods.towel,
    specification_id: specs[0]!.id,
    shipping_address_id: address!.id,
    product_count: 3,
    remark: '送人，请包好',
    total_amount: 56.4,
    payment_amount: 56.4,
    benefits_amount: '',
    payment_method: '支付宝',
  })
  // Takes the first unpaid order for the one just placed, so the list has to begin with the
  // newest.
  const [order] = await list(states.unpaid)
  return { order: order!, first: placed.result }
}
type Placed = Awaited<ReturnType<typeof place>>

test('an order is paid once, whichever way it was begun, shipped, followed and received', async () => {
  const { order, first } = await place()
  /** What the buyer is told of it. */
  const told = async () => {
    // The answer is dropped: the call is there to run before the cards are read from the database.
    await backend.call(talent, 'GET /task_processing_center/query_pending_quantity')
    // Compares just the start of about with the order's id, so a card also counts when more text
    // follows the id.
    const open = 'SELECT title FROM processing_cards WHERE complete_status = 0 AND substr(about, 1, ?) = ?'
    return db.all<{ title: string }>(open, order.id.length, order.id).map(({ title }) => title)
  }
  expect(await told()).toEqual(['订单还没有付款'])
  expect(order.sku_list).toMatchObject([{ quantity: 3, membership_price: '18.80', remark: '送人，请包好' }])
  expect((await pay(order.id, payTypes.wechat, partner)).success).toBe(false)
  const sold = async () =>
    (await backend.call(talent, 'GET /application/queryById', { code: 'JQSPGL', id: goods.towel })).result!.sales_volume
  const before = Number(await sold())
  // A second payment is begun while the first is still open. Beginning it puts the first out of
  // use, so money that arrives there goes back and the order is paid once, by WeChat. The sales
  // rise by the 3 pieces of one order, not by 6.
  const second = (await pay(order.id)).result
  expect([await backend.pay(first), await backend.pay(second)]).toEqual(['refunded', 'paid'])
  expect(await sold()).toBe(before + 3)
  expect((await backend.call(talent, 'POST /order/id', { id: order.id })).result).toMatchObject({
    order_status: states.paid,
    payment_method: payTypes.wechat,
    payment_method_name: '微信',
  })
  const news = async (who: typeof talent) =>
    (await backend.call(who, 'POST /order/message', { gb_code: 'QEL_GBXX' })).result.filter(
      ({ type }) => type === 'order',
    )
  expect((await news(partner))[0]).toMatchObject({ name: '林晓', savings: '33.30' })
  // Other users hear of the purchase, but the buyer does not.
  expect(await news(talent)).toEqual([])
  // Once paid, an order can be neither paid again nor cancelled, and its address is settled as
  // well.
  expect([(await pay(order.id)).success, (await ask(order.id, orderRequests.cancel)).success]).toEqual([false, false])
  expect(
    (await backend.call(talent, 'POST /order/address/up', { id: order.id, shipping_address_id: order.address_id }))
      .success,
  ).toBe(false)

  // The list holds exactly one title at each stage, so the card of the stage before must be
  // complete by then.
  expect(await told()).toEqual(['订单已付款，等待发货'])
  await backend.operate(`POST orders/${order.id}/ship`, { company: '中通快递', number: 'ZT9' })
  expect(await told()).toEqual(['您的包裹已发出'])
  // The parcel was shipped under the company's name but is looked up by its code, so the two have
  // to be matched.
  const where = (who: typeof talent) =>
    backend.call(who, 'POST /php/logistics/traces', { logistics_code: 'ZTO', logistics_no: 'ZT9' })
  expect((await where(talent)).result.Traces).toHaveLength(1)
  expect((await where(partner)).success).toBe(false)
  await backend.operate('POST clock', { advance: '20h' })
  const { Traces, RouteMapUrl } = (await where(talent)).result
  expect(Traces.map(({ AcceptStation }) => AcceptStation)).toEqual([
    expect.stringContaining('河南'),
    expect.any(String),
    expect.stringContaining('中通快递'),
  ])
  // RouteMapUrl is a path on the backend, so its address has to be put in front.
  expect(await (await fetch(backend.url + RouteMapUrl)).text()).toContain('金水区')
  expect((await ask(order.id, orderRequests.receive, partner)).success).toBe(false)
  expect((await ask(order.id, orderRequests.receive)).success).toBe(true)
  expect((await list(states.completed)).map(({ id }) => id)).toContain(order.id)
})

// Each case ends an order in its own way and returns a payment that was begun while the order was
// still open. That payment is settled afterwards, when the order can no longer take the money.
test.each([
  [
    'cancelled by its buyer',
    async ({ order, first }: Placed) => {
      await ask(order.id, orderRequests.cancel)
      return first
    },
    '订单已关闭。',
  ],
  [
    'out of time',
    async ({ order }: Placed) => {
      // After one hour the order can still be paid, so a payment can begin. The other 23 hours
      // complete a day, and the order runs out with that payment still open.
      await backend.operate('POST clock', { advance: '1h' })
      const late = (await pay(order.id)).result
      await backend.operate('POST clock', { advance: '23h' })
      return late
    },
    '订单已超时取消。',
  ],
])('what is paid for an order %s goes back once, and its buyer is told', async (_, end, reason) => {
  const placed = await place()
  const { order } = placed
  const payment = await end(placed)
  // The same payment is reported twice and has to get the same answer both times.
  expect([await backend.pay(payment), await backend.pay(payment)]).toEqual(['refunded', 'refunded'])
  expect((await backend.call(talent, 'POST /order/id', { id: order.id })).result.order_status).toBe(states.cancelled)
  const refunds = async () =>
    (await backend.operate('GET refunds')) as unknown as { reason: string; cents: number; done_time: string | null }[]
  // The amount is in cents, so 56_40 stands for 56.40 yuan. An empty done_time means that the
  // money is still on its way.
  expect((await refunds())[0]).toMatchObject({ reason, cents: 56_40, done_time: null })
  const told = db.all<{ content: string }>(
    "SELECT content FROM notifications WHERE receiver = ? AND title = '付款已退回'",
    talent.staffId,
  )
  // Both cases run on one database, so the notice of the earlier case is there too and the last
  // row is the one to look at.
  expect(told.at(-1)!.content).toContain(reason)
  await backend.operate('POST clock', { advance: '1h' })
  // The list itself is not needed. The call gives the backend a request to handle after the clock
  // has moved, before done_time is read again.
  await list(states.unpaid)
  expect((await refunds())[0]!.done_time).toBeTruthy()
})

test('what was paid goes back until the parcel is sent, and what came to nothing leaves the list', async () => {
  const { order, first } = await place()
  const move = async (status: SampleRequest) =>
    (await backend.call(talent, 'POST /sample/upOrderstatus', { id: order.id, status })).success
  // An unpaid order has nothing to give back, and it cannot be removed while it is still open.
  expect([await move(sampleRequests.refund), await move(sampleRequests.remove)]).toEqual([false, false])
  await backend.pay(first)
  expect(await move(sampleRequests.remove)).toBe(false)
  // The first request ends the order, so the second finds nothing to refund.
  expect([await move(sampleRequests.refund), await move(sampleRequests.refund)]).toEqual([true, false])
  const refunds = (await backend.operate('GET refunds')) as unknown as { cents: number; reason: string }[]
  // Refunds of other tests are in the same list, so they are told apart by their reason.
  expect(refunds.filter(({ reason }) => reason === '您已申请退款。')).toMatchObject([{ cents: 56_40 }])
  expect(await move(sampleRequests.remove)).toBe(true)
  expect((await list(-1)).map(({ id }) => id)).not.toContain(order.id)

  // The one order shipped by these tests has been received by now, so this one comes from the data
  // that the backend starts with.
  const [shipped] = await list(states.shipped)
  const { success } = await backend.call(talent, 'POST /sample/upOrderstatus', {
    id: shipped!.id,
    status: sampleRequests.refund,
  })
  expect(success).toBe(false)
})

test('a coupon that has ended makes nothing cheaper, and the next ones come', async () => {
  const coupons = async () => {
    const wish = { pageNo: 1, pageSize: 50, search: '', adzoneId: 1 }
    const { resultList } = (await backend.call(talent, 'POST /tbk/material/optional', wish)).result.result
    return resultList.filter(({ couponAmount }) => couponAmount).length
  }
  const first = await coupons()
  expect(first).toBeGreaterThan(0)
  // Sets the end to the present moment, which must already count as ended.
  db.run('UPDATE mall_deals SET coupon_end_time = ? WHERE coupon_amount > 0', now())
  expect(await coupons()).toBe(0)
  await backend.operate('POST clock', { advance: '30d' })
  expect(await coupons()).toBe(first)
})

test('the shop ranks its goods by what sells or earns most, and by nothing else', async () => {
  const ranked = async (rankBy: string) => {
    const { records } = (
      await backend.call(talent, 'POST /application/pageList', { code: 'JQSPGL', pageSize: 50, rankBy })
    ).result
    return records.map((row) => Number(row[rankBy]))
  }
  for (const column of ['sales_volume', 'commodity_commission_ratio']) {
    const values = await ranked(column)
    // toSorted returns a copy, so the order received is compared with a sorted one and not with
    // itself. Equal values may stand in either order.
    expect(values).toEqual(values.toSorted((one, other) => other - one))
  }
})

test('newcomers are welcomed as long as they are there', async () => {
  const id = createUser({ phone: '13912340001', realname: '小满' })
  const names = async () =>
    (await backend.call(partner, 'POST /order/message', { gb_code: 'QEL_GBXX' })).result.map(({ name }) => name)
  expect(await names()).toContain('小满')
  // The user's row and name stay. Changing the phone to one that belongs to nobody is enough to
  // end the welcome.
  db.update('users', id, { phone: phoneOfNobody(id) })
  expect(await names()).not.toContain('小满')
})
