/*
 * Checks that height decides unless all columns are level, when item counts do, and that ties go
 * to the left.
 */
import { expect, it } from 'vitest'
import { getShortestColumnIndex } from './shortestColumn'

it.each([
  [[0, 0], [0, 0], 0],
  [[0, 0], [1, 0], 1],
  [[0, 0], [1, 1], 0],
  [[300, 300], [2, 1], 1],
  [[300, 280], [1, 5], 1],
  [[300, 280, 280], [1, 5, 1], 1],
])('columns of %j with %j items: the next one goes to %i', (heights, counts, index) => {
  expect(getShortestColumnIndex(heights, counts)).toBe(index)
})
