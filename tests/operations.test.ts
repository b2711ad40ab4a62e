/*
 * Drives the staff screens in one browser context and checks in a second one that a ban reaches
 * the banned user. The steps build on each other: the newcomer is added before the same list can
 * manage them, and the ban has to stand before it can be lifted. Both contexts collect page
 * errors, which must be empty at the end.
 */
import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { people, top, useApp } from './app'

const app = useApp()

/**
 * The name has to match whole, and the first match is taken because a click on several matches
 * fails.
 */
const tap = (page: Page, name: string) => top(page).getByRole('button', { name, exact: true }).first().click()
const answer = (page: Page, name: string) => page.getByRole('alertdialog').getByRole('button', { name }).click()
const inPopup = (page: Page, title: string) => page.locator('.page-popup').filter({ hasText: title })

async function search(page: Page, text: string) {
  await top(page).getByPlaceholder('搜索').fill(text)
  await tap(page, '搜索')
}

it('makes a user an agent, and bans another, who is signed out', async () => {
  const { newcomer, talent } = people
  const { page, errors, close } = await app.phoneOf(people.agent)
  await page.goto('/pages/tabBar/mineIndex')
  await top(page)
    .getByRole('button', { name: /^运营中心/ })
    .click()
  await top(page).getByRole('tab', { name: '客服管理' }).click()
  await tap(page, '添加')
  await search(page, newcomer.phone)
  await tap(page, '添加')
  await top(page).getByText('任务审核').or(top(page).getByText('工作审核')).click()
  await tap(page, '确认')
  await answer(page, '确定')
  // The list knows at once that this is an agent now.
  await tap(page, '管理')
  await top(page).getByText('离职').click()
  await tap(page, '确认')
  await answer(page, '确认')
  await top(page).getByText('离职').waitFor()
  await page.goBack()

  // This phone is signed in and has loaded the app before the ban, so the reload further down
  // meets it with a session that was good until then.
  const banned = await app.phoneOf(talent)
  await banned.page.goto('/')
  await top(page).getByRole('tab', { name: '用户信息管理' }).click()
  await search(page, talent.phone)
  await tap(page, '封号')
  const form = inPopup(page, '封号时间')
  // Both pickers are confirmed at the value they open with. The question after the form names the
  // resulting length, one day.
  for (const name of ['封号开始时间', '封号结束时间']) {
    await form.getByRole('button', { name }).click()
    await page.getByRole('dialog', { name }).getByRole('button', { name: '确定' }).click()
  }
  await form.getByPlaceholder('*请输入理由').fill('多次提交他人的截图')
  await form.getByRole('button', { name: '确定' }).click()
  await inPopup(page, '封号1天').getByRole('button', { name: '确定' }).click()
  await top(page).getByText('多次提交他人的截图').waitFor()

  await banned.page.reload()
  await banned.page.getByText('已封停账号').waitFor()
  await answer(banned.page, '确定')
  await banned.page.waitForURL('**/pages_mine/login/first')

  await tap(page, '解封')
  await inPopup(page, '解封？').getByRole('button', { name: '确定' }).click()
  // The button comes back once the list shows the account as free again, so this waits for the
  // result of lifting the ban.
  await top(page).getByRole('button', { name: '封号', exact: true }).waitFor()
  expect([errors, banned.errors]).toEqual([[], []])
  await banned.close()
  await close()
})
