/*
 * Checks that the app's own page stack, the address and the browser's history agree. The tests
 * call the router that the templates use, inside the running page, and then compare the page on
 * top, known by its data-path, with the address and the query. History moves asynchronously, so
 * arrivals are awaited and addresses polled before the next step relies on them.
 */
import type { Page } from 'playwright-core'
import { describe, expect, it } from 'vitest'
import type { App } from 'vue'
import { arrive, people, top, useApp } from './app'

const app = useApp()

/** What pages do with the services on their templates. */
type Services = App['config']['globalProperties']
/**
 * The use argument is source text that runs in the browser with the app's global properties in
 * scope. Values from the test must therefore be written into the text, and the result must survive
 * the way back to the test.
 */
const services = <Result>(page: Page, use: string) =>
  page.evaluate<Result>(
    `(({ $Router, $Route, $store, $message }) => ${use})(document.getElementById('app').__vue_app__.config.globalProperties)`,
  )
/**
 * JSON turns the request into a literal for that source text, so it can carry just what JSON can
 * express.
 */
const push = (page: Page, request: Parameters<Services['$Router']['pushSent']>[0]) =>
  services(page, `$Router.push(${JSON.stringify(request)})`)
const route = (page: Page) => services<ReturnType<Services['$Route']>>(page, '$Route()')

/**
 * The address and the page on top are read separately, since after going back one can be ahead of
 * the other for a moment.
 */
const path = (page: Page) => new URL(page.url()).pathname
const topPath = (page: Page) => top(page).getAttribute('data-path')

const details = '/pages_dodadev/myTasks/details'
const bill = '/pages_mine/income/billDetails'
const about = '/pages_mine/aboutUs/index'
const setting = '/pages_mine/user/setting'

