/*
 * Takes shop orders and customers through a started backend and checks what follows: the
 * commission a partner reads over the API, and the completed steps and customer rows, read
 * straight from the database. All tests share one backend and nothing is reset between them, so
 * each uses phone and order numbers of its own. Within a test the calls build on each other, so
 * their order matters.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { db } from '../../core/database'
import { people, startBackend } from '../../testing'
import { createUser } from '../people/users'

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

const { partner } = people
const phone = '13912345001'
const tell = (event: string, more = {}) => backend.operate(`POST shop/A1/${event}`, more)
const did = (what: string, more = {}) => backend.operate(`POST customers/${what}`, { customer: phone, ...more })

const commission = async () => {
  const asked = { pageNo: 1, pageSize: 10, id: '', flag: 0, startDate: '', endDate: '', vip: '0' }
  const { records } = (
    await backend.call(partner, 'GET /tarvoPartner/public/getOrderList', { ...asked, platform_order_sn: 'A1' })
  ).result
  return records.map(({ order_status_name, goodsList }) => [order_status_name, goodsList[0]!.commission])
}
/**
 * Completed steps only, in the order of their rows and not of their completion: further down the
 * app step comes first, although the free goods were had before it.
 */
const steps = (customer: unknown) =>
  db
    .all<{ step: string }>(
      'SELECT subsidy_dimension_id_name AS step FROM customer_steps WHERE customer_id = ? AND completion_status = 3 ORDER BY id',
      customer as string,
    )
    .map(({ step }) => step)

test('an order goes its way once, however often the shop tells of it', async () => {
  const order = { customer: phone, name: '新客', through: partner.phone, goods: '赣南脐橙 5斤装', count: 2 }
  const { customer } = await tell('ordered', order)
  expect(await commission()).toEqual([])
  expect(await tell('sent')).toEqual({ error: '订单待付款，不能变为已发货。' })
  expect(await tell('ordered', { ...order, customer: '张丽' })).toHaveProperty('error')

  for (const _again of [1, 2]) await tell('paid')
  // Not a contact yet: a tenth of the 15% that the library promises.
  expect(await commission()).toEqual([['已付款', '1.19']])
  // Becoming a contact also raises the commission of an order that is already paid: 15% of two
  // pieces at 39.90, 79.80 in all, is 11.97, where a tenth of it was 1.197, cut to 1.19.
  await did('contact')
  expect(await commission()).toEqual([['已付款', '11.97']])
  expect(steps(customer)).toEqual(['新增企业微信', '完成小额交易'])

  // The late 'paid' changes nothing: its time is already set, and that is looked at before the
  // state, which would refuse it.
  for (const event of ['sent', 'received', 'paid']) await tell(event)
  expect(await commission()).toEqual([['结算中', '11.97']])
  // The amount is the total given back so far, so the second call finds 39.90 already noted and
  // leaves the order alone. 15% of the remaining 39.90 is 5.985, cut to 5.98.
  for (const _again of [1, 2]) await tell('refunded', { amount: '39.90', left: 1 })
  expect(await commission()).toEqual([['结算中', '5.98']])
  expect(await tell('refunded', { amount: '10' })).toHaveProperty('error')
  expect(await tell('refunded')).toMatchObject({ status: '已退款' })
  expect(await commission()).toEqual([['已退款', '0.00']])
  // Nobody is led to a deal by goods that went back.
  expect(steps(customer)).toEqual(['新增企业微信'])
  expect(await tell('cancelled')).toEqual({ error: '订单已退款，不能变为已取消。' })
})

test('a first purchase stays one where the buyer keeps the goods and has less than half of the money back', async () => {
  const order = { customer: '13912345005', goods: '赣南脐橙 5斤装', through: partner.phone }
  const { customer } = await backend.operate('POST shop/K1/paid', order)
  const stepsAfter = async (amount: string) => {
    await backend.operate('POST shop/K1/refunded', { amount })
    return steps(customer)
  }
  // Both amounts are totals, and the calls run from left to right. After 10 the buyer keeps 29.90
  // of 39.90, more than went back; after 20 only 19.90 is kept, and the step is undone.
  expect([await stepsAfter('10'), await stepsAfter('20')]).toEqual([['完成小额交易'], []])
})

test('who comes through nobody fills the pool, and registering counts as having the app', async () => {
  const other = '13912345002'
  const { customer } = await backend.operate('POST customers/look', { customer: other, goods: '赣南脐橙 5斤装' })
  const read = () => db.one('SELECT standing, client_review_info FROM customers WHERE id = ?', customer as string)
  expect(read()).toEqual({ standing: 'pool', client_review_info: '浏览了赣南脐橙 5斤装' })
  expect(await backend.operate('POST customers/contact', { customer: other })).toHaveProperty('error')
  expect(await backend.operate('POST customers/recharge', { customer: other })).toHaveProperty('error')
  await backend.operate('POST customers/free', { customer: other, goods: '纯棉中筒袜 5双装' })
  createUser({ phone: other })
  expect(steps(customer)).toEqual(['下载TarvoAPP', '完成零元购'])

  // The phone among these details must not replace the customer's own: the calls below still reach
  // the same customer by the old number.
  const about = { gender: 1, age: '36岁', phone: '1' }
  await backend.operate('POST customers/introduce', { customer: other, about })
  await backend.operate('POST risk/judge', { customer: other, score: 35, because: '虚假助力' })
  const friend = await backend.operate('POST customers/vote', { customer: '13912345003', friend: other })
  expect(db.one('SELECT age, risk_level FROM customers WHERE id = ?', customer as string)).toEqual({
    age: '36岁',
    risk_level: 'black',
  })
  expect(db.one('SELECT invited_by FROM customers WHERE id = ?', friend.customer as string)).toEqual({
    invited_by: customer,
  })
})

test('whoever comes by a friend who sells for a store is a customer of its owner', async () => {
  const { openid: distributor } = await backend.operate(`POST stores/${partner.phone}/distributors`, {
    name: '小满',
    phone: '13912345678',
  })
  // Nothing says through whom the order came, so the partner has to follow from the distributor
  // alone.
  const order = { customer: '13912345004', goods: '赣南脐橙 5斤装', distributor }
  const { customer } = await backend.operate('POST shop/D1/paid', order)
  expect(db.one('SELECT partner_id, standing FROM customers WHERE id = ?', customer as string)).toEqual({
    partner_id: partner.id,
    standing: 'kept',
  })
})
