/*
 * Checks the order and types of the evaluation items, and how the average is rounded.
 */
import { expect, test } from 'vitest'
import { evaluationOf } from './evaluation'

// 4, 4, 5, 4 add up to 17; 17 / 4 = 4.25, times ten is 42.5, which rounds to 43 and gives 4.3.
test.each([
  [[5, 5, 5, 5], 5],
  [[4, 4, 5, 4], 4.3],
  [[1, 1, 1, 2], 1.3],
  [[3, 3, 4, 4], 3.5],
  [[5, 5, 5, 4], 4.8],
])('stars %j make %f', (stars, average) => {
  const [text, pictures, ...values] = evaluationOf('', ['a.png-original.jpg', 'b.png-original.jpg'], stars)
  expect([text?.typeInfo, pictures?.typeInfo]).toEqual(['', 'a.png-original.jpg,b.png-original.jpg'])
  // The stars go out under types 3 to 6, the average last under 0.
  expect(values.map(({ type, typeInfo }) => [type, typeInfo])).toEqual([
    ...stars.map((one, at) => [at + 3, one]),
    [0, average],
  ])
})
