/*
 * Checks how a customer's record is put into words, above all where fields are empty or 0.
 */
import { expect, test } from 'vitest'
import { areaOf, healthScore, personOf, riskOf } from './profile'

// Gender 0 is a real value and must not fall under unknown as null does.
test.each([
  [{ gender: 1 }, ['男']],
  [{ gender: 0, age: '36岁', marriage: '已婚' }, ['女', '36岁', '已婚']],
  [{ gender: null }, ['未知']],
  [{}, ['未知']],
])('%j is told as %j', (customer, words) => {
  expect(personOf(customer)).toEqual(words)
})

// An empty city leaves no doubled hyphen.
test.each([
  [{ province: '浙江省', city: '杭州市', district: '西湖区' }, '浙江省-杭州市-西湖区'],
  [{ province: '北京市', city: '', district: '朝阳区' }, '北京市-朝阳区'],
  [{}, '-'],
])('%j lies in %s', (customer, area) => {
  expect(areaOf(customer)).toBe(area)
})

test('a score of 0 is shown, and only a missing one counts as full', () => {
  expect([0, '0', 92, null, undefined, ''].map(healthScore)).toEqual([0, 0, 92, 100, 100, 100])
})

// Case counts: "BLACK" is read as normal.
test('only the exact names of the lists warn', () => {
  expect(['black', 'gray', 'BLACK', ''].map((risk_level) => riskOf({ risk_level }))).toEqual([
    'black',
    'gray',
    'normal',
    'normal',
  ])
})
