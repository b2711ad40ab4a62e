/*
 * Checks the three sums of a month in the order income, expense, deposit, as the texts that are
 * shown.
 */
import { expect, it } from 'vitest'
import type { MerchantBillType } from '@contract/money'
import { monthSums } from './monthSums'

const bill = (type: MerchantBillType, money: number, title = '') => ({ type, money, title })

// Money moved back counts as negative: 300 - 100 leaves 200, and a second freeze of 100 makes it
// 300 again. Alone it sums to -100 and shows as 100. 19,999.99 is cut to 1万, and NaN is skipped.
it.each([
  [
    'refunds as income, fines and payouts as expense',
    [bill(1, 100.1), bill(4, 0.2), bill(2, 20), bill(3, 30), bill(6, 5.5)],
    ['¥100.30', '¥55.50', '¥0.00'],
  ],
  [
    'what was moved back less than what was frozen',
    [bill(5, 300), bill(5, 100, '转至可用金额')],
    ['¥0.00', '¥0.00', '¥200.00'],
  ],
  [
    'money that another task gets once',
    [bill(5, 300), bill(5, 100, '转至新发布的工作'), bill(5, 100)],
    ['¥0.00', '¥0.00', '¥300.00'],
  ],
  ['money moved back alone', [bill(5, 100, '转至可用金额')], ['¥0.00', '¥0.00', '¥100.00']],
  [
    'ten-thousands cut, not rounded',
    [bill(1, 9999.5), bill(3, 10_000), bill(5, 19_999.99)],
    ['¥9999.50', '¥1万', '¥1万'],
  ],
  ['no amount that is no number', [bill(1, NaN), bill(1, 12)], ['¥12.00', '¥0.00', '¥0.00']],
])('counts %s', (_, bills, shown) => expect(monthSums(bills).map(({ text }) => text)).toEqual(shown))