describe('the page stack', () => {
  it('starts with the guide, lets guests in, and shows the tab bar on tabs only', async () => {
    const { page, errors, close } = await app.newPhone()
    await page.goto('/')
    await arrive(page, '/pages/guidePage/guidePage')
    expect(await page.locator('.tabs').isVisible()).toBe(false)
    // Two drags to the left move through the guide. The pause lets a slide settle, so that the
    // next drag is not swallowed by the movement.
    for (let slide = 0; slide < 2; slide++) {
      await page.mouse.move(350, 400)
      await page.mouse.down()
      await page.mouse.move(40, 400, { steps: 5 })
      await page.mouse.up()
      await page.waitForTimeout(600)
    }
    await page.getByText('立即体验').click()
    await arrive(page, '/pages/tabBar/message/index')
    expect(await page.locator('.tabs').isVisible()).toBe(true)
    expect(errors).toEqual([])
    await close()
  })

  it('gives every page the values it was opened with, whatever is opened since, also after a reload', async () => {
    const { page, close } = await app.phoneOf(people.talent)
    await page.goto('/pages/tabBar/mineIndex')
    // These values are easily lost in an address: '7' must stay text, 0 and false must not be
    // dropped, the title contains the separators of a query, and the last one is nested.
    const task = { taskId: '7', feedbackId: 0, open: false, title: 'a&b=c#d?', task: { steps: ['一', '二'] } }
    await push(page, { name: 'myTasksDetails', params: task })
    await arrive(page, details)
    expect(new URL(page.url()).searchParams.get('title')).toBe(task.title)
    expect((await route(page)).query).toEqual(task)

    // Written out as source instead of going through push, because the store's object exists in
    // the browser and not in the test.
    await services(page, "$Router.push({ name: 'billDetails', params: { id: '8', owner: $store.userInfo } })")
    await arrive(page, bill)
    // The owner carries more fields than its id, so the comparison is partial.
    const query = { id: '8', owner: { id: people.talent.id } }
    expect((await route(page)).query).toMatchObject(query)
    await page.reload()
    await arrive(page, bill)
    expect((await route(page)).query).toMatchObject(query)
    await page.goBack()
    await arrive(page, details)
    expect((await route(page)).query).toEqual(task)
    await close()
  })

  it('steps back the same way by the arrow, the browser and a count, and stops at the first page', async () => {
    const { page, close } = await app.phoneOf(people.talent)
    await page.goto('/pages/tabBar/mineIndex')
    // The same two pages are opened twice, so a stack that told pages apart by path alone would go
    // wrong. From the first page up it holds about, setting, about, setting.
    for (const name of ['aboutUsIndex', 'setting', 'aboutUsIndex', 'setting']) await push(page, { name })
    await arrive(page, setting)
    await top(page).getByRole('button', { name: '返回' }).first().click()
    await arrive(page, about)
    await page.goBack()
    await arrive(page, setting)
    await expect.poll(() => path(page)).toBe(setting)
    // Opened right after going back, before the browser has followed.
    await services(page, "($Router.back(), $Router.push({ name: 'setting' }))")
    await arrive(page, setting)
    await page.goBack()
    await arrive(page, about)
    // The stack is now the first page with about on top. Five steps are more than the one
    // available, so going back must end at the first page.
    await services(page, '$Router.back(5)')
    await arrive(page, '/pages/tabBar/mineIndex')
    await expect.poll(() => path(page)).toBe('/pages/tabBar/mineIndex')
    // Going forward may fail or lead nowhere, and either is accepted. What counts is that no
    // closed page comes back.
    await page.goForward().catch(() => {})
    expect(await topPath(page)).toBe('/pages/tabBar/mineIndex')
    await close()
  })

  it('lets the back key close a dialog on the first page too, before it leaves the app', async () => {
    const { page, close } = await app.phoneOf(people.talent)
    await page.goto('/pages/tabBar/mineIndex')
    await arrive(page, '/pages/tabBar/mineIndex')
    // Browsers pass over an entry that was laid before it.
    const entries = () => page.evaluate(() => history.length)
    const before = await entries()
    // The tab is already open, so the tap changes no page. It is the user gesture after which the
    // app lays one history entry, and the first step back uses that entry to close the dialog.
    await page.locator('.tabs').getByRole('button', { name: '我的' }).tap()
    await expect.poll(entries).toBe(before + 1)
    // With void the call returns at once instead of waiting for the dialog's answer, and the catch
    // keeps its closing from showing up as an unhandled rejection.
    await services(page, "void $message.confirm('确定吗？').catch(() => {})")
    await page.getByRole('alertdialog').waitFor()
    await page.goBack()
    await page.getByRole('alertdialog').waitFor({ state: 'detached' })
    expect(await topPath(page)).toBe('/pages/tabBar/mineIndex')
    await page.goBack()
    // A new browser page starts at about:blank, so reaching it means the second step back has left
    // the app.
    await page.waitForURL('about:blank')
    await close()
  })

  it('refuses what it does not know with a clear line and stays where it is', async () => {
    const { page, close } = await app.phoneOf(people.talent)
    await page.goto('/pages/tabBar/mineIndex')
    await push(page, { name: 'home' })
    await page.getByText('未找到对应的路由！').waitFor()
    await push(page, { name: 'bossMyStore' })
    expect(await topPath(page)).toBe('/pages/tabBar/mineIndex')
    await page.goto('/no/such/page')
    await page.getByText('没有找到您要打开的页面').waitFor()
    await arrive(page, '/pages/tabBar/message/index')
    await close()
  })

  it('finds a page again whose code could not be had, also when a newer version has replaced it', async () => {
    const { page, close } = await app.phoneOf(people.merchant)
    await page.goto('/pages/tabBar/mineIndex')
    const funds = '/pages_task/missionCenterHome/fundManager'
    // The first two requests for this page's script fail and later ones go through, so the retry
    // button can succeed.
    await page.route('**/assets/fundManager-*.js', (route) => route.fulfill({ status: 404 }), { times: 2 })
    await push(page, { name: 'fundManager', params: { month: 5 } })
    await top(page).getByRole('button', { name: '重新加载' }).click()
    await top(page).getByText('资金管家').waitFor()
    // The path and the query must survive the failed load, with month still a number.
    expect([await topPath(page), (await route(page)).query]).toEqual([funds, { month: 5 }])
    await page.goBack()
    await arrive(page, '/pages/tabBar/mineIndex')
    await close()
  })

  it('leads from a page opened by its address to the first screen', async () => {
    const { page, close } = await app.newPhone()
    // Nothing lies below a page opened this way, so its back arrow needs a target of its own. On a
    // phone that has not been used before, that is the guide.
    await page.goto(`${about}?from=link`)
    await arrive(page, about)
    expect((await route(page)).query).toEqual({ from: 'link' })
    await top(page).getByRole('button', { name: '返回' }).first().click()
    await arrive(page, '/pages/guidePage/guidePage')
    await close()
  })
})
