/*
 * Plays the merchant's side of work that is already published: choosing applicants, returning
 * feedback, paying, evaluating and ending the work. Publishing, applying and handing in go
 * straight to the backend, and the merchant's decisions are made in the page. The ledger is then
 * read directly, in cents, and compared with what it held before. The three journeys cover a
 * single payment, work that can only be ended, and repeated payment by the day.
 */
import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { today } from '../backend/core/clock'
import { db } from '../backend/core/database'
import { holdings } from '../backend/core/ledger'
import { playedWork, step } from '../backend/testing/playedWork'
import { stopInstead } from '../contract/tasks/tasks'
import { people, see, tap, top, useApp } from './app'

const app = useApp()
const { merchant, talent, partner } = people

const answer = (page: Page, name: string) => page.getByRole('dialog').getByRole('button', { name, exact: true }).tap()
const cardOf = (page: Page, name: string) => top(page).locator('article', { hasText: name })
/**
 * `exact` keeps 通过 from also matching 不通过. It has no effect on a regular expression, which brings
 * its own anchors.
 */
const decide = (page: Page, who: string, name: string | RegExp) =>
  cardOf(page, who).getByRole('button', { name, exact: true }).tap()

/**
 * Handed over as a function, so that `app.backend` is read when it is needed and not while the
 * module loads.
 */
const work = playedWork(() => app.backend)
/**
 * `more` is spread last, so a test can replace any of these values.
 */
const publish = (more = {}) =>
  work.publish({
    task_type: 6,
    task_title: '新茶试饮',
    task_requirements_content: [step('到店试饮')],
    feedback_requirements_content: [step('写下感受')],
    employed_num: 3,
    ...more,
  })

async function handIn(feedbackId: string, feedbackVal: string) {
  // The answer repeats the step from the published requirements and adds the talent's words as
  // `feedbackVal`. The whole list travels as a JSON string.
  const feedback_content_and_attachment = JSON.stringify([{ ...step('写下感受'), feedbackVal }])
  const sent = await app.backend.call(talent, 'POST /user/tasks/feedBack/submitInfo', {
    feedbackId,
    feedback_content_and_attachment,
  })
  expect(sent).toMatchObject({ success: true })
}

const fundsOf = () => holdings('funds', merchant.id)
/**
 * Moving money between the three parts leaves this sum as it is; only money that leaves the
 * merchant changes it.
 */
const all = ({ available, frozen, gift }: ReturnType<typeof fundsOf>) => available + frozen + gift

