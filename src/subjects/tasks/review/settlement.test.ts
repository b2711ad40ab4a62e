/*
 * Follows an amount through settling: settleRuleOf picks the rule of a list, termsOf turns task
 * and work into terms, and partsOf divides what was typed into frozen and available money. Typed
 * and stored amounts are decimal texts, while the expected results are whole cents, so 10_00
 * stands for 10.00.
 */
import { reviewLists as lists } from '@contract/tasks/reviews'
import { salaryTypes } from '@contract/tasks/tasks'
import { expect, test } from 'vitest'
import { partsOf, settleRuleOf, termsOf } from './settlement'

const fixed = { salary_type: salaryTypes.fixed, minimum_wage: '10', maximum_salary: '' }
const range = { salary_type: salaryTypes.range, minimum_wage: '150', maximum_salary: '260' }
/**
 * At most 100 likes at 0.1 each count, which is 10.00. With the minimum wage of 10 a seat of the
 * published task costs 20.00; the 30 likes in the figures add 3.00 and make 13.00 due.
 */
const like = { settlement_rules: 1, unit_price: '0.1', quantity: '100' }
const published = { task_type: 12, minimum_wage: '10', settlement_amount_json: JSON.stringify([like]) }
const figures = { create_time: '', like: '30', collection: '', comment: '', remark: '{"like":"30"}' }
const handedIn = {
  feedbackOfficialInfo: null,
  feedback_content_and_attachment: '',
  set_aside: '100.00',
  completionIncome: null,
}

// After the task come first, most, typed, frozen and available. With splits the most is three
// times the expected pay: 260.00 gives 780.00 for the range, and of 260.5 typed the 50 cents
// beyond 260.00 are available money.
test.each([
  ['all, fixed', lists.all, fixed, 10_00, 30_00, '25', 10_00, 15_00],
  ['all, below the pay', lists.all, fixed, 10_00, 30_00, '8.05', 8_05, 0],
  ['all, a range', lists.all, range, 150_00, 780_00, '260.5', 260_00, 50],
  ['all, with likes', lists.all, published, 13_00, 39_00, '14', 13_00, 1_00],
  ['submissions, fixed', lists.submissions, fixed, 10_00, 10_00, '10', 10_00, 0],
  ['submissions, a range', lists.submissions, range, 150_00, 260_00, '260', 260_00, 0],
  ['submissions, up to all likes', lists.submissions, published, 13_00, 20_00, '20', 20_00, 0],
  ['evaluations, without likes', lists.settled, published, 10_00, 30_00, '13', 10_00, 3_00],
])('%s', (_case, list, task, first, most, typed, frozen, available) => {
  // With 1000.00 set aside, held limits none of these cases, so isShort stays false.
  const terms = termsOf(settleRuleOf(list), task, { ...handedIn, feedbackOfficialInfo: figures, set_aside: '1000.00' })
  expect(terms).toMatchObject({ first, most })
  expect(partsOf(typed, terms)).toEqual({ total: frozen + available, frozen, available, isShort: false })
})

test.each([lists.all, lists.submissions])(
  'in list %i available money pays what the task has no frozen money left for',
  (list) => {
    const terms = termsOf(settleRuleOf(list), fixed, { ...handedIn, set_aside: '4.00' })
    expect(partsOf('10', terms)).toEqual({ total: 10_00, frozen: 4_00, available: 6_00, isShort: true })
    expect(partsOf('3', terms)).toMatchObject({ frozen: 3_00, available: 0, isShort: false })
  },
)

test.each([lists.all, lists.submissions])(
  'in list %i shared links are paid by what they have brought, up to the price of a seat',
  (list) => {
    const prices = [like, { settlement_rules: 5, unit_price: '0.005', quantity: '1000' }]
    const shared = { task_type: 13, share_wexin: 1, minimum_wage: '0', settlement_amount_json: JSON.stringify(prices) }
    // The likes of both links are added before the limit: 110 count as 100 and bring 10.00.
    // Together with 333 times 0.005, or 1.665, that makes 11.67 after rounding.
    const links = [
      { browse: 333, like_count: 90, transmit: 5 },
      { browse: 0, like_count: 20, transmit: 0 },
    ]
    const shares = { ...handedIn, feedback_content_and_attachment: JSON.stringify(links) }
    const terms = termsOf(settleRuleOf(list), shared, shares)
    expect(terms).toMatchObject({ first: 11_67, most: 15_00 })
    // Nobody is asked to pay twice for the same likes.
    const again = (completionIncome: string) =>
      termsOf(settleRuleOf(list), shared, { ...shares, completionIncome }).first
    // What was paid is taken off what was earned: 11.67 less 10.00 leaves 1.67, and 15.00 paid
    // before gives 0, not a negative amount.
    expect([again('10.00'), again('11.67'), again('15.00')]).toEqual([1_67, 0, 0])
    expect(partsOf('15', terms)).toMatchObject({ frozen: 15_00, available: 0 })
  },
)
