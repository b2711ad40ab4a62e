/*
 * Runs a copy of the built app in a browser that allows its service worker, and checks how
 * versions are stored, replaced and started without a network, with hardly any storage left, and
 * through a forced update. The tests share that one copy, and publish() rewrites it in place, so a
 * test begins with whatever the one before left on disk. What a phone holds is read from its cache
 * names, and what it runs from the page's data-build attribute.
 */
import { appendFileSync, cpSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { BrowserContext, Page } from 'playwright-core'
import { afterAll, expect, it, vi } from 'vitest'
import { tabBar } from '../src/shell/pageTable'
import { people, top, useApp } from './app'

/** The built app in a folder of its own, where a newer version can take its place. */
const dist = vi.hoisted(() => (process.env.DIST_DIR = `${process.env.TMPDIR ?? '/tmp'}/tarvo-version-${process.pid}`))
// DIST_DIR is set inside vi.hoisted, which runs ahead of the imports, so the modules imported
// above already find it when they load.
cpSync(join(import.meta.dirname, '../dist'), dist, { recursive: true })
afterAll(() => rmSync(dist, { recursive: true }))

let builds = 0

/**
 * Makes a new version by changing only the stamps. The worker's old name, returned by change(),
 * tells which file list to copy: on a second call VERSION goes from build1 to build2, and
 * files-build1.json is copied to files-build2.json. Both patterns must match, or reading the
 * captured group throws.
 */
function publish() {
  const version = `build${++builds}`
  const change = (name: string, from: RegExp, to: string) => {
    const text = readFileSync(join(dist, name), 'utf8')
    writeFileSync(join(dist, name), text.replace(from, to))
    return from.exec(text)![1]
  }
  // The attribute is optional in the pattern, so it is added where missing and replaced where
  // present.
  change('index.html', /<html( data-build="\w+")?/, `<html data-build="${version}"`)
  const before = change('sw.js', /VERSION = '(\w+)'/, `VERSION = '${version}'`)
  cpSync(join(dist, `assets/files-${before}.json`), join(dist, `assets/files-${version}.json`))
  return version
}

const app = useApp()
const patient = { timeout: 60_000 }

/** Which versions the phone keeps, once the last one is complete. */
const versions = async (page: Page) => {
  // The list stays empty while a worker is installing or the active one is not yet activated, so a
  // poll can't take a half-filled cache for a complete version. The version is the second word of
  // a cache name, and the Set merges several caches of one version.
  const names = await page.evaluate(async () => {
    const { active, installing } = await navigator.serviceWorker.ready
    return installing || active?.state !== 'activated' ? [] : caches.keys()
  })
  return [...new Set(names.map((name) => name.split(' ')[1]))]
}

/** Which one has started. */
const build = (page: Page) => page.locator('html').getAttribute('data-build')

/** The app is closed on the phone and opened again. */
async function start(context: BrowserContext) {
  // A waiting worker normally takes over only when no page uses the old one, so all pages close
  // before the next opens. The context, and with it the phone's storage, stays.
  for (const page of context.pages()) await page.close()
  const page = await context.newPage()
  await page.goto('/')
  return page
}

/**
 * The page must not be inert or have a .waiting child, so neither a covered page nor a placeholder
 * counts as drawn.
 */
const drawn = (page: Page, path: string) =>
  page.locator(`.page:not([inert])[data-path="${path}"]:not(:has(> .waiting)) > *`).first().waitFor()

async function seeTabs(page: Page) {
  for (const { label, path } of tabBar) {
    await page.locator('.tabs').getByRole('button', { name: label }).tap()
    await drawn(page, path)
  }
}

it('starts without a line, takes a new version at the next start, and keeps what a start needs when it is cleared', async () => {
  const { page: first, errors, close } = await app.phoneOf(people.talent, { serviceWorkers: 'allow' })
  const context = first.context()
  await first.goto('/pages_mine/aboutUs/index')
  await expect.poll(() => versions(first), patient).toHaveLength(1)
  const [old] = await versions(first)

  // What the back end answers by itself never becomes the app.
  for (const address of ['/operator/', '/static/html/userAgreement.html', '/files/none.png']) {
    expect((await first.goto(address))!.fromServiceWorker(), address).toBe(false)
  }

  await context.setOffline(true)
  let page = await start(context)
  await seeTabs(page)
  await page.goto('/pages_mine/aboutUs/index')
  await drawn(page, '/pages_mine/aboutUs/index')
  await context.setOffline(false)

  const newer = publish()
  page = await start(context)
  // Cache names come in the order of creation, so the old version stands first. Both are held
  // here, yet the running page must still be the old one; the newer gets its turn at the next
  // start.
  await expect.poll(() => versions(page), patient).toEqual([old, newer])
  await page.locator('.tabs').getByRole('button', { name: '我的' }).tap()
  await drawn(page, '/pages/tabBar/mineIndex')
  expect(await build(page)).not.toBe(newer)
  page = await start(context)
  expect(await build(page)).toBe(newer)
  // The browser may let the new worker wait for a start more, and what is old with it.
  await expect.poll(async () => versions((page = await start(context))), patient).toEqual([newer])

  await page.goto('/pages_mine/user/setting')
  await top(page).getByText('清理缓存').tap()
  await page.getByRole('button', { name: '确认' }).tap()
  await drawn(page, '/pages_mine/login/first')
  await context.setOffline(true)
  page = await start(context)
  await drawn(page, '/pages_mine/login/first')
  expect(await build(page)).toBe(newer)
  expect(errors).toEqual([])
  // A browser that closes a phone without a line can keep the next one's worker waiting.
  await context.setOffline(false)
  await close()
})

it('opens every page on a full phone, and makes room there for a newer version', async () => {
  const { page: first, errors, close } = await app.phoneOf(people.talent, { serviceWorkers: 'allow' })
  const session = await first.context().newCDPSession(first)
  // The quota is set relative to what is stored at this moment, so 0 means a full phone, and the
  // call has to be repeated once the stored amount has changed.
  const leaveRoomFor = async (bytes: number) => {
    const { usage = 0 } = await first.evaluate(() => navigator.storage.estimate())
    await session.send('Storage.overrideQuotaForOrigin', { origin: app.backend.url, quotaSize: usage + bytes })
  }
  await first.goto('/')
  await expect.poll(() => versions(first), patient).toHaveLength(1)
  await leaveRoomFor(0)
  await first.goto('/pages_mine/aboutUs/index')
  await drawn(first, '/pages_mine/aboutUs/index')

  const mb = 1024 * 1024
  // The 5 MB entry would not fit in the full quota, so 6 MB are opened first. Once it is stored it
  // counts as usage, and the next call leaves just 0.1 MB beside it for the newer version.
  await leaveRoomFor(6 * mb)
  await first.evaluate(async (size) => {
    const opened = (await caches.keys()).find((name) => name.startsWith('opened '))!
    await (await caches.open(opened)).put('/static/video.mp4', new Response(new Blob([new Uint8Array(size)])))
  }, 5 * mb)
  await leaveRoomFor(0.1 * mb)
  const newer = publish()
  // The first reload lets the browser find the changed sw.js and store its version; the second has
  // to run it.
  await first.reload()
  await expect.poll(() => versions(first), patient).toContain(newer)
  await first.reload()
  expect(await build(first)).toBe(newer)
  expect(errors).toEqual([])
  await close()
})

it('has a forced update in place when it starts anew, however busy the worker of the last version is', async () => {
  // A promise that never settles keeps each fetch event unfinished, which holds back a worker that
  // would replace this one. publish() leaves the added listener in sw.js, so the forced version
  // carries it too.
  appendFileSync(join(dist, 'sw.js'), ';addEventListener("fetch", (event) => event.waitUntil(new Promise(() => {})))')
  publish()
  const { page, close } = await app.phoneOf(people.talent, { serviceWorkers: 'allow' })
  await page.goto('/')
  await expect.poll(() => versions(page), patient).toHaveLength(1)
  const forced = publish()
  const offer = { version: '9.0.0', hotUpdate: 1, description: '更快了' }
  await app.backend.operate('POST version', { ...offer, type: 2 })
  await page.evaluate(() => localStorage.removeItem('appUpdate'))
  await page.reload()
  const confirm = page.getByRole('button', { name: '确定' })
  await confirm.waitFor()
  // The offer changes after the button has appeared but before the tap, so the app that starts
  // anew is answered with type 0. Nothing reloads the page here: the tap alone must lead to the
  // new version.
  await app.backend.operate('POST version', { ...offer, type: 0 })
  await confirm.tap()
  await expect.poll(() => build(page), patient).toBe(forced)
  await close()
})
