/*
 * Pins the grade boundaries at 80 and 60, and unreadable scores.
 */
import { expect, test } from 'vitest'
import { gradeOf } from './grade'

test('a score is graded by its exact value', () => {
  expect([100, 80, 79.5, 60, 59, undefined, 'x'].map(gradeOf)).toEqual(['高', '高', '中', '中', '低', '低', '低'])
})
