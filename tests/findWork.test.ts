/*
 * Takes people through the search for work: a newcomer who applies, withdraws and applies again, a
 * guest who has to sign in on the way, and a talent who reports a task. What the merchant does,
 * and what goes wrong on the server, is brought about from the test, while the pages stay open.
 * The tests share one app, and the last one resets the backend first, so it doesn't depend on what
 * the others left there.
 */
import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { reviewRequests } from '../contract/tasks/reviews'
import { after } from '../backend/core/clock'
import { db } from '../backend/core/database'
import { ban } from '../backend/records/people/bans'
import { arrive, loseAnswer, people, tap, top, useApp } from './app'

const app = useApp()
const { merchant, newcomer, talent } = people

const answer = (page: Page, name: string) =>
  page.getByRole('alertdialog').getByRole('button', { name, exact: true }).tap()
/**
 * The label tells how things stand: 取消报名 shows on the task while an application runs, and 已报名 in
 * the search results.
 */
const offered = (page: Page, name: string) => top(page).getByRole('button', { name, exact: true }).waitFor()

const search = '/pages_dodadev/dodadevSearch/index'
const task = '/pages_dodadev/bountyTask/indexnew'
const mine = '/pages_dodadev/myTasks/index'

/**
 * Ends with the confirming tap, since what follows differs: a newcomer without a resume is sent to
 * write one, others get straight to 取消报名.
 */
async function apply(page: Page) {
  await tap(page, '立即报名')
  // 确认 would fit other dialogs too, so the question itself is awaited before it is answered.
  await page.getByText('是否确定继续领取工作？').waitFor()
  await answer(page, '确认')
}

it('a newcomer finds work, writes a resume on the way, withdraws, and applies again after a rejection', async () => {
  const { page, errors, close } = await app.phoneOf(newcomer)
  await page.goto('/pages/tabBar/message/index')
  await top(page).getByText('找一份适合您的工作').tap()
  await tap(page, '去看看')
  await arrive(page, search)
  await top(page).getByPlaceholder('搜索任务名称').fill('下午茶')
  await tap(page, '搜索')
  // Comparing the whole list of headings shows that the search has left out the other tasks, not
  // just that this one is among them.
  await expect.poll(() => top(page).locator('h2').allInnerTexts()).toEqual(['新店下午茶体验'])
  await top(page).getByText('新店下午茶体验').tap()

  // The kind of work is filled in, and the application goes on by itself.
  await apply(page)
  await page.getByText('请先创建对应简历才能报名!').waitFor()
  await answer(page, '确认')
  await top(page).getByText('探店/体验').waitFor()
  await top(page).getByPlaceholder('请输入您的姓名').fill('赵小满')
  await top(page).getByText('请选择您方便工作的时间段').tap()
  await page.getByRole('button', { name: '确定', exact: true }).tap()

  // The phone closes the app while a skill is chosen and a picture is taken for the text, and an answer gets lost.
  await top(page).getByText('添加技能').tap()
  await tap(page, '新增标签 +')
  await page.getByRole('dialog').getByRole('textbox').fill('探店')
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).tap()
  await tap(page, '探店')
  // The reload strikes on the page where the skill was chosen. The resume reached by going back
  // must still have it, though it was never saved.
  await page.reload()
  await tap(page, '返回')
  await top(page).getByText('探店', { exact: true }).waitFor()
  await top(page).getByText('添加作品').tap()
  const text = top(page).locator('.ProseMirror')
  await text.fill('探店二十次')
  for (const [count, words] of ['门口', '菜单'].entries()) {
    const [chooser] = await Promise.all([page.waitForEvent('filechooser'), tap(page, '插入图片')])
    await chooser.setFiles('src/dev/sample/wide.jpg')
    // entries() counts from 0, as nth does, so this waits for the picture just inserted: nth(0)
    // for 门口, nth(1) for 菜单. Typing sooner could put the words before the picture.
    await text.locator('img').nth(count).waitFor()
    await page.keyboard.type(words)
  }
  await page.reload()
  await tap(page, '返回')
  const written = top(page).locator('.rich')
  await expect.poll(() => written.locator('img').count()).toBe(2)
  // The pictures split the text into lines, and splitting at white space leaves the three pieces,
  // which must keep the order in which they were written.
  expect((await written.innerText()).split(/\s+/)).toEqual(['探店二十次', '门口', '菜单'])
  await loseAnswer(page, '**/resume/saveResume*')
  await tap(page, '保存')
  await page.getByText('没有网络了！').waitFor()
  await tap(page, '保存')
  await arrive(page, task)
  const { result: resumes } = await app.backend.call(newcomer, 'GET /resume/findResumeList')
  // 保存 was tapped twice, as the first answer never came, yet there must be one resume and not two.
  expect(resumes.total).toBe(1)
  // Nobody has tapped 立即报名 again; saving the resume must have completed the application that was
  // under way.
  await offered(page, '取消报名')

  await tap(page, '取消报名')
  await answer(page, '确认')
  await arrive(page, search)
  await top(page).getByText('新店下午茶体验').tap()
  await apply(page)
  await offered(page, '取消报名')

  // Found once more, the task knows that they have applied.
  await tap(page, '返回')
  await offered(page, '已报名')
  await top(page).getByText('新店下午茶体验').tap()
  await offered(page, '取消报名')

  const takes = async () => {
    const { result } = await app.backend.call(newcomer, 'GET /user/tasks/findMyTaskList', {
      pageNo: 1,
      pageSize: 9,
      recycle_bin: 0,
    })
    return result.records
  }
  // The application under way comes first in the list. Its two ids are what the merchant's
  // rejection needs.
  const [first] = await takes()
  const because = { status_description: '这次名额留给附近的达人。' }
  const rejection = { taskId: first!.taskId, feedbackId: first!.id, status: reviewRequests.reject, ...because }
  expect(await app.backend.call(merchant, 'GET /merchant/tasks/changeTaskFeedBackStatus', rejection)).toMatchObject({
    success: true,
  })

  await page.goto('/pages/tabBar/message/index')
  await tap(page, '找工作')
  await tap(page, '我的工作')
  await top(page).getByText('未通过').waitFor()
  await top(page).getByText('新店下午茶体验').tap()
  await apply(page)
  await offered(page, '取消报名')
  // The page was opened for the rejected application.
  await page.reload()
  await offered(page, '取消报名')
  await tap(page, '返回')
  await expect.poll(() => top(page).getByText('报名审核中').count()).toBe(1)
  // The newest application stands first with 0, and the rejected one stays behind it with 20.
  // Three were made, but the withdrawn one has no entry of its own.
  expect((await takes()).map(({ status }) => status)).toEqual([0, 20])
  expect(errors).toEqual([])
  await close()
})

