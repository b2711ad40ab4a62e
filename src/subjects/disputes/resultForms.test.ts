/*
 * Checks the rules of the penalty forms: which problem is told first about an unfinished decision,
 * and how earlier penalty records become a decision that can be sent again.
 */
import { expect, test } from 'vitest'
import { results, targets, type PenaltyRecord } from '@contract/disputes/results'
import { chosenFor, noDecision, penaltiesOf, problemOf, proposed, resultForms, type Decision } from './resultForms'

const { merchant, user } = targets
/**
 * Complete together with `chosen`, which holds the amount 7 for kind 30; the rows below spoil one
 * part at a time.
 */
const penalty = { result: results.penalty, target: merchant, kinds: ['30'], describes: '已核实' }
const chosen = chosenFor(merchant, { amounts: { 30: '7' }, violation: '私下交易' })

// A solved case needs only a description, and a blank one passes; its kinds are ignored. Kinds
// must fit the target: 20 fails for the merchant but passes for the user. With 30 and 40 chosen,
// 40 lacks its amount.
test.each<[string, Partial<Decision>]>([
  ['请选择是否处罚', {}],
  ['说明内容不能为空', { result: results.solved }],
  ['', { result: results.solved, describes: ' ', kinds: ['30'] }],
  ['请选择处罚对象', { ...penalty, target: null }],
  ['请选择具体处罚', { ...penalty, kinds: ['20'] }],
  ['请选择具体处罚', { ...penalty, target: user }],
  ['商家违规类型不能为空', { ...penalty, chosen: chosenFor() }],
  ['用户违规类型不能为空', { ...penalty, target: user, kinds: ['20'] }],
  ['说明内容不能为空', { ...penalty, describes: '' }],
  ['请选择具体处罚数据', { ...penalty, kinds: ['30', '40'] }],
  ['', penalty],
])('“%s” is told about %j', (problem, decision) => {
  // The row is spread last, so it can replace `chosen` too.
  expect(problemOf({ ...noDecision(resultForms.complaint), chosen, ...decision })).toBe(problem)
})

test('the senior form sends the first decision as it was, unless it is changed', () => {
  const record = {
    target_punishment: merchant,
    punishType: '虚假工作',
    describes: '',
    complaintType: 0,
    name: '',
    penalty_value: '',
    compensation: '',
    unit: '',
  }
  const records: PenaltyRecord[] = [
    { ...record, punishment_type: '30', value: '7' },
    { ...record, punishment_type: '50', value: '3' },
  ]
  // Amounts come from each record's `value`, as its `penalty_value` is empty here.
  const begun = { ...noDecision(resultForms.appeal), ...proposed(records) }
  expect(
    penaltiesOf(begun).map(({ punishment_type, penalty_value, violation_type }) => [
      punishment_type,
      penalty_value,
      violation_type,
    ]),
  ).toEqual([
    ['30', '7', '虚假工作'],
    ['50', '3', '虚假工作'],
  ])
  // A wish to close the complaint punishes nobody.
  expect(proposed([{ ...record, punishment_type: '', value: '' }])).toEqual({})
})
