/*
 * Checks how carrier events are read and which rows an order shows at each state. Orders hold just
 * the fields that a case needs and are cast to the full type.
 */
import { expect, test } from 'vitest'
import type { InfluencerSample } from '@contract/distribution/samples'
import { rowsOf, traceState, tracesOf } from './rows'

// The first text holds both 派送 and 签收 and still counts as signed, since 签收 is looked for first.
test.each([
  ['快件正在派送，请准备签收', '已签收'],
  ['正在派送', '派送中'],
  ['已揽收', '已揽收'],
  ['离开郑州', '运输中'],
])('"%s" is %s', (AcceptStation, state) => expect(traceState({ AcceptStation })).toBe(state))

// "null" parses without an error but is no array, so it reaches the empty list by another path
// than "{oops".
test('events that can’t be read are none', () => {
  expect([tracesOf('{oops'), tracesOf(''), tracesOf('null')]).toEqual([[], [], []])
})

test.each([
  ['60', '', '订单编号 创建时间'],
  [70, '', '订单编号 创建时间 客服审核时间'],
  [10, '', '订单编号 支付方式 创建时间 下单时间'],
  [20, '', '订单编号 支付方式 创建时间 下单时间'],
  [20, '已揽收', '订单编号 支付方式 创建时间 下单时间 发货时间'],
  [30, '离开郑州', '订单编号 支付方式 创建时间 下单时间 发货时间 到货时间'],
])('an order at %s with the event "%s" shows %s', (order_status, event, labels) => {
  // The event goes into the order as well as the list: the shipping row depends on the first, the
  // arrival time on the second.
  const order = { order_status, latest_logistics_trajectory: event, payment_method: 0 } as unknown as InfluencerSample
  const rows = rowsOf(order, event ? [{ AcceptTime: '2026-01-01 08:00:00', AcceptStation: event }] : [])
  expect(rows.map(({ label }) => label).join(' ')).toBe(labels)
  // None of these events says 签收, so the arrival row is blank even where it is shown.
  expect(rows.find(({ label }) => label === '到货时间')?.text ?? '').toBe('')
})

test('whoever has paid for a sample reads when the price comes back, and when it came', () => {
  const paid = { order_status: 30, payment_method: 1, payment_amount: '39.90' } as unknown as InfluencerSample
  const returned = (returned_time: string | null) => rowsOf({ ...paid, returned_time }, []).at(-1)
  expect(returned(null)).toEqual({ label: '费用返还', text: '达人通过专属链接出单并过了退货期后返还' })
  expect(returned('2027-04-16 00:00:00')?.text).toBe('2027-04-16 00:00:00')
})
