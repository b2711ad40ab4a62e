/*
 * Checks what a finger does in the app: a double tap may act only once, whatever appears under it
 * after the first tap, and pages slide only where they should. Taps go to fixed coordinates,
 * measured beforehand, because a tap on a locator would look for its button again instead of
 * hitting what now lies there. The fixed waits let slides end or give an unwanted second action
 * time to show. Where money is at stake, the ledger is read before and after.
 */
import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { holdings } from '../backend/core/ledger'
import { taskIds } from '../backend/seeds/tasks'
import { playedWork } from '../backend/testing/playedWork'
import { arrive, people, top, useApp } from './app'

const app = useApp()
const mine = '/pages/tabBar/mineIndex'
const setting = '/pages_mine/user/setting'
const about = '/pages_mine/aboutUs/index'

const push = (page: Page, name: string) =>
  page.evaluate(`document.getElementById('app').__vue_app__.config.globalProperties.$Router.push({ name: '${name}' })`)
/**
 * The app's router keeps the depth in the history state, which tells one step back from two even
 * where the same page occurs twice.
 */
const depth = (page: Page) => page.evaluate(() => history.state.depth as number)
/** Does something in the app, and tells what is drawn and what moves two frames later. */
const look = (page: Page, action: string) =>
  page.evaluate<{ drawn: string[]; moving: string[] }>(`(async ({ $Router }) => {
    ${action}
    for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame)
    const paths = (sheets) => sheets.map((sheet) => sheet.querySelector(':scope > .page')?.dataset.path).filter(Boolean)
    const moves = document.getAnimations().filter(({ effect }) => effect.getKeyframes().every((key) => key.transform))
    return {
      drawn: paths([...document.querySelectorAll('.sheet')].filter((sheet) => sheet.offsetParent)),
      moving: paths(moves.map(({ effect }) => effect.target)),
    }
  })(document.getElementById('app').__vue_app__.config.globalProperties)`)

it('lets a double tap act once: on what was there, not on the page that it has opened', async () => {
  const { page, close } = await app.phoneOf(people.talent)
  await page.goto(mine)
  for (const name of ['setting', 'aboutUsIndex', 'setting']) await push(page, name)
  // The setting page is on the stack twice, so the second copy shows that the last push has
  // arrived.
  await page.locator(`[data-path="${setting}"]`).nth(1).waitFor()
  // Until then the pages are still changing places.
  await page.waitForTimeout(500)
  const box = (await top(page).getByRole('button', { name: '返回' }).first().boundingBox())!
  const [x, y] = [box.x + box.width / 2, box.y + box.height / 2]
  await page.touchscreen.tap(x, y)
  await page.waitForTimeout(120)
  await page.touchscreen.tap(x, y)
  await arrive(page, about)
  await page.waitForTimeout(500)
  // The stack was mine, setting, about, setting. One step back leaves depth 3 with about on top;
  // had the second tap hit the back button of that page too, it would be 2.
  expect(await depth(page)).toBe(3)
  // After the pause the same spot must work again, so the protection may not outlast the double
  // tap.
  await page.touchscreen.tap(x, y)
  await expect.poll(() => depth(page)).toBe(2)
  await close()
})

it('lets a double tap take one step in a wizard', async () => {
  const { page, close } = await app.phoneOf(people.newcomer)
  await page.goto('/pages_task/registrationProcess/settledMerchant?status=1')
  const next = top(page).getByRole('button', { name: '下一步' })
  const box = (await next.boundingBox())!
  const [x, y] = [box.x + box.width / 2, box.y + box.height / 2]
  await page.waitForTimeout(500)
  await page.touchscreen.tap(x, y)
  await top(page).getByText('上传身份证照').waitFor()
  // 下一步 is still under the finger, now for the step with the identity card. If this tap counted,
  // the empty name would be complained about.
  await page.touchscreen.tap(x, y)
  await page.waitForTimeout(500)
  expect(await top(page).getByText('请输入姓名！').count()).toBe(0)
  // The counter-check: an ordinary tap does bring the complaint, so its absence above means that
  // the second tap was ignored.
  await next.tap()
  await top(page).getByText('请输入姓名！').waitFor()
  await close()
})

it('lets a double tap act once where a dialog opens, and where one button gives way to another', async () => {
  const { page, close } = await app.phoneOf(people.merchant)
  /** On the right half of the button, where what comes next confirms. */
  async function tapTwice(name: string) {
    const box = (await top(page).getByRole('button', { name, exact: true }).boundingBox())!
    // Three quarters of the way across: a button at x = 100 that is 200 wide is tapped at 250.
    const [x, y] = [box.x + box.width * 0.75, box.y + box.height / 2]
    await page.touchscreen.tap(x, y)
    await page.waitForTimeout(120)
    await page.touchscreen.tap(x, y)
    await page.waitForTimeout(500)
  }
  await page.goto(`/pages_task/missionCenterHome/bulkSettlement?id=${taskIds.visit}`)
  await top(page).getByRole('button', { name: '全选' }).tap()
  // Read before the taps, so that an unchanged sum afterwards proves that the dialog was opened
  // but not confirmed.
  const { frozen } = holdings('funds', people.merchant.id)
  await tapTwice('立即付款')
  await top(page).getByText('此次扣款将从冻结金额中支付').waitFor()
  expect(holdings('funds', people.merchant.id).frozen).toBe(frozen)

  await page.goto(setting)
  await tapTwice('退出登录')
  // A tap beside the dialog's card, too.
  await page.getByRole('alertdialog').waitFor()
  await close()
})