it('a merchant reviews, returns, pays and evaluates, and every cent is accounted for', async () => {
  // Taken before publishing, as all later checks are differences. The accounts needn't be empty at
  // the start.
  const [before, earned] = [fundsOf(), holdings('wallet', talent.id)]
  const taskId = await publish()
  // Three people at 100.00 each: 30000 cents are set aside at publication.
  expect(fundsOf().frozen - before.frozen).toBe(300_00)
  const apply = (who: typeof talent) =>
    app.backend.call(who, 'GET /user/tasks/updateUserApplicationStatus', { taskId, isDefaultResume: 1 })
  // Both people apply, but only the talent's feedback id is kept, since the partner is refused and
  // hands in nothing.
  const [{ result: feedbackId }] = await Promise.all([apply(talent), apply(partner)])

  const { page, errors, close } = await app.phoneOf(merchant)
  await page.goto(`/pages_task/missionCenterHome/newTasksDetail?id=${taskId}&currentIndex=0`)
  await cardOf(page, '林晓').getByText(/简历$/).tap()
  await see(page, '教育经历')
  await tap(page, '返回')
  await decide(page, '林晓', '通过')
  await cardOf(page, '林晓').getByText('待反馈').waitFor()
  await decide(page, '一帆', '不通过')
  // Confirmed without a reason on purpose: the dialog must stay open and ask for one.
  await answer(page, '确认')
  await page.getByText('您还未填写审核不通过的原因').waitFor()
  await page.getByPlaceholder('请描述审核不通过的原因').fill('名额已满')
  await answer(page, '确认')
  // The button leaves the partner's card once the refusal has taken effect.
  await cardOf(page, '一帆').getByRole('button', { name: '通过', exact: true }).waitFor({ state: 'detached' })

  await handIn(feedbackId!, '很好喝')
  await top(page).getByRole('tab', { name: '待结算' }).tap()
  await decide(page, '林晓', '退回用户工作反馈')
  await page.getByPlaceholder('请概述对用户提交工作反馈不满意的原因').fill('请写得具体一些')
  await answer(page, '确定')
  // The returned work has left the tab of work to be paid, and comes back only when the talent
  // hands in again.
  await see(page, '~暂无数据~')
  await handIn(feedbackId!, '桂花香很淡，回甘明显')

  // Up to three times the pay; what is beyond it comes from available money.
  await top(page).getByRole('tab', { name: '全部' }).tap()
  await decide(page, '林晓', /^立即结算/)
  await answer(page, '修改金额')
  const amount = page.getByRole('textbox', { name: '付款金额' })
  await amount.fill('')
  await answer(page, '立即付款')
  await page.getByText('请输入付款金额').waitFor()
  // Three times the pay of 100.00 is 300.00, so 400 is refused.
  await amount.fill('400')
  await answer(page, '立即付款')
  await page.getByText('只能输入预计金额三倍以内的数额').waitFor()
  // Of 130.50, the 100.00 set aside for this person comes from frozen money and 30.50 from
  // available money. 300.00 less 100.00 leaves 200.00 frozen for the work.
  await amount.fill('130.5')
  await answer(page, '立即付款')
  await page.getByText('此次扣款将从冻结金额中支付100.00元').waitFor()
  await page.getByText('支付后该工作冻结金额剩余200.00元').waitFor()
  await page.getByText('从可用金额中支付30.50元').waitFor()
  // The line breaks while the answer is on its way: the talent is paid once all the same.
  let lost = false
  await page.route(/changeTaskFeedBackStatus/, async (route) => {
    // Only the first request loses its answer. It does reach the backend, so any repetition meets
    // a payment that has already been made.
    if (lost) return route.continue()
    lost = true
    await route.fetch()
    await route.abort()
  })
  await answer(page, '确定')
  await cardOf(page, '林晓').getByText('￥130.50').waitFor()
  // Makes sure that the line did break; otherwise the checks of the single payment would prove
  // nothing.
  expect(lost).toBe(true)
  // The pay arrives in the frozen part of the wallet. Paid twice, it would be 261.00 and not
  // 130.50.
  expect(holdings('wallet', talent.id)).toMatchObject({ available: earned.available, frozen: earned.frozen + 130_50 })

  const other = await app.phoneOf(talent)
  await other.page.goto(`/pages_dodadev/myTasks/detailsnew?taskId=${taskId}&feedbackId=${feedbackId}`)
  await see(other.page, '¥130.50')

  await decide(page, '林晓', '评价')
  await page.getByPlaceholder('请填写对用户的评价').fill('写得很用心')
  // Without any answer the dialog goes too: there is nothing left to say.
  await page.route(/evaluateFeedbackUser/, (route) => route.fetch().then(() => route.abort()))
  await answer(page, '确定')
  await page.getByRole('dialog').waitFor({ state: 'hidden' })
  await cardOf(page, '林晓').getByText('写得很用心').waitFor()
  // With the evaluation the pay has moved from frozen to available, although the page never got
  // the answer.
  expect(holdings('wallet', talent.id)).toMatchObject({ available: earned.available + 130_50, frozen: earned.frozen })

  // Nothing is left to do, so the work ends with its applications, and the rest of its budget goes back.
  await tap(page, '更多操作')
  await page.getByText('终止', { exact: true }).tap()
  await page.getByRole('button', { name: '确认' }).tap()
  await see(page, /温馨提示/)
  // The 200.00 that nobody earned is no longer frozen.
  expect(fundsOf().frozen).toBe(before.frozen)
  // Across all three parts the merchant is poorer by the one payment and nothing else. Whole cents
  // allow an exact comparison.
  expect(all(before)).toBe(all(fundsOf()) + 130_50)
  expect([...errors, ...other.errors]).toEqual([])
  await Promise.all([close(), other.close()])
})

