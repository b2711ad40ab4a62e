/*
 * Pins how a wallet bill becomes a title, an amount, steps and rows. Each case changes a few
 * fields of one complete bill, and the layout is flattened into text and a plain record for
 * comparing. The bill's times are words such as "thawed" instead of dates, so an expected text
 * shows which field it came from.
 */
import { expect, test } from 'vitest'
import type { WalletBill } from '@contract/money'
import { billLayout } from './billLayout'

/**
 * The case's fields are spread last and win. Their values are untyped, so that codes can also be
 * tried as text or null.
 */
const bill = (fields: Partial<Record<keyof WalletBill, unknown>>) =>
  ({
    way: '',
    business_name: '客服结算',
    task_name: '探店短视频',
    task_number: 'RW1',
    merchant_name: '周成的小店',
    amount: '50.00',
    paying_taxes: '0.00',
    refund_amount: '0.00',
    balance: '120.00',
    create_time: 'begun',
    thaw_time: 'thawed',
    end_time: 'ended',
    remark: '填写错误',
    ...fields,
  }) as WalletBill

/** The layout as somebody reads it. */
function read(fields: Parameters<typeof bill>[0]) {
  const { title, amount, steps = [], rows } = billLayout(bill(fields))
  // A step with a status is marked with ">". A layout without steps reads as empty text.
  const shownSteps = steps.map(({ title, time, status }) => `${status ? '>' : ''}${title} ${time}`)
  return [
    title,
    amount,
    shownSteps.join(', '),
    Object.fromEntries(rows.map(({ label, text }) => [label, text])),
  ] as const
}

/**
 * The amount of a withdrawal is negative and its tax positive; 100.00 less 6.40 gives the 93.60
 * that arrives.
 */
const taken = { way: '支付宝提现', amount: '-100.00', paying_taxes: '6.40' }
/**
 * The space at the end belongs here: the last step has no time yet, and title and time are joined
 * by a space.
 */
const before = '发起提现 begun, >平台处理中 一个工作日, 提现成功 '
const settled = '发起结算 begun, 预计结算时间 thawed, >结算成功 ended'
const frozen = '发起结算 begun, >预计结算时间 thawed'

// States 40 and 41 read alike, as numbers or as text. The paid withdrawal has no icon type and is
// known by its way, whereas icon type 1 makes a red packet even of a bill whose way is a
// withdrawal. Frozen pay without a thaw time shows the complaint as its current step.
test.each([
  [
    'a withdrawal under way',
    { ...taken, icon_type: 4, money_state: 40, end_time: null },
    '提现：提现中',
    '¥ -100.00',
    before,
  ],
  [
    'one that takes longer',
    { ...taken, icon_type: '4', money_state: '41', end_time: null },
    '提现：提现中',
    '¥ -100.00',
    before,
  ],
  [
    'a paid one',
    { ...taken, money_state: 50 },
    '提现：提现成功',
    '¥ -100.00',
    '发起提现 begun, 平台处理中 一个工作日, >提现成功 ended',
  ],
  [
    'a failed one',
    { ...taken, icon_type: 4, money_state: 60 },
    '提现：提现失败',
    '¥ -100.00',
    '发起提现 begun, 平台处理中 一个工作日, >提现失败 ended',
  ],
  ['pay', { icon_type: 2, money_state: 20 }, '结算：探店短视频', '+50.00', settled],
  ['frozen pay', { icon_type: 2, money_state: 12 }, '结算：探店短视频', '+50.00', frozen],
  [
    'pay under a complaint',
    { icon_type: 2, money_state: 12, thaw_time: null },
    '结算：探店短视频',
    '+50.00',
    '发起结算 begun, >投诉处理中 ',
  ],
  ['returned pay', { icon_type: 2, money_state: 30, amount: '-50.00' }, '退回：探店短视频', '-50.00', ''],
  ['customer service', { way: '客服审核收入', money_state: 10 }, '客服结算：客服结算', '+50.00', frozen],
  ['a fee', { icon_type: 0, way: '实名认证', amount: '-1.00' }, '实名认证', '-1.00', ''],
  ['a red packet, whatever its way', { icon_type: 1, way: '微信提现' }, '日常红包：客服结算', '+50.00', ''],
  ['orders, which have no code', { icon_type: null, way: '订单收益结算' }, '客服结算', '+50.00', ''],
  [
    'the price of a sample, which is no red packet',
    { icon_type: null, way: '样品返现', business_name: '样品返现' },
    '样品返现',
    '+50.00',
    '',
  ],
])('%s', (_what, fields, title, amount, steps) => {
  // Only title, amount and steps are compared here; the rows have tests of their own below.
  expect(read(fields).slice(0, 3)).toEqual([title, amount, steps])
})