it('guests read tasks, are asked to sign in and come back, and an ended ban keeps nobody from applying', async () => {
  const guest = await app.newPhone()
  await guest.page.goto('/pages_mine/login/first')
  // localStorage belongs to an origin, so a page of the app has to be open before the flag can be
  // set. The next goto loads the app with it.
  await guest.page.evaluate(() => localStorage.setItem('tourist_pattern', '1'))
  await guest.page.goto('/pages_dodadev/newTaskType/sourceMaterialTask?type=1')
  await top(guest.page).getByText('高山云雾绿茶').first().tap()
  await tap(guest.page, '领取任务')
  await arrive(guest.page, '/pages_mine/login/first')
  // The guest is sent to sign in a second time, now from a task found by searching, because this
  // is the task that they must land on after signing in.
  await guest.page.goto(search)
  await top(guest.page).getByText('茶叶礼盒晒单').tap()
  await top(guest.page).getByText('拍下礼盒开箱的照片').waitFor()
  await tap(guest.page, '立即报名')
  await arrive(guest.page, '/pages_mine/login/first')
  // Whoever signs in goes on where they were asked to.
  await tap(guest.page, '密码登录')
  await top(guest.page).getByPlaceholder('请输入账号').fill(newcomer.phone)
  await top(guest.page).getByPlaceholder('请输入密码').fill('Tarvo2026')
  await top(guest.page).getByRole('checkbox').check()
  await tap(guest.page, '登录')
  await arrive(guest.page, task)
  await top(guest.page).getByText('拍下礼盒开箱的照片').waitFor()
  expect(guest.errors).toEqual([])
  await guest.close()

  const { page, close } = await app.phoneOf(newcomer)
  await page.goto(search)
  await top(page).getByText('茶叶礼盒晒单').tap()
  await tap(page, '立即报名')
  await page.getByText('是否确定继续领取工作？').waitFor()
  await answer(page, '取消')
  // The ban is set behind the back of the open page, which still offers to apply. It ends three
  // days ahead, so it holds at the next attempt, and only the server's answer can tell the page.
  ban(newcomer.id, 'signing in', {
    end_time_sealing: after('3d'),
    reason_for_suspension: '私下交易',
    sealing_operation_name: '许宁',
  })
  // For a second, whoever asks again gets the same answer.
  await page.waitForTimeout(1000)
  await tap(page, '立即报名')
  await page.getByText('已封停账号').waitFor()
  await close()
})

it('a talent reports a task once, and a failed check is not taken for an earlier report', async () => {
  await app.backend.operate('POST reset')
  const { page, errors, close } = await app.phoneOf(talent)
  await page.goto(`${mine}?status=3`)
  await top(page).getByText('新店下午茶体验').tap()
  // The check for an earlier report now fails with 500. The page must say so, and neither claim
  // that there is a report nor open the form.
  await app.backend.operate('POST fault', { path: '/getRepetitionData', answer: 500 })
  await tap(page, '立即举报')
  await page.getByText('网络请求错误').waitFor()
  expect(await page.getByText('您已经举报过了').count()).toBe(0)
  // The fault stays until it is cleared, so without this the next attempt would fail as well.
  await app.backend.operate('POST fault', { clear: true })

  await tap(page, '立即举报')
  await arrive(page, '/pages_dodadev/report/index')
  await top(page).getByRole('button', { name: '私下交易' }).tap()
  await tap(page, '提交')
  await page.getByText('补充说明不能为空！').waitFor()
  await top(page).getByPlaceholder('请完整描述举报原因').fill('商家要求加微信后转账。')
  await tap(page, '提交')
  await page.getByText('提交成功！').waitFor()
  await tap(page, '立即举报')
  await page.getByText('您已经举报过了').waitFor()
  const filed =
    "SELECT reason_for_complaint, complaint_id FROM complaints WHERE delivery_type = 1 AND explain = '商家要求加微信后转账。'"
  // Exactly one row is expected: the try without an explanation and the repeated one have stored
  // nothing with this text. complaint_id names the merchant, who is the one complained about.
  expect(db.all(filed)).toEqual([{ reason_for_complaint: '私下交易', complaint_id: merchant.id }])
  expect(errors).toEqual([])
  await close()
})