it('work that people are at is ended where it can no longer be taken back', async () => {
  const taskId = await publish({ is_register_review: 1 })
  await app.backend.call(talent, 'GET /user/tasks/updateUserApplicationStatus', { taskId, isDefaultResume: 1 })
  const { page, errors, close } = await app.phoneOf(merchant)
  await page.goto(`/pages_task/missionCenterHome/newTasksDetail?id=${taskId}`)
  await tap(page, '更多操作')
  await page.getByText('撤销', { exact: true }).tap()
  await page.getByRole('button', { name: '确定' }).tap()
  await page.getByText('不能撤销，要终止吗？').waitFor()
  // `count` doesn't wait, so the question is awaited first. The advice must stand there once, not
  // in both title and text.
  expect(await page.getByText(stopInstead).count()).toBe(1)
  await page.getByRole('button', { name: '确认' }).tap()
  await see(page, /温馨提示/)
  expect(errors).toEqual([])
  await close()
})

it('work by the day is paid for days that the merchant chooses, and that stay chosen for the next payment', async () => {
  // With `is_register_review` at 1 the talent can hand in right after applying, without the
  // merchant's pass.
  const taskId = await publish({ task_type: 15, is_multiple_settlement: 1, is_register_review: 1 })
  const { result: feedbackId } = await app.backend.call(talent, 'GET /user/tasks/updateUserApplicationStatus', {
    taskId,
    isDefaultResume: 1,
  })
  await handIn(feedbackId!, '站店一天')
  const { page, errors, close } = await app.phoneOf(merchant)
  await page.goto(`/pages_task/missionCenterHome/newTasksDetail?id=${taskId}`)
  // Somebody is at work, so it can only be ended.
  await tap(page, '更多操作')
  await page.getByText('撤销', { exact: true }).tap()
  await page.getByRole('button', { name: '确定', exact: true }).tap()
  const question = page.getByRole('alertdialog', { name: '不能撤销，要终止吗？' })
  // Declining leaves the work running, which the payments below depend on.
  await question.getByRole('button', { name: '取消' }).tap()
  await decide(page, '林晓', /^立即结算/)
  // Each round first confirms with a date still open and is told which one: the start in the first
  // round, the end in the second.
  for (const label of ['结算起始日期', '结算结束日期']) {
    await answer(page, '确定')
    await page.getByText(`请选择${label}`, { exact: true }).waitFor()
    await page.locator('label', { hasText: label }).getByRole('button').tap()
    // The payment dialog stays open beneath, and both have a 确定. The picker inside tells the
    // wheels apart from it.
    const wheels = page.getByRole('dialog').filter({ has: page.locator('.van-picker') })
    await wheels.getByRole('button', { name: '确定' }).tap()
    await wheels.waitFor({ state: 'hidden' })
  }
  await answer(page, '确定')
  await see(page, '累计结算：100.00元')
  await decide(page, '林晓', /^立即结算/)
  // No date is picked this time. The payment goes through because the days of the first one are
  // still chosen.
  await answer(page, '确定')
  await see(page, '累计结算：200.00元')
  const days = { period_start: today(), period_end: today() }
  // Both payments carry today as start and end, where the wheels stood. The rows are alike, so
  // their order doesn't matter.
  expect(db.all('SELECT period_start, period_end FROM settlements WHERE take_id = ?', feedbackId!)).toEqual([
    days,
    days,
  ])
  expect(errors).toEqual([])
  await close()
})
