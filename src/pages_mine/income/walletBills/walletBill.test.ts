/*
 * Checks how a bill becomes a row of the list, which state a withdrawal reports and how a month is
 * summed up. `bill` fills in a complete bill, and each case overrides just the fields it is about.
 * The expected texts include the currency signs and the date format, so a change of format shows
 * up here.
 */
import { expect, test } from 'vitest'
import type { WalletBill } from '@contract/money'
import { billRow, monthSums, withdrawalState } from './walletBill'

/**
 * The values are typed as unknown so that a case can pass null, or codes as digits, which
 * `WalletBill` might not admit.
 */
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

/**
 * A withdrawal that was paid out: 100 leaves the account, 10 of it is tax, so 90 arrives.
 */
const taken = {
  icon_type: 4,
  business_name: '支付宝提现',
  task_name: '',
  amount: '-100.00',
  paying_taxes: '10.00',
  money_state: 50,
}

/**
 * Joins the lists of a row with blanks after dropping the empty entries, so that a case can state
 * each as one text.
 */
const row = (fields: Parameters<typeof bill>[0]) => {
  const { about, remainder, ...shown } = billRow(bill(fields))
  return { ...shown, about: about.filter(Boolean).join(' '), remainder: remainder.filter(Boolean).join(' ') }
}

test.each([
  [
    'pay',
    {},
    {
      title: '赏金任务',
      about: '探店短视频 05月01日 12:00',
      amount: '￥50.00',
      remainder: '余额：￥120.00',
      isIncome: true,
    },
  ],
  [
    'a withdrawal',
    taken,
    {
      about: '05月01日 12:00 税后金额：￥90.00',
      amount: '￥-100.00',
      remainder: '余额：￥120.00 个税：￥10.00',
      isIncome: false,
    },
  ],
  [
    'a withdrawal that has failed',
    { ...taken, money_state: 60 },
    { about: '05月01日 12:00 未到账，已退回余额', amount: '￥-100.00', remainder: '余额：￥120.00' },
  ],
  ['frozen money', { money_state: 10, thaw_time: '2024-06-30 12:00:00' }, { remainder: '2024.06.30可结算' }],
  ['pay under a complaint', { money_state: 12, thaw_time: null }, { remainder: '投诉处理中' }],
  [
    'a red packet',
    { icon_type: 1, business_name: '签到', task_name: '' },
    { title: '日常红包', about: '签到 05月01日 12:00' },
  ],
  [
    'returned pay',
    { money_state: 30, amount: '-5.00' },
    { icon: '/static/images/pages_mine/txtk.png', amount: '￥-5.00' },
  ],
  ['an account in debt', { icon_type: 0, balance: '-3.00' }, { remainder: '余额：￥-3.00' }],
  ['earnings without a code', { icon_type: null }, { icon: '/static/images/pages_mine/rw.png', amount: '￥50.00' }],
  ['a later change', { change_record_time: '2026-06-02 08:30:00' }, { about: '探店短视频 06月02日 08:30' }],
])('%s', (_what, fields, shown) => {
  // Compares only the fields that a case names; the frozen bill, for one, is checked for its
  // remainder alone.
  expect(row(fields)).toMatchObject(shown)
})

// Covers codes sent as digits, a withdrawal known only by its `way`, and a bill of another kind,
// which reports nothing although its state is 50.
test.each([
  [taken, '提现成功'],
  [{ ...taken, icon_type: '4', money_state: '41' }, '提现中'],
  [{ ...taken, icon_type: null, way: '微信提现', money_state: 60 }, '提现失败'],
  [{ money_state: 50 }, undefined],
])('%o stands at %s', (fields, state) => {
  expect(withdrawalState(bill(fields))?.text).toBe(state)
})

// Income is 50 + 20 = 70. Of the bills below zero only `taken` counts, giving 100 and a tax of 10;
// the returned 5 and the failed withdrawal are left out.
test('the sums of a month leave out what was taken back, and withdrawals that have failed', () => {
  const others = [bill({ money_state: 30, amount: '-5.00' }), bill({ ...taken, money_state: 60 })]
  const bills = [bill({}), bill({ amount: '20.00' }), bill(taken), ...others]
  expect(monthSums(bills).map(({ text }) => text)).toEqual(['¥ 70.00', '¥ 100.00', '¥ 10.00'])
  expect(monthSums([]).map(({ text }) => text)).toEqual(['¥ 0.00', '¥ 0.00', '¥ 0.00'])
})