test('a withdrawal tells what arrives, and a failed one no balance', () => {
  const [, , , paid] = read({ ...taken, money_state: 50 })
  expect(paid).toMatchObject({
    税前金额: '¥100.00',
    综合税金: '¥6.40',
    实际到账: '¥93.60',
    到账时间: 'ended',
    账户余额: '¥120.00',
  })
  // Amount and tax are the same as for the paid one, yet nothing arrives, and the rows for arrival
  // time and balance are missing altogether.
  const [, , , failed] = read({ ...taken, money_state: 60 })
  expect(failed).toMatchObject({ 实际到账: '¥0.00', 失败原因: '网络错误', 支付方式: '账户余额' })
  expect(Object.keys(failed)).not.toContain('到账时间')
  expect(Object.keys(failed)).not.toContain('账户余额')
})

// The remark is read by the kind of bill: as JSON with a period and a sum for settled orders, as a
// month for subsidies, and as plain text elsewhere. In the last case it is empty and the reason
// shown is the task's name. Other rows may be present, since the match is partial.
test.each([
  [
    {
      icon_type: null,
      way: '订单收益结算',
      remark: '{"settlementStartTime":"2026-11-01","settlementEndTime":"2026-11-15","actual_amount":"176.00"}',
    },
    { 结算时间: '2026-11-01至2026-11-15', 实际销售总金额: '¥176.00' },
  ],
  [{ icon_type: null, way: '平台补贴', remark: '2026-11' }, { 说明: '2026年11月' }],
  [{ icon_type: 2, way: '寄样视频收入', remark: '高山云雾绿茶' }, { 说明: '高山云雾绿茶' }],
  [
    { icon_type: 3, remark: '延误赔偿' },
    { 说明: '延误赔偿', 工作名称: '探店短视频' },
  ],
  [{ icon_type: 0, way: '工作赔偿退回', remark: '' }, { 扣款原因: '探店短视频' }],
])('%o tells what it was for', (fields, rows) => {
  const [, , , shown] = read(fields)
  expect(shown).toMatchObject(rows)
})

test('pay tells when it arrives, by its state', () => {
  // Finds the first row whose label ends in 时间, so a time row placed before it would change the
  // result.
  const when = (fields: Parameters<typeof bill>[0]) => {
    const [, , , rows] = read(fields)
    return Object.entries(rows).find(([label]) => label.endsWith('时间'))
  }
  // In the same state 12, icon type 2 gives an estimate from the thaw time, while icon type 3
  // gives the end time as the arrival.
  expect(when({ icon_type: 2, money_state: 12 })).toEqual(['预估到账时间', 'thawed'])
  expect(when({ icon_type: 3, money_state: 12 })).toEqual(['到账时间', 'ended'])
  expect(when({ icon_type: 2, money_state: 30 })).toEqual(['退回时间', 'ended'])
  // An empty merchant name removes its row instead of leaving it blank.
  const [, , , returned] = read({ icon_type: 2, money_state: 30, refund_amount: '50.00', merchant_name: '' })
  expect(returned).toMatchObject({ 退回金额: '¥50.00', 工作ID: 'RW1' })
  expect(Object.keys(returned)).not.toContain('发布商家')
})
