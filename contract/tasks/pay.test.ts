/*
 * Works through pay in whole cents, from a count as platforms show it to the bonus and the
 * expected pay that includes it.
 */
import { expect, test } from 'vitest'
import { seatPay } from './budget'
import { bonusOf, countOf, expectedPay } from './pay'

test.each([
  ['1.2w', 12_000],
  ['3k+', 3_000],
  ['999+', 999],
  [58, 58],
  ['', 0],
  [null, 0],
  ['很多', 0],
])('%s counts as %i', (shown, count) => expect(countOf(shown)).toBe(count))

const rule = (settlement_rules: number, quantity: string, unit_price: string) => ({
  settlement_rules,
  quantity,
  unit_price,
})
const task = {
  task_type: 12,
  minimum_wage: '10',
  settlement_amount_json: JSON.stringify([rule(1, '10000', '0.01'), rule(2, '50', '0.1'), rule(3, '500', '0.02')]),
}
/**
 * `bonusOf` takes its counts from `remark`; the outer `like` only has to be non-empty, so "{}"
 * earns 0 despite "1.2w".
 */
const seen = (remark: unknown, like = '1.2w') => ({
  like,
  remark: typeof remark === 'string' ? remark : JSON.stringify(remark),
})

// The first case: likes stop at 10,000 × 0.01, 30 collects × 0.1, comments stop at 500 × 0.02, so
// 100 + 3 + 10 yuan.
test.each([
  ['each kind up to its number', seen({ like: '1.2w', collect: 30, comment: '999+' }), 113_00],
  ['parts of a cent add up', seen({ like: '3' }), 3],
  ['no figures yet', null, 0],
  ['nothing published', seen('{}'), 0],
  ['unreadable figures', seen('赞：3'), 0],
])('%s', (_case, figures, bonus) => {
  expect(bonusOf(task, figures)).toBe(bonus)
  expect(expectedPay(task, figures)).toBe(10_00 + bonus)
})

test('what interactions add is never rounded up to more than was set aside for them', () => {
  // 333 × 0.015 yuan is 499.5 cents, which plain rounding would lift to 500.
  const odd = { ...task, settlement_amount_json: JSON.stringify([rule(1, '333', '0.015')]) }
  expect(10_00 + bonusOf(odd, seen({ like: '1k+' }))).toBe(seatPay(odd))
})
