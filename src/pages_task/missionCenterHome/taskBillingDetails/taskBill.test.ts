/*
 * Runs taskBill over made-up bills and compares what the page shows: prefixed title, signed
 * amount, notes and frozen balance. The first table covers the kinds of bill; the two tests after
 * it cover pay that was not frozen and gift money.
 */
import { expect, test } from 'vitest'
import type { MerchantBill } from '@contract/money'
import { taskBill } from './taskBill'

const fromFrozen = '从冻结金额中扣除'
const fromAvailable = '从可用金额中扣除'

test.each([
  [1, '充值', 5, '转入: 充值', '+5.00', '', false],
  [2, '提现', 5.5, '转出: 提现', '-5.50', '', false],
  [3, '工作结算', 20, '结算: 工作结算', '-20.00', fromFrozen, true],
  [3, '技术服务费', 1, '结算: 技术服务费', '-1.00', fromAvailable, false],
  [3, '技术服务费支出', 1, '结算: 技术服务费支出', '-1.00', fromAvailable, false],
  [4, '工作退款', 0.125, '退回: 工作退款', '+0.125', '', false],
  ['5', '发布工作', 100, '冻结: 发布工作', '100.00', '', true],
  [6, '平台罚款', 3, '罚款: 平台罚款', '-3.00', fromAvailable, false],
  [9, '其他', 3, '其他', '', '', false],
])('type %s: %s', (type, title, money, shownTitle, amount, note, showsFrozen) => {
  // The type may come as text: the row with '5' still counts as a freeze because taskBill compares
  // numbers. Whole yuan gain two decimals, while 0.125 keeps its third.
  const bill = { type, title, money, create_time: '2026-05-01 08:30:00', task_freeze_balance: '80.00' } as MerchantBill
  expect(taskBill(bill)).toMatchObject({
    title: shownTitle,
    amount,
    about: [note, '', '05月01日 08:30'],
    remainder: showsFrozen ? ['此工作冻结余额:80.00'] : [],
  })
})

test('pay beyond what was frozen for a task says where it came from', () => {
  // Type and title equal those of the frozen row above, so withdraw_method alone switches the note
  // and drops the remainder.
  const bill = { type: 3, title: '工作结算', money: 40, withdraw_method: 4, create_time: '2026-05-01 08:30:00' }
  expect(taskBill(bill as MerchantBill)).toMatchObject({ about: [fromAvailable, '', '05月01日 08:30'], remainder: [] })
})

test.each([
  [5, 2544, '56.00', '赠送金抵扣：56.00'],
  [4, 306, '-34.00', '赠送金退回：34.00'],
  [5, 0, '-60.00', ''],
])('gift money beside type %i is named: %d and %s', (type, money, deducting_gift_money, note) => {
  // The note shows the amount without its sign: '-34.00' on a refund reads 34.00.
  const bill = { type, title: '', money, deducting_gift_money, create_time: '2026-05-01 08:30:00' }
  expect(taskBill(bill as MerchantBill).about).toContain(note)
})
