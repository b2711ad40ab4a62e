/*
 * Plays one task from its first review to the talent's rating of the merchant. The talent works on
 * the page, while the merchant answers through app.backend.call: review judges a stretch of the
 * steps, decide the work as a whole. After each answer open loads the page again to show the new
 * state. The order is fixed, because later steps appear only once the earlier stretch has passed.
 */
import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { reviewRequests, type ReviewRequest } from '../contract/tasks/reviews'
import { taskIds } from '../backend/seeds/tasks'
import { people, see, tap, top, useApp } from './app'

const app = useApp()
const { merchant, talent } = people
const taskId = taskIds.film

const answer = (page: Page, name: string) =>
  page.getByRole('alertdialog').getByRole('button', { name, exact: true }).tap()
/**
 * Steps are counted from 1, as in the app's own messages, but nth counts from 0: step 3 is nth(2).
 */
const step = (page: Page, at: number) =>
  top(page)
    .locator('ol > li')
    .nth(at - 1)
const files = (page: Page, at: number) => step(page, at).getByRole('button', { name: '查看文件' })

async function upload(page: Page, at: number, kind: '图片' | '视频', file: string) {
  const before = await files(page, at).count()
  await step(page, at).getByRole('button', { name: '上传文件' }).tap()
  // The button before only opens the choice between picture and video. The chooser comes with the
  // second tap, so the wait for it starts together with that one.
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), page.getByText(kind, { exact: true }).tap()])
  await chooser.setFiles(`src/dev/sample/${file}`)
  await expect.poll(() => files(page, at).count()).toBe(before + 1)
}

it('a talent does the work step by step, hands it in twice, is paid and rates the merchant', async () => {
  const { result: mine } = await app.backend.call(talent, 'GET /user/tasks/findMyTaskList', {
    pageNo: 1,
    pageSize: 50,
    recycle_bin: 0,
  })
  const feedbackId = mine.records.find((take) => take.taskId === taskId)!.id
  // As used below, 3 sends the stretch back with a reason and 2 lets it pass.
  const review = async (isPass: number, reason = '') => {
    const answer = await app.backend.call(merchant, 'POST /merchant/tasks/examineTaskUserStatus', {
      feedbackId,
      isPass,
      reason,
    })
    // A refusal may come as an ordinary answer with success false, so the body is checked and not
    // just that the call returned.
    expect(answer).toMatchObject({ success: true })
  }
  const decide = async (more: {
    status: ReviewRequest
    reason?: string
    work_end_date?: string
    income?: number
    settledBefore?: number
  }) => {
    const answer = await app.backend.call(merchant, 'GET /merchant/tasks/changeTaskFeedBackStatus', {
      taskId,
      feedbackId,
      ...more,
    })
    expect(answer).toMatchObject({ success: true })
  }

  // Files are picked also where the browser keeps the camera from the app.
  const { page, errors, close } = await app.phoneOf(talent, { permissions: [] })
  const open = () => page.goto(`/pages_dodadev/myTasks/detailsnew?taskId=${taskId}&feedbackId=${feedbackId}`)

  // The first stretch waits for the merchant, who sends it back.
  await open()
  await see(page, '审核中')
  await review(3, '请补充分镜的时长')
  await open()
  await see(page, '失败原因：请补充分镜的时长')
  // With quotes and a line break in it, the comparison after the reload also shows that these
  // survive being stored.
  const idea = '从"第一壶茶"讲起，\n每镜三秒'
  await step(page, 1).getByRole('textbox').fill(idea)

  // The phone closes the app, and nothing is lost.
  await page.reload()
  await expect.poll(() => step(page, 1).getByRole('textbox').inputValue()).toBe(idea)
  await tap(page, '重新提交')
  await see(page, '审核中')
  await review(2)

  // The next stretch opens, up to its own gate.
  await open()
  await see(page, '审核成功')
  // Step 5 must not be listed yet; it is used only after the next review has passed.
  expect(await top(page).locator('ol > li').count()).toBe(4)
  await tap(page, '提交反馈')
  await page.getByText('第3步不能为空').waitFor()
  await upload(page, 3, '图片', 'wide.jpg')
  await upload(page, 4, '视频', 'video.mp4')
  await page.reload()
  // The file must come back after the reload, since it is not picked again before the feedback is
  // handed in.
  await expect.poll(() => files(page, 4).count()).toBe(1)
  await tap(page, '提交反馈')
  await see(page, '审核中')
  await review(2)

  await open()
  await upload(page, 5, '视频', 'video.mp4')
  await tap(page, '提交')
  await answer(page, '确认')
  await see(page, '上传成功，请等候商家审核')

  await decide({ status: reviewRequests.return, reason: '片尾请加上店名', work_end_date: '2099-01-01' })
  await open()
  await see(page, '片尾请加上店名')
  await upload(page, 5, '图片', 'wide.jpg')
  // The label carries the work_end_date that the merchant set when returning the work.
  await tap(page, '重新提交 反馈截止到2099-01-01')
  await answer(page, '确认')
  await see(page, '上传成功，请等候商家审核')

  await decide({ status: reviewRequests.settle, income: 400, settledBefore: 0 })
  await open()
  await see(page, '¥400.00')
  await tap(page, '去评价')
  await top(page).getByPlaceholder('请填写对商家的评价...').fill('沟通很顺畅')
  await tap(page, '提交')
  // The merchant has not evaluated the work yet, so the pay is still to come.
  await see(page, '预计待结算金额')
  await expect.poll(() => top(page).getByRole('button', { name: '去评价' }).count()).toBe(0)

  expect(errors).toEqual([])
  await close()
})
