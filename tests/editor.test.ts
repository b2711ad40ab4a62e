/*
 * Writes and formats a text in the demonstration of uniEditor and checks that the reading view
 * lays it out exactly as the editor does. For each box, places lists the tag, position and width
 * of its paragraphs, list items and pictures, and the two lists must be equal.
 */
import { chromium, type Browser } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openDemonstration } from './piece'

let browser: Browser
beforeAll(async () => {
  browser = await chromium.launch({ executablePath: process.env.CHROMIUM })
})
// If the launch failed, browser is still undefined, and the ?. keeps a second error from hiding
// the first.
afterAll(() => browser?.close())

test('readers see a text as it was written, with its lines, lists and sizes of pictures', async () => {
  const page = await browser.newPage({ viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true })
  page.setDefaultTimeout(10_000)
  await openDemonstration(page, 'uniEditor')
  const editor = page.locator('#written')
  const places = (box: string) =>
    page.locator(`${box} :is(p, li, img)`).evaluateAll((parts) => {
      // Positions count from the first part, so the two boxes may lie anywhere on the page.
      const { x: left, y: top } = parts[0]!.getBoundingClientRect()
      const whole = (part: Element) => part.getBoundingClientRect()
      return parts.map((part) => [
        part.tagName,
        Math.round(whole(part).x - left),
        Math.round(whole(part).y - top),
        Math.round(whole(part).width),
      ])
    })

  await editor.getByText('第二步').tap()
  await page.keyboard.press('End')
  for (const key of ['Enter', 'Enter', 'Enter']) await page.keyboard.press(key)
  await editor.getByRole('button', { name: '居中' }).tap()
  await page.keyboard.type('写在中间')

  await editor.locator('img').tap()
  await editor.getByRole('button', { name: '40%' }).tap()
  await editor.getByText('写在中间').tap()
  const written = await places('#written .ProseMirror')
  const [, , , textWidth] = written[0]!
  // The first part gives the full text width: at 350, the picture must be 350 × 0.4 = 140 wide.
  expect(written.find(([tag]) => tag === 'IMG')![3]).toBe(Math.round(Number(textWidth) * 0.4))
  expect(await places('.read')).toEqual(written)
  await page.close()
})
