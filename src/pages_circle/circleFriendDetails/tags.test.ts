/*
 * Checks how tag names are found by id and how the catalogue is split into groups for choosing.
 */
import { expect, test } from 'vitest'
import { groupsOf, namesOf } from './tags'

const tag = (id: string, name: string, info = '睡眠') => ({ id, name, info })
const catalogue = [
  tag('1780000000000000001', '浅睡'),
  tag('1780000000000000002', '早醒'),
  tag('3', '老客户', '客户类别'),
]

// Both ids lie beyond the integers that a number holds exactly and would become the same number,
// so comparing them as numbers would mix up the names.
test('tags whose ids differ in the last digit keep their own names', () => {
  expect(namesOf(['1780000000000000002', '1780000000000000001'], catalogue, [], [])).toEqual(['早醒', '浅睡'])
})

test('a tag that the catalogue has lost keeps the name that the customer has it by', () => {
  // "9" is known only from the customer's record, "3" takes the catalogue's name over the older
  // one, and "8" is known nowhere and drops out.
  expect(namesOf(['9', '3', '8'], catalogue, ['9', '3'], ['怕冷', '旧名字'])).toEqual(['怕冷', '老客户'])
})

test('the platform’s own group is not offered', () => {
  expect(groupsOf(catalogue).map(({ name, choices }) => [name, choices.length])).toEqual([['睡眠', 2]])
})
