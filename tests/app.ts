import { chromium, type Browser, type BrowserContextOptions, type Page } from 'playwright-core'
import { afterAll, beforeAll } from 'vitest'
import { userByPhone, userInfo } from '../backend/records/people/users'
import { startBackend } from '../backend/testing'
import { people } from '../backend/seeds/people'

export { people }

const phone: BrowserContextOptions = {
  viewport: { width: 390, height: 844 },
  hasTouch: true,
  isMobile: true,
  locale: 'zh-CN',
  timezoneId: 'Asia/Shanghai',
  // Pages slide for a quarter of a second otherwise, and each step would wait for it.
  reducedMotion: 'reduce',
  userAgent: 'Mozilla/5.0 (Linux; Android 14; Pixel 8) AppleWebKit/537.36 Chrome/150 Mobile Safari/537.36',
}

type Backend = Awaited<ReturnType<typeof startBackend>>

/** The built app with a back end of its own, for the tests of one file. */
export function useApp() {
  let backend: Backend
  let browser: Browser
  beforeAll(async () => {
    backend = await startBackend()
    browser = await chromium.launch({ executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium' })
  })
  afterAll(async () => {
    await browser?.close()
    await backend?.stop()
  })

  /** A phone of its own, with nothing stored; faults of the page fail the test that looks at `errors`. */
  async function newPhone(options: BrowserContextOptions = {}) {
    const context = await browser.newContext({ ...phone, baseURL: backend.url, ...options })
    context.setDefaultTimeout(10_000)
    const page = await context.newPage()
    const errors: string[] = []
    page.on('pageerror', (error) => errors.push(error.message))
    return { page, errors, close: () => context.close() }
  }

  /** The same for somebody who has signed in on it. */
  function phoneOf(person: { id: string; phone: string }, options?: BrowserContextOptions) {
    const stored = { 'Access-Token': backend.tokenOf(person), login_user_info: userInfo(userByPhone(person.phone)!) }
    const localStorage = Object.entries(stored).map(([name, value]) => ({ name, value: JSON.stringify(value) }))
    return newPhone({ storageState: { cookies: [], origins: [{ origin: backend.url, localStorage }] }, ...options })
  }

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
