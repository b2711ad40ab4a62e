import { expect, test } from 'vitest'
import type { WalletBill } from '@contract/money'
import { billRow, monthSums } from './walletBill'

const bill = (fields: Partial<Record<keyof WalletBill, unknown>>) =>
  ({
    icon_type: 2,
    way: '',
    business_name: '赏金任务',
    task_name: '探店短视频',
    amount: '50.00',
    paying_taxes: '0.00',
    balance: '120.00',
    money_state: 20,
    time: '2026-05-01 12:00:00',
    ...fields,
  }) as WalletBill

const taken = { icon_type: 4, business_name: '支付宝提现', task_name: '', amount: '-100.00', paying_taxes: '10.00', money_state: 50 }

test.each([
  ['pay', {}, { title: '赏金任务', about: '探店短视频', time: '05月01日 12:00', amount: '￥50.00', remainder: '余额：￥120.00', isIncome: true }],
  ['a withdrawal', taken, { state: { text: '提现成功' }, amount: '￥-100.00', afterTax: '税后金额：￥90.00', tax: '个税：￥10.00', isIncome: false }],
  ['one under way', { ...taken, icon_type: '4', money_state: '41' }, { state: { text: '提现中' }, icon: '/static/images/pages_mine/txz.png' }],
  ['frozen money', { money_state: 10, thaw_time: '2024-06-30 12:00:00' }, { remainder: '2024.06.30可结算' }],
  ['a red packet', { icon_type: 1, business_name: '签到', task_name: '' }, { title: '日常红包', about: '签到' }],
  ['returned pay', { money_state: 30, amount: '-5.00' }, { icon: '/static/images/pages_mine/txtk.png', amount: '￥-5.00' }],
  ['an account in debt', { icon_type: 0, balance: '-3.00' }, { remainder: '余额：￥-3.00' }],
  ['earnings without a code', { icon_type: null }, { icon: '', amount: '￥50.00' }],
  ['a later change', { change_record_time: '2026-06-02 08:30:00' }, { time: '06月02日 08:30' }],
])('%s', (_what, fields, shown) => {
  expect(billRow(bill(fields))).toMatchObject(shown)
})

test('the sums of a month leave out what was taken back', () => {
  const bills = [bill({}), bill({ amount: '20.00' }), bill(taken), bill({ money_state: 30, amount: '-5.00' })]
  expect(monthSums(bills).map(({ text }) => text)).toEqual(['¥ 70.00', '¥ 100.00', '¥ 10.00'])
  expect(monthSums([]).map(({ text }) => text)).toEqual(['¥ 0.00', '¥ 0.00', '¥ 0.00'])
})
