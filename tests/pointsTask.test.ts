/*
 * Takes one points task through its whole life, with the user acting on the phone and the
 * decisions made through the backend. The helpers deal with the popups and the proof form, which
 * is filled in twice because the first attempt is sent back. Each stage depends on the one before,
 * up to the amount shown at the end.
 */
import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { people, see, tap, top, useApp } from './app'

const app = useApp()
const { newcomer } = people

/**
 * The popup is found by its text. Waiting until it is hidden keeps it from covering the next tap
 * or being taken for the next popup.
 */
async function answer(page: Page, said: string, button = '关闭') {
  const popup = page.getByRole('dialog').filter({ hasText: said })
  await popup.getByRole('button', { name: button, exact: true }).tap()
  await popup.waitFor({ state: 'hidden' })
}

/** Fills in what the server asks as proof. */
async function handIn(page: Page, words: string) {
  const form = page.locator('.sheet-drawer')
  // Sent empty first, to see that the picture is required. The same message disappearing later
  // tells that the upload has been taken in, and only then is the form sent.
  await form.getByRole('button', { name: '提交', exact: true }).tap()
  await form.getByText('【凭证图片】为必填项！').waitFor()
  const [chooser] = await Promise.all([
    page.waitForEvent('filechooser'),
    form.getByRole('button', { name: '上传图片' }).tap(),
  ])
  await chooser.setFiles('src/dev/sample/wide.jpg')
  await expect.poll(() => form.getByText('【凭证图片】为必填项！').count()).toBe(0)
  await form.getByRole('textbox').fill(words)
  await form.getByRole('button', { name: '提交', exact: true }).tap()
  await answer(page, '提交成功')
}

it('a points task is claimed, handed in, sent back, handed in again, passed and paid once', async () => {
  const { page, errors, close } = await app.phoneOf(newcomer)
  const review = (said: string) => app.backend.operate(`POST points-task/${newcomer.phone}`, { answer: said })
  await page.goto('/pages_dodadev/task/taskHall/index')
  await top(page).getByText('体验新版找工作').tap()
  await see(page, '0/20')
  await tap(page, '领取任务')
  await answer(page, '您确认要领取该任务吗？', '确认')
  await answer(page, '领取成功')
  await see(page, '1/20')

  await tap(page, '完成反馈')
  await handIn(page, '按钮太小')
  expect(await top(page).getByRole('button', { name: /反馈/ }).count()).toBe(0)

  expect(await review('return')).toEqual({ state: '退回' })
  // Visiting another page and coming back lets the task page learn of the return, after which it
  // offers the correction.
  await top(page).getByRole('button', { name: '查看更多' }).first().tap()
  await see(page, '新人特惠')
  await page.goBack()
  await tap(page, '修改反馈')
  await handIn(page, '按钮太小，字也看不清')
  expect(await review('pass')).toEqual({ state: '已通过' })
  // The second approval must be refused, so that the reward of 12.5 checked below is not paid
  // twice.
  expect(await review('pass')).toHaveProperty('error')

  await page.goto('/pages_dodadev/task/myTask/index')
  await see(page, '¥12.5')
  await top(page).getByRole('tab', { name: '已通过' }).tap()
  await see(page, '体验新版找工作')
  expect(errors).toEqual([])
  await close()
})
