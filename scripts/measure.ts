import { chromium, type Page } from 'playwright-core'
import { startBackend } from '../backend/testing'

/** A phone of the middle class on a slow line: a quarter of this processor, 1.6 Mbit/s, 150 ms there and back. */
const line = { offline: false, latency: 150, downloadThroughput: 200_000, uploadThroughput: 93_750 }
const slowdown = 4

const backend = await startBackend()
const browser = await chromium.launch({ executablePath: process.env.CHROMIUM })

async function slowPhone() {
  const context = await browser.newContext({ viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true })
  const page = await context.newPage()
  const phone = await context.newCDPSession(page)
  await phone.send('Network.enable')
  await phone.send('Network.emulateNetworkConditions', line)
  await phone.send('Emulation.setCPUThrottlingRate', { rate: slowdown })
  return page
}

/** What has come over the line by now, in KB as compressed. */
const loadedScripts = (page: Page) =>
  page.evaluate(() => {
    const files = performance.getEntriesByType('resource') as PerformanceResourceTiming[]
    const scripts = files.filter(({ name }) => /\/assets\/.*\.js$/.test(name))
    return Math.round(scripts.reduce((sum, { encodedBodySize }) => sum + encodedBodySize, 0) / 1024)
  })

const firstPaint = (page: Page) =>
  page.evaluate(() => Math.round(performance.getEntriesByName('first-contentful-paint')[0]?.startTime ?? NaN))

/** Milliseconds from a tap on a tab until its page is on the screen. */
const tapToPage = (page: Page, label: string) =>
  page.evaluate(async (text) => {
    const tab = [...document.querySelectorAll<HTMLElement>('.tabs button')].find((one) => one.innerText.includes(text))
    const start = performance.now()
    tab!.click()
    await new Promise(requestAnimationFrame)
    await new Promise(requestAnimationFrame)
    return Math.round(performance.now() - start)
  }, label)

async function memoryAfter(page: Page, openings: number) {
  const phone = await page.context().newCDPSession(page)
  const used = async () => {
    await phone.send('HeapProfiler.collectGarbage')
    const { usedSize } = await phone.send('Runtime.getHeapUsage')
    return usedSize / 1024 / 1024
  }
  const openAndClose = async (times: number) => {
    for (let time = 0; time < times; time++) {
      await page.evaluate(
        "document.getElementById('app').__vue_app__.config.globalProperties.$Router.push({ name: 'aboutUsIndex' })",
      )
      await page.locator('[data-path="/pages_mine/aboutUs/index"]').waitFor()
      await page.goBack()
      await page.locator('[data-path="/pages_mine/aboutUs/index"]').waitFor({ state: 'detached' })
    }
  }
  await openAndClose(5)
  const before = await used()
  await openAndClose(openings)
  return { before, after: await used() }
}

const page = await slowPhone()
const opened = Date.now()
await page.goto(backend.url, { waitUntil: 'commit' })
await page.locator('.page:not([data-path="/pages/loading"])').first().waitFor()
const firstPage = Date.now() - opened
const scripts = await loadedScripts(page)
console.log(`first paint      ${await firstPaint(page)} ms   (aim: under 1600)`)
console.log(`first page       ${firstPage} ms`)
console.log(`script           ${scripts} KB   (aim: at most 120, compressed)`)

await page.goto(`${backend.url}/pages/tabBar/message/index`, { waitUntil: 'networkidle' })
console.log(`tap to next page ${await tapToPage(page, '我的')} ms   (two frames, its code is there)`)
const memory = await memoryAfter(page, 100)
console.log(`memory           ${memory.before.toFixed(1)} MB, after 100 pages opened and closed ${memory.after.toFixed(1)} MB`)

await browser.close()
await backend.stop()
