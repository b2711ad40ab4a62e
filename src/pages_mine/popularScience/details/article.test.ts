/*
 * Pins the helpers of the article page with plain values: an age against a fixed clock, the
 * default style, money texts, splitting and the rewriting of styles. The cases share no state.
 */
import { expect, it } from 'vitest'
import { ageText, defaultSpec, fitted, formater, partsOf } from './article'

// At 11:00 exactly 60 minutes have passed, so the day is shown already; 12:00:30 lies ahead of the
// clock, floors to -1 and is raised to 0.
it.each([
  ['2026-12-23 11:55:00', '5分钟前'],
  ['2026-12-23 12:00:30', '0分钟前'],
  ['2026-12-23 11:00:00', '2026-12-23'],
  ['2026-12-21 08:00:00', '2026-12-21'],
])('an article of %s is from "%s"', (created, text) => {
  // Date counts months from 0, so 11 is December.
  expect(ageText(created, new Date(2026, 11, 23, 12).getTime())).toBe(text)
})

it('shows the price of the style that is offered first', () => {
  const spec = (retail_price: string, is_it_default_spec: number) => ({ retail_price, is_it_default_spec })
  expect(defaultSpec([spec('1', 0), spec('2', 1)])?.retail_price).toBe('2')
  expect(defaultSpec([spec('1', 0), spec('2', 0)])?.retail_price).toBe('1')
  expect([undefined, '', 0, '1234.5', 1_000_000].map(formater)).toEqual([
    '0.00',
    '0.00',
    '0.00',
    '1,234.50',
    '1,000,000.00',
  ])
  expect([partsOf('a,b'), partsOf('')]).toEqual([['a', 'b'], []])
})

it('lets no text be wider than the phone', () => {
  expect(fitted('<p style="width: 900px">a</p><img style="">')).toBe(
    '<p style="max-width:100%">a</p><img style="max-width:100%">',
  )
})
