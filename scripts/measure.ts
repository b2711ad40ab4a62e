/*
 * Prints how fast the app starts and reacts in a slowed Chromium, one line for each figure, some
 * with an aim beside it. One back end and one browser serve the whole run, while each timed start
 * gets a context of its own. The order counts: the bills are added only after the screens are
 * timed, and the page of the first measurement stays open for the tap and the memory.
 */
import { chromium, type BrowserContextOptions, type Page } from 'playwright-core'
import { topUp } from '../backend/core/movements'
import { people, startBackend } from '../backend/testing'
import { phone, signedIn } from '../tests/phone'

/** A phone of the middle class on a slow line: a quarter of this processor, 1.6 Mbit/s, 150 ms there and back. */
const line = { offline: false, latency: 150, downloadThroughput: 200_000, uploadThroughput: 93_750 }
const slowdown = 4

const backend = await startBackend()
const browser = await chromium.launch({ executablePath: process.env.CHROMIUM })

async function newPage(options: BrowserContextOptions = {}) {
  // A new context shares no cache, cookies or storage with the others, so its page starts like a
  // first visit. The options given win over those of the phone.
  const context = await browser.newContext({ ...phone, ...options })
  context.setDefaultTimeout(60_000)
  return context.newPage()
}

async function slowDown(page: Page) {
  // The limits belong to this page alone, so they have to be set for each page, and before it
  // opens anything that is to be timed.
  const device = await page.context().newCDPSession(page)
  await device.send('Network.enable')
  await device.send('Network.emulateNetworkConditions', line)
  await device.send('Emulation.setCPUThrottlingRate', { rate: slowdown })
}

const show = (what: string, figure: string, aim = '') =>
  console.log(`${what.padEnd(18)}${figure.padEnd(34)}${aim}`.trimEnd())

/** The scripts that have come over the line by now, the first one first; sizes in KB as compressed. */
const loadedScripts = (page: Page) =>
  page.evaluate(() => {
    const files = performance.getEntriesByType('resource') as PerformanceResourceTiming[]
    const sizes = files
      .filter(({ name }) => /\/assets\/.*\.js$/.test(name))
      .map(({ encodedBodySize }) => encodedBodySize / 1024)
    // The sum is rounded once at the end: 100.4 and 20.3 KB make 121, although the two rounded
    // alone would make 120.
    return {
      entry: Math.round(sizes[0]!),
      files: sizes.length,
      all: Math.round(sizes.reduce((sum, size) => sum + size, 0)),
    }
  })

/** When the largest thing on the screen was drawn. Browsers tell only those who listen from the beginning. */
const listenForPaint = `new PerformanceObserver((list) => (window.largestPaint = list.getEntries().at(-1).startTime))
  .observe({ type: 'largest-contentful-paint', buffered: true })`
/**
 * Each report overwrites the one before, so this is the latest; NaN shows that none came.
 */
const largestPaint = async (page: Page) => Math.round(await page.evaluate<number>('window.largestPaint ?? NaN'))

const firstPaint = (page: Page) =>
  page.evaluate(() => Math.round(performance.getEntriesByName('first-contentful-paint')[0]?.startTime ?? NaN))

/** Milliseconds until the content of a screen is there, on a phone that has never seen the app. */
async function openScreen(path: string, content: string, options?: BrowserContextOptions) {
  const page = await newPage(options)
  await slowDown(page)
  await page.addInitScript(listenForPaint)
  // The clock starts once the page is made and slowed, so only the visit counts. `commit` returns
  // as soon as the answer begins, and the wait for the content does the rest.
  const opened = Date.now()
  await page.goto(backend.url + path, { waitUntil: 'commit' })
  await page.locator(content).first().waitFor()
  const there = Date.now() - opened
  // Read before the network falls quiet, so scripts that are fetched later don't count. The
  // largest paint is read afterwards, since a late picture can still change it.
  const scripts = await loadedScripts(page)
  await page.waitForLoadState('networkidle')
  return { page, there, scripts, largest: await largestPaint(page) }
}

/**
 * Sorts the list it is given in place: 900, 700 and 800 give 800.
 */
const middle = (numbers: number[]) => numbers.sort((one, other) => one - other)[Math.floor(numbers.length / 2)]!

/** Three times, since any single start can meet a busy moment of this machine. */
async function measureScreen(what: string, aim: string, ...screen: Parameters<typeof openScreen>) {
  const starts = []
  for (let time = 0; time < 3; time++) {
    const { page, ...start } = await openScreen(...screen)
    starts.push(start)
    await page.context().close()
  }
  // The scripts are those of the first start. The two times are chosen separately, so they may
  // come from different starts.
  const { files, all } = starts[0]!.scripts
  const there = middle(starts.map((start) => start.there))
  const largest = middle(starts.map((start) => start.largest))
  show(what, `${there} ms, largest paint ${largest} ms`, `${files} scripts, ${all} KB   ${aim}`)
}