it('pays nothing out by a double tap, before anybody has seen the tax', async () => {
  const { page, close } = await app.phoneOf(people.talent)
  await page.goto('/pages_mine/cash-withdrawal/index')
  await top(page).getByLabel('提现金额').fill('1')
  const { available } = holdings('wallet', people.talent.id)
  const box = (await top(page).getByRole('button', { name: '提现', exact: true }).boundingBox())!
  const [x, y] = [box.x + box.width / 2, box.y + box.height / 2]
  await page.touchscreen.tap(x, y)
  // The second tap falls on what the answer has just brought.
  await page.getByRole('button', { name: '立即提现' }).waitFor()
  await page.touchscreen.tap(x, y)
  await page.waitForTimeout(500)
  // The sheet must still be open as well: the second tap may neither pay nor close it.
  expect(await page.getByText('申请提现金额').isVisible()).toBe(true)
  expect(holdings('wallet', people.talent.id).available).toBe(available)
  await close()
})

it('decides about one person by a double tap, not about the next one, who moves up under the finger', async () => {
  const work = playedWork(() => app.backend)
  // Two applicants are needed, so that a second 通过 button can move up to the place of the first.
  const taskId = await work.publish({ employed_num: 2 })
  for (const who of [people.talent, people.partner]) await work.apply(who, taskId)
  const { page, close } = await app.phoneOf(people.merchant)
  await page.goto(`/pages_task/missionCenterHome/newTasksDetail?id=${taskId}`)
  await top(page).getByRole('tab', { name: '待审核' }).tap()
  const accept = top(page).getByRole('button', { name: '通过', exact: true })
  await accept.nth(1).waitFor()
  await accept.first().scrollIntoViewIfNeeded()
  const box = (await accept.first().boundingBox())!
  const [x, y] = [box.x + box.width / 2, box.y + box.height / 2]
  await page.waitForTimeout(500)
  await page.touchscreen.tap(x, y)
  // Once only one button is left, the list has closed up and the old coordinates belong to the
  // other applicant.
  await accept.nth(1).waitFor({ state: 'detached' })
  await page.touchscreen.tap(x, y)
  await page.waitForTimeout(500)
  // The remaining button shows that the second applicant is still undecided.
  expect(await accept.count()).toBe(1)

  // However long an impatient finger goes on.
  await page.goto('/pages_task/missionCenterHome/fanData')
  const followed = top(page).getByRole('button', { name: /已关注|互相关注/ })
  await followed.nth(1).waitFor()
  await page.waitForTimeout(500)
  const place = (await followed.first().boundingBox())!
  // Six taps with pauses of 120 ms last longer than a double tap, yet must act as one: at least
  // two followed people are awaited above, and one must remain.
  for (let tap = 0; tap < 6; tap++) {
    await page.touchscreen.tap(place.x + 20, place.y + 20)
    await page.waitForTimeout(120)
  }
  expect(await followed.count()).toBe(1)
  await close()
})

it('slides pages in and out over the one below, but no tabs, and nothing for people who want less motion', async () => {
  // Motion is asked for explicitly, as the slides can't be seen without it; the last part of the
  // test switches to less.
  const { page, close } = await app.phoneOf(people.talent, { reducedMotion: 'no-preference' })
  // Clicked by script inside look(), so that the two frames are counted from the click itself. The
  // page that isn't inert is the one on top, whose arrow is meant.
  const arrow = `document.querySelector('.page:not([inert]) [aria-label="返回"]').click()`
  await page.goto(mine)
  await push(page, 'setting')
  await arrive(page, setting)
  await top(page).getByRole('button', { name: '返回' }).first().click()
  await expect.poll(() => look(page, '')).toEqual({ drawn: [mine], moving: [] })

  // During the slide both pages are drawn, or the new one would move over an empty ground;
  // afterwards the lower one is hidden.
  expect(await look(page, "$Router.push({ name: 'setting' })")).toEqual({ drawn: [mine, setting], moving: [setting] })
  await expect.poll(() => look(page, '')).toEqual({ drawn: [setting], moving: [] })
  // On the way back the leaving page is the one that moves, and the page below is drawn again at
  // once, without moving.
  expect(await look(page, arrow)).toEqual({ drawn: [mine, setting], moving: [setting] })
  await expect.poll(() => look(page, '')).toEqual({ drawn: [mine], moving: [] })
  expect(await look(page, "$Router.pushTab({ name: 'messageIndex' })")).toMatchObject({ moving: [] })

  await page.emulateMedia({ reducedMotion: 'reduce' })
  // With less motion the change is complete within the two frames: the lower page is already
  // hidden and nothing moves.
  expect(await look(page, "$Router.push({ name: 'setting' })")).toEqual({ drawn: [setting], moving: [] })
  await close()
})
