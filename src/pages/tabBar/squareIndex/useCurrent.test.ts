/*
 * Checks the rounding of indexAt: 2.4 cells down is still cell 2, 2.5 is cell 3, and an offset
 * slightly above the top stays at 0.
 */
import { expect, it } from 'vitest'
import { indexAt } from './useCurrent'

it('takes the cell of which the screen shows more', () => {
  expect([0, 2.4, 2.5, -0.3].map((cells) => indexAt(cells * 800, 800))).toEqual([0, 2, 3, 0])
})
