/*
 * Checks how a task's pay is worded, with cents filled in or as the merchant typed it, and as bare
 * amounts. The two helpers use the two sets of field names on purpose, so both spellings of a
 * record run through the same code.
 */
import { expect, it } from 'vitest'
import { payPieces, payRange, payText, type Pay } from './payText'

const fixed = (minimum_wage: Pay['minimum_wage']): Pay => ({ salary_type: '0', minimum_wage, salary_unit_name: '次' })
const range = (minimumWage: string, maximumSalary: string): Pay => ({
  salaryType: 1,
  minimumWage,
  maximumSalary,
  salaryUnit: '天',
})
/**
 * The minimum of 0 plays no part here: 0.1 times 20 makes the 2.00 that is expected below.
 */
const shared: Pay = {
  ...fixed('0'),
  task_type: 13,
  share_wexin: 1,
  settlement_amount_json: '[{"settlement_rules":1,"unit_price":"0.1","quantity":"20"}]',
}

// As written, the slash gets spaces only when a single amount has a decimal point: 12.5 does, 12
// and the range 10.5-20 don't. A missing minimum gives no text at all, even with a maximum
// present.
it.each<[string, Pay, string, string]>([
  ['a whole amount', fixed('12'), '￥12.00/次', '￥12.00/次'],
  ['one decimal', fixed(12.5), '￥12.50/次', '￥12.5 / 次'],
  ['cents that binary fractions miss', fixed('12.05'), '￥12.05/次', '￥12.05 / 次'],
  ['a range', range('10.5', '20'), '￥10.50-20.00/天', '￥10.5-20.00/天'],
  ['a range whose upper end is missing', range('10', ''), '￥10.00/天', '￥10.00/天'],
  ['a fixed pay with an old upper end', { ...fixed('8'), maximum_salary: '30' }, '￥8.00/次', '￥8.00/次'],
  ['the most that shared links can bring', shared, '最高￥2.00/次', '最高￥2.00 / 次'],
  ['no unit', { minimum_wage: '8' }, '￥8.00', '￥8.00'],
  ['no pay yet', { salary_type: 1, minimum_wage: null, maximum_salary: '20' }, '', ''],
])('words %s', (_, pay, inCents, asWritten) => {
  expect([payText(pay), payText(pay, 'written')]).toEqual([inCents, asWritten])
})

it('draws only the decimals small, and gives the bare amounts for sentences', () => {
  const small = payPieces(range('10.5', '20')).filter((piece) => piece.small)
  expect(small.map((piece) => piece.text)).toEqual(['.50', '.00'])
  expect([payRange(range('10.5', '20')), payRange(fixed(8))]).toEqual(['10.5-20', '8'])
})