/** Milliseconds from a tap on a tab until its page is on the screen. */
const tapToPage = (page: Page, label: string) =>
  page.evaluate(async (text) => {
    const tab = [...document.querySelectorAll<HTMLElement>('.tabs button')].find((one) => one.innerText.includes(text))
    const start = performance.now()
    tab!.click()
    // The first callback still runs before the change is drawn, the second one after that frame.
    // So even an instant change costs up to two frames.
    await new Promise(requestAnimationFrame)
    await new Promise(requestAnimationFrame)
    return Math.round(performance.now() - start)
  }, label)

/** Frames a second while a thumb throws the list, once so many rows are there. */
async function framesFarDown(page: Page, row: string, rows: number) {
  const scroller = page.locator('.page:not([inert])')
  // Goes to the end again and again so that the list loads more. Nothing else ends this loop, so
  // the list must have at least that many rows; the 2000 top-ups below provide for the 1500 asked
  // for.
  while ((await page.locator(row).count()) < rows) {
    await scroller.evaluate((box) => box.scrollTo(0, box.scrollHeight))
    await page.waitForTimeout(50)
  }
  // Slowed only now, so that filling the list goes quickly.
  await slowDown(page)
  return scroller.evaluate(async (box) => {
    const [start, seconds] = [performance.now(), 3]
    let frames = 0
    // One step of 60 pixels upwards for each frame: 135 frames in the 3 seconds give 45.
    for (; performance.now() - start < seconds * 1000; frames++) {
      box.scrollTop -= 60
      await new Promise(requestAnimationFrame)
    }
    return Math.round(frames / seconds)
  })
}

async function memoryAfter(page: Page, openings: number) {
  const device = await page.context().newCDPSession(page)
  const used = async () => {
    // Without this, garbage not yet collected would count as memory in use.
    await device.send('HeapProfiler.collectGarbage')
    const { usedSize } = await device.send('Runtime.getHeapUsage')
    return usedSize / 1024 / 1024
  }
  const openAndClose = async (times: number) => {
    for (let time = 0; time < times; time++) {
      await page.evaluate(
        "document.getElementById('app').__vue_app__.config.globalProperties.$Router.push({ name: 'aboutUsIndex' })",
      )
      await page.locator('[data-path="/pages_mine/aboutUs/index"]').waitFor()
      await page.goBack()
      // The closed page must have left the document before the next one opens, or openings would
      // overlap.
      await page.locator('[data-path="/pages_mine/aboutUs/index"]').waitFor({ state: 'detached' })
    }
  }
  // The first openings load code and fill caches that stay. Done before the first reading, they
  // don't look like growth.
  await openAndClose(5)
  const before = await used()
  await openAndClose(openings)
  return { before, after: await used() }
}

const { page, there, scripts } = await openScreen('/', '.page:not([data-path="/pages/loading"])')
show('first paint', `${await firstPaint(page)} ms`, 'aim: under 1600')
show('first page', `${there} ms`)
show('script', `${scripts.all} KB, the entry ${scripts.entry} KB`, 'aim: at most 120, compressed')

const merchant = signedIn(backend, people.merchant)
await measureScreen('message tab', 'aim: under 1400', '/pages/tabBar/message/index', '.paged .card', merchant)
await measureScreen('home tab', 'aim: largest paint under 1600', '/pages/tabBar/homeIndex', '.red-packets dd', merchant)
await measureScreen('mine tab', '', '/pages/tabBar/mineIndex', '.menu button', merchant)

// This page is still slowed. Waiting for a quiet network keeps loading out of the time of the tap.
await page.goto(`${backend.url}/pages/tabBar/message/index`, { waitUntil: 'networkidle' })
show('tap to next page', `${await tapToPage(page, '我的')} ms`, 'two frames, its code is there')

for (let at = 0; at < 2000; at++)
  topUp({ key: `measured ${at}`, cents: 100, merchant: people.merchant.id, title: '充值' })
const bills = await newPage(merchant)
await bills.goto(`${backend.url}/pages_task/missionCenterHome/bill`)
await bills.locator('.months .line').first().waitFor()
show('bills, far down', `${await framesFarDown(bills, '.months .line', 1500)} frames a second`, 'aim: 45')
await bills.context().close()

const memory = await memoryAfter(page, 100)
show('memory', `${memory.before.toFixed(1)} MB`, `after 100 pages opened and closed ${memory.after.toFixed(1)} MB`)

await browser.close()
await backend.stop()
