/*
 * Checks that versions compare part by part as numbers, missing parts counting as 0.
 */
import { expect, test } from 'vitest'
import { compareVersions } from './version'

test.each([
  ['1.10.0', '1.9.9', 1],
  ['1.2', '1.2.0', 0],
  ['1.2', '1.2.1', -1],
  ['', '0.0.1', -1],
])('%s against %s', (first, second, expected) => {
  expect(compareVersions(first, second)).toBe(expected)
})
