/*
 * Feeds the percent from progressPercent into tagPlace, as the two work together, and checks how
 * priceParts cuts and pads.
 */
import { expect, test } from 'vitest'
import { priceParts, progressPercent, tagPlace } from './progress'

// At 10.00 the middle would be 5, so the tag is held at 20.94.
test.each([
  [45, 30, '100.00', '50.00'],
  [3, 30, '10.00', '20.94'],
  [0, 30, '0.00', '20.94'],
  [20, 30, '66.67', '33.34'],
])('%i of %i invitations fill %s %% and put the tag at %s %%', (invited, target, percent, place) => {
  expect(progressPercent(invited, target)).toBe(percent)
  expect(tagPlace(percent)).toBe(place)
})

// '12.345' is cut, not rounded.
test.each([
  [199, '199.00'],
  [99.9, '99.90'],
  ['12.345', '12.34'],
  ['0.5', '0.50'],
  ['', '0.00'],
  ['.5', '0.50'],
])('a price of %s reads %s', (price, text) => {
  const { whole, decimals } = priceParts(price)
  expect(`${whole}.${decimals}`).toBe(text)
})
