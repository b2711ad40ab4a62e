/*
 * Checks that a commission row subtracts the tax and keeps the sign, and that sums leave out
 * negative bills.
 */
import { expect, test } from 'vitest'
import type { WalletBill } from '@contract/money'
import { commissionLine, commissionSums } from './commissionBills'

const bill = (amount: string, paying_taxes = '0', more = {}) =>
  ({ amount, paying_taxes, time: '2024-05-01 10:00:00', money_state: 20, ...more }) as WalletBill

// An empty tax counts as 0, and a third decimal isn't rounded away.
test.each([
  ['12.5', '0', '￥12.50'],
  ['-3', '0', '￥-3.00'],
  ['10', '1.5', '￥8.50'],
  ['0.125', '', '￥0.125'],
])('%s with a tax of "%s" is shown as %s', (amount, tax, text) =>
  expect(commissionLine(bill(amount, tax)).amount).toBe(text),
)

test('money that is still frozen says until when, and months add up what came in', () => {
  expect(commissionLine(bill('1', '0', { money_state: 10, thaw_time: '2024-05-20 10:00:00' })).remainder).toEqual([
    '2024.05.20可结算',
  ])
  // 12.3 + 0.2 makes 12.50; the -5 is filtered out, not subtracted.
  expect(commissionSums([bill('12.3'), bill('0.2'), bill('-5')])).toEqual([{ label: '总佣金', text: '¥ 12.50' }])
})
