/*
 * Checks the rules for withdrawing by Alipay or bank card: how a typed amount is corrected, what
 * stands in the way of a withdrawal, and how names, cards and amounts are written. Limits are run
 * through limitOf, so the tests cover the rules together with the way they are applied.
 */
import { expect, test } from 'vitest'
import { limitOf } from '@/common/use/useMoneyField'
import { payTypes, type BankCard } from '@contract/money'
import { alipayLimits, cardLabel, maskedName, moneyText, obstacleTo, typedLimits } from './withdrawal'

const { alipay, bankCard } = payTypes

// An undefined result means the amount stays. 250 by Alipay with 100 in the account points to the
// card, so that limit comes before the balance. An unknown balance limits nothing.
test.each([
  [alipay, 9.99, 2000, undefined, ''],
  [alipay, 250, 100, undefined, 'card'],
  [alipay, 180, 150.5, 150.5, '您的可提现金额为150.50(超出账户余额和预估收益金额部分不可提现)'],
  [alipay, 180, undefined, undefined, ''],
  [bankCard, 9.99, 2000, 0, '银行卡提现金额不能低于10元'],
  [bankCard, 1800, 2000, undefined, ''],
  [bankCard, 5000, 1234.5, 1234.5, '您的可提现金额为1,234.50(超出账户余额和预估收益金额部分不可提现)'],
])('way %d, %d yuan typed with %s in the account becomes %s: %s', (way, amount, balance, becomes, told) => {
  let heard = ''
  const corrections = { useCard: () => (heard = 'card'), explain: (text: string) => (heard = text) }
  const limit = limitOf(amount, typedLimits(way, balance, corrections))
  // tell is either a text to show or a function that acts by itself; both end up in heard.
  if (typeof limit?.tell === 'string') heard = limit.tell
  else limit?.tell?.()
  expect([limit?.becomes, heard]).toEqual([becomes, told])
})

test('everything is at most what Alipay pays, and at least what it takes', () => {
  // 350 is cut to 200, 120 stays, and 0.05 is too little and becomes 0.
  expect([350, 120, 0.05].map((balance) => limitOf(balance, alipayLimits)?.becomes)).toEqual([200, undefined, 0])
})

const proven = { is_information_complete: 1, alipay_openid: 'me' }
const card = { account_holder: '林晓', bank_card_number: '6214850102030407' } as BankCard

// 1800 lies between the withdrawable 1500.35 and the total of 2000, so it meets 'balance', while
// 2000.01 meets 'total'. The name is asked for from exactly 10 yuan on, and Alipay only when the
// money goes there.
test.each([
  ['without a name up to 10 yuan', { amount: 9.99, staff: { ...proven, is_information_complete: 0 } }, undefined],
  ['without a name from 10 yuan on', { amount: 10, staff: { ...proven, is_information_complete: 0 } }, 'name'],
  ['without Alipay', { staff: { ...proven, alipay_openid: null } }, 'alipay'],
  ['to a card without Alipay', { way: bankCard, staff: { ...proven, alipay_openid: null }, card }, undefined],
  ['without a card', { way: bankCard }, 'card'],
  ['too small for a card', { way: bankCard, card, amount: 9.99 }, 'least'],
  ['above what the account holds', { way: bankCard, card, amount: 2000.01 }, 'total'],
  ['above what can be withdrawn', { way: bankCard, card, amount: 1800 }, 'balance'],
  ['too large for Alipay', { amount: 200.01 }, 'most'],
  ['of everything', { way: bankCard, card, amount: 1500.35 }, undefined],
])('a withdrawal %s', (_what, changes, obstacle) => {
  // Meets no obstacle as it stands, so each result comes from the case's own changes.
  const attempt = { way: alipay, amount: 100, total: 2000, withdrawable: 1500.35, staff: proven }
  expect(obstacleTo({ ...attempt, ...changes })).toBe(obstacle)
})

test('names, cards and amounts are written for one who looks over the shoulder', () => {
  // Two characters keep only the first; longer names keep the first and the last. A single
  // character gets a star too, so it looks like a name of two.
  expect(['', '林', '林晓', '欧阳小满'].map(maskedName)).toEqual(['', '林*', '林*', '欧**满'])
  expect(cardLabel(card)).toBe('林*（0407）')
  // A missing amount reads as zero, and one given as text is grouped like a number.
  expect([undefined, 0, 1234.5, '1000000'].map(moneyText)).toEqual(['0.00', '0.00', '1,234.50', '1,000,000.00'])
})
