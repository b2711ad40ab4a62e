import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { now } from '../backend/core/clock'
import { db } from '../backend/core/database'
import { firstTasks } from '../backend/seeds/firstVersion'
import { people, top, useApp } from './app'

const app = useApp()
const { merchant, talent } = people

const tap = (page: Page, name: string | RegExp) => top(page).getByRole('button', { name, exact: true }).tap()
const answer = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).tap()
const take = (taskId: string) =>
  db.one<{ id: string; status: number }>(
    'SELECT id, status FROM takes WHERE task_id = ? AND user_id = ?',
    taskId,
    talent.id,
  )!

it('work of the first version is finished from a draft, applied for, and handed in again', async () => {
  const { page, errors, close } = await app.phoneOf(merchant)
  const openDraft = async () => {
    await page.goto('/pages_task/missionCenterHome/drafts')
    await top(page).locator('article', { hasText: '社区读书角布置' }).getByRole('button', { name: '去发布' }).tap()
  }
  await openDraft()
  await tap(page, '编辑任务要求')
  await top(page).locator('.ProseMirror').fill('把旧书按年龄分成三层')
  // Whoever leaves here finds the text again, and only where it belongs.
  await page.goto(`/pages_task/postTask/index?id=${firstTasks.banner}`)
  await top(page).getByText('标语里出现“热茶”两个字。').waitFor()
  await openDraft()
  await tap(page, '编辑反馈要求')
  await top(page).locator('.ProseMirror').fill('拍下每一层')
  await tap(page, '保存')
  await top(page).getByText('拍下每一层').waitFor()
  await top(page).getByText('把旧书按年龄分成三层').waitFor()
  await tap(page, /^下一步/)
  await top(page).getByRole('radio', { name: '公开发布' }).waitFor()
  await tap(page, '下一步')
  await tap(page, '提交审核')
  await answer(page, '已知晓')
  await page.getByText('提交成功！').waitFor()
  const sent = db.one(
    'SELECT task_function_version AS version, task_requirements AS html FROM tasks WHERE task_title = ?',
    '社区读书角布置',
  )
  expect(sent).toEqual({ version: 0, html: '<p>把旧书按年龄分成三层</p>' })
  expect(errors).toEqual([])
  await close()

  const hers = await app.phoneOf(talent)
  db.run('UPDATE tasks SET release_time = ? WHERE id = ?', now(), firstTasks.tasting)
  await hers.page.goto(`/pages_dodadev/bountyTask/index?taskId=${firstTasks.tasting}`)
  // Members come first, and whoever has just become one is let in at once.
  await tap(hers.page, /^会员提前抢 非会员/)
  await answer(hers.page, '去充值VIP会员')
  await top(hers.page).getByText('会员权益').waitFor()
  db.run("UPDATE staff SET is_it_a_member = 1, end_time = '2099-01-01 00:00:00' WHERE id = ?", talent.staffId)
  // Nobody pays within the second for which the phone shares a record that it has just read.
  await hers.page.waitForTimeout(1500)
  await hers.page.goBack()
  await tap(hers.page, '会员提前抢')
  await answer(hers.page, '确认')
  // Her resume is for other work: she decides whether it goes along.
  await answer(hers.page, '发送默认简历')
  await tap(hers.page, '取消报名')
  await answer(hers.page, '取消')
  expect(take(firstTasks.tasting).status).toBe(0)

  await hers.page.goto(
    `/pages_dodadev/myTasks/details?taskId=${firstTasks.stall}&feedbackId=${take(firstTasks.stall).id}`,
  )
  await top(hers.page).getByRole('textbox', { name: '链接' }).fill('www.example.com/video/30712')
  await tap(hers.page, /^重新发送/)
  await answer(hers.page, '确认')
  await hers.page.getByText('您未提交附件，确认发送吗？').waitFor()
  await answer(hers.page, '确定')
  await expect.poll(() => take(firstTasks.stall).status).toBe(30)
  expect(hers.errors).toEqual([])
  await hers.close()
})
