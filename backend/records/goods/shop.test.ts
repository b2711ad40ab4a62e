/*
 * Checks the shop's statistics through their endpoints against a running backend. Actions are
 * inserted straight into shop_actions, so the triggers of the schema do the counting as they would
 * in use. The tests share one database and one clock, and rows of an earlier test are still there
 * in the later ones.
 */
import { afterAll, beforeAll, expect, it } from 'vitest'
import { db } from '../../core/database'
import { newId } from '../../core/ids'
import { earn } from '../../core/movements'
import { people, setClock, startBackend } from '../../testing'

let backend: Awaited<ReturnType<typeof startBackend>>
// Ten minutes past midnight puts 23:59 on the day before and 00:01 on today. shop_totals has to be
// emptied as well, since its trigger counts up on insert and nothing counts it down on delete.
beforeAll(async () => {
  backend = await startBackend()
  setClock('2027-03-08 00:10:00')
  for (const table of ['shop_actions', 'shop_customers', 'shop_totals']) db.run(`DELETE FROM ${table}`)
})
afterAll(() => backend.stop())

const act = (customer_id: string, did: string, create_time: string, more = {}) =>
  db.insert('shop_actions', { id: newId(), customer_id, did, create_time, ...more })

it('counts each customer once, by the day in China, and knows who has come back', async () => {
  act('a', 'order', '2027-03-07 23:59:00')
  act('a', 'order', '2027-03-08 00:01:00')
  act('a', 'order', '2027-03-08 00:02:00')
  act('b', 'order', '2027-03-08 00:05:00')
  act('c', 'look', '2027-03-07 12:00:00')
  const summary = async (date_type: 'today' | 'all') => {
    const { data } = await backend.call(undefined, 'POST /qelapi/statistics/customerSummary', { date_type })
    return [data.active_customer_count, data.order_customer_count, data.repurchase_customer_count]
  }
  // Today a and b were active and both ordered, and a had ordered before: 2, 2, 1. Over all time c
  // is added, who just looked: 3, 2, 1.
  expect(await summary('today')).toEqual([2, 2, 1])
  expect(await summary('all')).toEqual([3, 2, 1])
})

it('tells what is left of today’s red packets, of both kinds, and never less than nothing', async () => {
  const summary = async () => (await backend.call(undefined, 'POST /qelapi/statistics/redPacketSummaryV2', {})).data
  act('a', 'open red packet', '2027-03-07 20:00:00', { cents: 9900 })
  act('a', 'open red packet', '2027-03-08 00:03:00', { cents: 150 })
  earn({ key: 'today', cents: 25, user: people.talent.id, by: 'redPacket' })
  // Yesterday's 9900 cents are left out. 150 and 25 make 1.75; 500.00 less 1.50 leaves 498.50, and
  // 300.00 less 0.25 leaves 299.75.
  expect(await summary()).toEqual({
    today_distribute_amount: '1.75',
    mini_remain_amount: '498.50',
    app_remain_amount: '299.75',
  })
  // With the 150 from before this makes 60150 cents, more than the 50000 of the day.
  act('b', 'open red packet', '2027-03-08 00:04:00', { cents: 60_000 })
  expect((await summary()).mini_remain_amount).toBe('0.00')
})

it('counts what has been taken of each gift', async () => {
  const ask = async () => {
    const { data } = await backend.call(undefined, 'POST /qelapi/statistics/zeroGoodsRank', { page: 1, limit: 10 })
    return data.list.map(({ goods_name, received_count, remain_stock_num }) => [
      goods_name,
      received_count,
      remain_stock_num,
    ])
  }
  const [first, second, third] = await ask()
  const { spec_id } = db.one<{ spec_id: string }>(
    'SELECT spec_id FROM shop_goods WHERE goods_name = ?',
    `${third![0]}`,
  )!
  // A hundred more bring the third gift to the top and use up its stock, while the other two move
  // down in their old order.
  for (let at = 0; at < 100; at++) act('a', 'take free goods', '2027-03-08 00:06:00', { spec_id })
  expect(await ask()).toEqual([[third![0], Number(third![1]) + 100, 0], first, second])
})
