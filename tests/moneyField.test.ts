/*
 * Checks that a money field never sends an amount the user hasn't seen: a correction uses up the
 * tap that caused it. The steps share one page, so what was sent adds up from one to the next.
 */
import { chromium, type Browser } from 'playwright-core'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openDemonstration } from './piece'

let browser: Browser
beforeAll(async () => {
  browser = await chromium.launch({ executablePath: process.env.CHROMIUM })
})
afterAll(() => browser?.close())

test('the tap that corrects an amount sends nothing, and the next one sends what is seen', async () => {
  const page = await browser.newPage({ viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true })
  page.setDefaultTimeout(10_000)
  await openDemonstration(page, 'MoneyField')
  const field = page.getByLabel('提现金额')
  const send = page.getByRole('button', { name: '确认' })
  // Lists all amounts sent so far, separated by spaces, so a needless second sending would show.
  const sent = () => page.locator('output').innerText()

  await field.fill('180')
  await send.tap()
  await page.getByText('提现金额不能大于可提现金额！').waitFor()
  expect([await field.inputValue(), await sent()]).toEqual(['150.50', ''])
  await send.tap()
  expect(await sent()).toBe('150.50')

  // A slow press: the field is corrected while the button is held down.
  await field.fill('199')
  // The button is held for 400 milliseconds, so the correction falls between press and release,
  // and the output must stay as it was.
  await send.click({ delay: 400 })
  expect([await field.inputValue(), await sent()]).toEqual(['150.50', '150.50'])

  await field.clear()
  // Typed key by key: the third decimal and the sign are dropped, and 12.349元 leaves 12.34.
  await field.pressSequentially('12.349元')
  expect(await field.inputValue()).toBe('12.34')
  await page.getByRole('button', { name: '全部提现' }).tap()
  await page.waitForTimeout(300)
  expect(await field.inputValue()).toBe('150.50')
  await send.tap()
  expect(await sent()).toBe('150.50 150.50')
  await page.close()
})
