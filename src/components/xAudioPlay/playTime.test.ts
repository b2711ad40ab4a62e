/*
 * Checks that playTime cuts fractions instead of rounding: 59.9 gives 00:59.
 */
import { expect, test } from 'vitest'
import { playTime } from './playTime'

test('whole minutes and seconds, the minutes past the hour too', () => {
  expect([0, 59.9, 125, 6000].map(playTime)).toEqual(['00:00', '00:59', '02:05', '100:00'])
})
