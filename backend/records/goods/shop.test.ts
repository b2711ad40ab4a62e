import { afterAll, beforeAll, expect, it } from 'vitest'
import { db } from '../../core/database'
import { newId } from '../../core/ids'
import { earn } from '../../core/movements'
import { people, setClock, startBackend } from '../../testing'

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => {
  backend = await startBackend()
  setClock('2027-03-08 00:10:00')
  db.run('DELETE FROM shop_actions')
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
  expect(await summary('today')).toEqual([2, 2, 1])
  expect(await summary('all')).toEqual([3, 2, 1])
})

it('tells what is left of today’s red packets, of both kinds, and never less than nothing', async () => {
  const summary = async () => (await backend.call(undefined, 'POST /qelapi/statistics/redPacketSummaryV2', {})).data
  act('a', 'open red packet', '2027-03-07 20:00:00', { cents: 9900 })
  act('a', 'open red packet', '2027-03-08 00:03:00', { cents: 150 })
  earn({ key: 'today', cents: 25, user: people.talent.id, by: 'redPacket' })
  expect(await summary()).toEqual({
    today_distribute_amount: '1.75',
    mini_remain_amount: '498.50',
    app_remain_amount: '299.75',
  })
  act('b', 'open red packet', '2027-03-08 00:04:00', { cents: 60_000 })
  expect((await summary()).mini_remain_amount).toBe('0.00')
})
