/*
 * Checks the rounding, phone masking, click guard and rich text tools by what they return or call,
 * with no module mocked.
 */
import { expect, test, vi } from 'vitest'
import { tools } from './tool'

test('rounds by the decimal digits', () => {
  // 1.005 is stored slightly below its decimal value, so the built-in toFixed(2) would give 1.00.
  expect([tools.toFixed(2.5), tools.toFixed('1.005', 2), tools.toFixed(3, '1')]).toEqual([3, '1.01', '3.0'])
})

test('hides the right digits of a number that repeats them', () => {
  // The hidden digits, 1381, also open and close this number, so replacing them by value would hit
  // the wrong place.
  expect(tools.starPhone(13_813_811_381)).toBe('138****1381')
})

test('lets an action run again only when the owner says so', () => {
  // The guard reads noClick from `this`, hence it is called as a method of the page.
  const page = { noClick: true, run: tools.noMultipleClicks }
  const action = vi.fn()
  page.run(action)
  page.run(action)
  expect(action).toHaveBeenCalledTimes(1)
  page.noClick = true
  page.run(action)
  expect(action).toHaveBeenCalledTimes(2)
})

test('fits rich text to the screen and finds its pictures', () => {
  const cleaned = tools.checkImg(
    '<p style="color:red; width: 900px;max-width:50%">a<br/>b</p>' +
      `<IMG width="900" onerror="x()" src='/a.png' style="width:900px"><img src="https://other.com/b.png?a=1">`,
  )
  expect(cleaned).toContain('<p style="color:red; max-width:100%;max-width:50%">ab</p>')
  const pictures = [...cleaned.matchAll(/<img src="([^"]*)" alt="" style="max-width:100%[^"]*">/g)].map(
    ([, src]) => src,
  )
  expect(pictures).toEqual([
    expect.stringMatching(/[^/]\/files\/a\.png$|^\/files\/a\.png$/),
    'https://other.com/b.png?a=1',
  ])
  expect(cleaned).not.toMatch(/900|onerror/)
})
