/*
 * Checks the fixed spans and the dates that each end of a span may take.
 */
import { expect, it } from 'vitest'
import { fixedSpan, limitsOf, type Span } from './span'

const yesterday = '2024-05-20'

it('ends a fixed span yesterday', () => {
  // Thirty days back from 20 May is 20 April.
  expect(fixedSpan(30, yesterday)).toEqual({ start: '2024-04-20', end: yesterday })
})

it.each<[string, keyof Span, Partial<Span>, string, string]>([
  ['the start while nothing is chosen', 'start', {}, '1990-01-01', yesterday],
  ['the end while nothing is chosen', 'end', {}, '1990-01-01', yesterday],
  ['a start before the chosen end', 'start', { end: '2024-01-31' }, '1990-01-01', '2024-01-31'],
  ['an end after the chosen start', 'end', { start: '2023-12-01' }, '2023-12-01', yesterday],
])('offers %s', (_, which, chosen, first, last) => {
  // Both ends at yesterday stand for nothing chosen, so the end may still go back to 1990-01-01.
  expect(limitsOf(which, { start: yesterday, end: yesterday, ...chosen }, yesterday)).toEqual({ first, last })
})
