/*
 * Starts one backend for the whole run and sends shop events to a distribution take it already
 * holds. With the clock set by hand, the test then reads the sales figures as the talent and as
 * the merchant, before and after an even hour. Orders must come before the first reading, since
 * both readings judge the same three.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { MerchantTake } from '../../../contract/tasks/reviews'
import { db } from '../../core/database'
import { people, resetClock, setClock, startBackend } from '../../testing'
import type { Take } from './takes'

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

const { merchant } = people
const takeOf = (kind: string) =>
  db.one<Take>(
    `SELECT takes.* FROM takes JOIN tasks ON tasks.id = task_id WHERE ${kind} AND takes.merchant_id = ? LIMIT 1`,
    merchant.id,
  )!

test('talent and merchant read what distribution work has sold, as of the last even hour', async () => {
  const take = takeOf('task_type = 13')
  const shop = (order: string, event: string, more: object = {}) => backend.operate(`POST shop/${order}/${event}`, more)
  // The amount is for the whole order, not for each piece: W1 alone brings 100 for its two.
  const goods = { customer: '13912340077', goods: '赣南脐橙 5斤装', amount: '100', count: 2 }
  setClock('2031-06-01 13:59:00')
  for (const order of ['W1', 'W2', 'W3']) await shop(order, 'paid', { ...goods, take: take.id })
  await shop('W2', 'refunded')
  await shop('W3', 'refunded', { amount: '40', left: 1 })
  const other = takeOf('task_type <> 13')
  expect(await shop('W4', 'paid', { ...goods, take: other.id })).toEqual({
    error: '这不是一份分销工作，不能带来订单。',
  })

  // The talent's answer is the measure for the merchant's row, so each reading also proves that
  // both sides agree.
  const read = async () => {
    const own = await backend.call({ id: take.user_id }, 'GET /user/tasks/getMyTaskInfo', { feedbackId: take.id })
    const asked = { taskId: take.task_id, tabType: 5, eType: 0, pageNo: 1, pageSize: 50 }
    const { records } = (await backend.call(merchant, 'GET /merchant/tasks/findTaskUserByStatus', asked)).result
    const { sales_volume, sales_revenue, sales_update_time } = own.result
    const figures = { sales_volume, sales_revenue, sales_update_time }
    expect((records as MerchantTake[]).find(({ id }) => id === take.id)).toMatchObject(figures)
    return { ...figures, commission: own.result.commission }
  }
  const nothing = { sales_volume: 0, sales_revenue: '0.00', commission: '0.00' }
  // At 13:59 the last even hour is 12:00, before any order.
  expect(await read()).toEqual({ ...nothing, sales_update_time: '2031-06-01 12:00:00' })
  setClock('2031-06-01 14:00:30')
  // W1 leaves 2 pieces and 100, W2 nothing, W3 1 piece and 100 - 40 = 60; the commission is 15% of
  // 160.
  expect(await read()).toEqual({
    sales_volume: 3,
    sales_revenue: '160.00',
    commission: '24.00',
    sales_update_time: '2031-06-01 14:00:00',
  })
  resetClock()
})
