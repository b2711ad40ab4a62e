import { chromium, type Browser, type BrowserContextOptions, type Page } from 'playwright-core'
import { afterAll, beforeAll } from 'vitest'
import { startBackend } from '../backend/testing'
import { people } from '../backend/seeds/people'
import { phone, signedIn } from './phone'

export { people }

type Backend = Awaited<ReturnType<typeof startBackend>>

/** The built app with a back end of its own, for the tests of one file. */
export function useApp() {
  let backend: Backend
  let browser: Browser
  beforeAll(async () => {
    backend = await startBackend()
    browser = await chromium.launch({ executablePath: process.env.CHROMIUM })
  })
  afterAll(async () => {
    await browser?.close()
    await backend?.stop()
  })

  /** A phone of its own, with nothing stored; faults of the page fail the test that looks at `errors`. */
  async function newPhone(options: BrowserContextOptions = {}) {
    // What a service worker fetches or has kept passes by the faults that a test puts on the line.
    const context = await browser.newContext({ ...phone, baseURL: backend.url, serviceWorkers: 'block', ...options })
    context.setDefaultTimeout(10_000)
    const page = await context.newPage()
    const errors: string[] = []
    page.on('pageerror', (error) => errors.push(error.message))
    return { page, errors, close: () => context.close() }
  }

  /** The same for somebody who has signed in on it. */
  const phoneOf = (person: { id: string; phone: string }, options?: BrowserContextOptions) =>
    newPhone({ ...signedIn(backend, person), ...options })

  return {
    newPhone,
    phoneOf,
    get backend() {
      return backend
    },
  }
}

/** The page on top; the ones below it are in the document too. */
export const top = (page: Page) => page.locator('.page:not([inert])')

export const see = (page: Page, text: string | RegExp) => top(page).getByText(text).first().waitFor()

/** Waits until the page with this path is on top. */
export const arrive = (page: Page, path: string) =>
  top(page)
    .and(page.locator(`[data-path="${path}"]`))
    .waitFor()

/** A toast or a change of pages holds taps back for a moment. Playwright alone would try again after growing pauses. */
const untilTapsCount = (page: Page) =>
  page.evaluate(async () => {
    const end = performance.now() + 5000
    while (document.querySelector('.guard, .place.mask') && performance.now() < end) {
      await new Promise(requestAnimationFrame)
    }
  })

/** Taps a button of the page on top. */
export async function tap(page: Page, name: string) {
  const button = top(page).getByRole('button', { name, exact: true })
  await button.waitFor()
  // The page may load anew meanwhile.
  await untilTapsCount(page).catch(() => {})
  await button.tap()
}

/** The next request to the address is carried out, and its answer never arrives. */
export const loseAnswer = (page: Page, address: string) =>
  page.route(
    address,
    async (route) => {
      await route.fetch()
      await route.abort()
    },
    { times: 1 },
  )
