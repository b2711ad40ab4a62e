/*
 * Runs the checks and rewriters for typed text over tables of examples. Each row of the first
 * table brings a check with texts it must accept and texts it must refuse, so a new rule needs
 * only a new row. The later tables compare a rewritten number with the expected text.
 */
import { expect, test } from 'vitest'
import { searchedPerson } from '@contract/numbers'
import {
  isBankCard,
  isEmail,
  isIdCardNumber,
  isJSON,
  isMobileNumber,
  isPassword,
  isResidentId,
  maskPhone,
  typedPhone,
} from './checks'

/**
 * Fixes the lengths, since `filter` below also passes index and array, which `isPassword` would
 * take for its limits.
 */
const password = (text: string) => isPassword(text, 8, 20)

// The e-mail form wants two characters or more before the @, no point among them, and a single
// point after it.
test.each<[string, (text: string) => boolean, string[], string[]]>([
  [
    'mobile number',
    isMobileNumber,
    ['13800000001', '19912345678'],
    ['1,800000001', '12800000001', '138000000011', ' 13800000001'],
  ],
  [
    'e-mail address',
    isEmail,
    ['a1@b.cn', 'li_wei-2@mail.com'],
    ['a@b.cn', 'li.wei@mail.com', 'li@mail.com.cn', 'li@mail.c'],
  ],
  ['password', password, ['abcdefg1', '1234567A'], ['abcdefgh', '12345678', 'abc1234', 'abcdefg1!', 'a1'.repeat(11)]],
  [
    'identity number',
    isIdCardNumber,
    ['110105491231002', '11010519491231002x'],
    ['1101054912310021', 'X1010519491231002'],
  ],
  [
    'bank card',
    isBankCard,
    ['4111111111111111', '4111 1111 1111 1111', '6217000010000000003'],
    ['4111111111111112', '411111111111', '4111 1111 1111  1111', 'abcdefghijklm', '6217000010000000003 '],
  ],
  [
    'resident identity number',
    isResidentId,
    ['11010519491231002X', '11010519491231002x', '110105200402290012'],
    // Wrong check character, 30 February, 29 February of a common year, no such province.
    ['110105194912310021', '110105202402300013', '110105202302290014', '100105194912310028'],
  ],
])('a %s', (_name, check, accepted, refused) => {
  // Comparing the filtered list with an empty one makes a failure name the offending texts.
  expect(accepted.filter((text) => !check(text))).toEqual([])
  expect(refused.filter(check)).toEqual([])
})

// All but digits goes first, then the country's code; "8613" is too short to lose its 86.
test.each([
  ['139 0000 1234', '13900001234'],
  ['+86 139-0000-1234', '13900001234'],
  ['0371-665 5443', '03716655443'],
  ['8613', '8613'],
])('dials %s as %s', (typed, dialled) => expect(typedPhone(typed)).toBe(dialled))

test.each([
  ['139-1234-5678', '13912345678'],
  ['\u202d+86 139 1234 5678\u202c', '13912345678'],
  [' 139 1234 ', '139 1234'],
  ['小店 139 1234 5678', '小店 139 1234 5678'],
])('looks for %s as %s', (typed, wanted) => expect(searchedPerson(typed)).toBe(wanted))

// Bare values such as 123 count as JSON when they are text; the number 123 doesn't.
test('JSON is a text that can be read as such', () => {
  expect(['{"a":1}', '123', 'null', 'true'].every(isJSON)).toBe(true)
  expect(['', '{a:1}', undefined, 123, { a: 1 }].some(isJSON)).toBe(false)
})

// From seven digits on, the first three and last four stay, so "1234567" gets stars yet loses
// nothing.
test.each([
  ['13812345678', '138****5678'],
  ['1234567', '123****4567'],
  ['123456', '123456'],
  ['', ''],
])('masks %s', (number, masked) => {
  expect(maskPhone(number)).toBe(masked)
})
