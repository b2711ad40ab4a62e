import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { reviewLists, type MerchantTake } from '../contract/tasks/reviews'
import { holdings } from '../backend/core/ledger'
import { taskIds } from '../backend/seeds/tasks'
import { people, see, tap, top, useApp } from './app'

const app = useApp()
const { merchant, talent } = people

/** From the task's page, on which the merchant sees what waits. */
async function decide(page: Page, list: string, decision: string) {
  await top(page).getByRole('tab', { name: list }).tap()
  await tap(page, decision)
}

const frozen = () => holdings('funds', merchant.id).frozen

it('a merchant accepts, pays and evaluates many at once, and pays nobody when one is in the way', async () => {
  const { page, errors, close } = await app.phoneOf(merchant)
  const id = taskIds.visit

  await page.goto(`/pages_task/missionCenterHome/newTasksDetail?id=${id}`)
  await top(page).locator('article', { hasText: '静静' }).getByText(/简历$/).tap()
  await tap(page, '关注')
  await page.getByText('关注成功', { exact: true }).waitFor()
  await tap(page, '返回')
  await decide(page, '待审核', '批量审核')
  await tap(page, '通过')
  await page.getByText('您未选择要审核的对象').waitFor()
  await top(page).locator('article', { hasText: '远航' }).getByText('查看简历').tap()
  await see(page, '教育经历')
  await tap(page, '返回')
  await tap(page, '全选')
  await tap(page, '通过')
  await page.getByText('操作成功').waitFor()

  await decide(page, '待结算', '批量结算')
  await tap(page, '全选')
  await tap(page, '立即付款')
  await see(page, '2人，此次扣款将从冻结金额中支付120.00元')
  // Meanwhile a colleague settles with one of them.
  const submissions = { taskId: id, statusType: reviewLists.submissions, pageNo: 1, pageSize: 10 }
  const { result } = await app.backend.call(merchant, 'GET /merchant/tasks/findTaskFeedBackInfo', submissions)
  const { id: feedbackId } = (result.records as MerchantTake[]).find(({ userId }) => userId === talent.id)!
  await app.backend.call(merchant, 'GET /merchant/tasks/changeTaskFeedBackStatus', {
    taskId: id,
    feedbackId,
    status: 50,
    income: 60,
  })
  const before = frozen()
  await tap(page, '确定')
  await page.getByText('林晓：状态已变化，请查看最新内容。').waitFor()
  await page.getByRole('button', { name: '我知道了' }).tap()
  expect(frozen()).toBe(before)
  await see(page, '1人，此次扣款将从冻结金额中支付60.00元')
  await tap(page, '确定')
  await page.getByText('结算成功').waitFor()
  expect(before - frozen()).toBe(60_00)

  const waiting = holdings('wallet', talent.id)
  await decide(page, '待评价', '批量评价')
  await tap(page, '全选')
  await see(page, '您此次选择2人，共计120.00元。')
  await tap(page, '确定')
  await see(page, '~暂无数据~')
  expect(holdings('wallet', talent.id)).toMatchObject({
    available: waiting.available + 60_00,
    frozen: waiting.frozen - 60_00,
  })
  expect(errors).toEqual([])
  await close()
})

it('a merchant adds seats and days to a task, and tops up on the way', async () => {
  const { page, errors, close } = await app.phoneOf(merchant)
  const read = async () => (await app.backend.call(merchant, 'POST /task/info/query', { id: taskIds.visit })).result
  const { employed_num, end_date } = await read()
  const before = frozen()
  await page.goto(`/pages_task/missionCenterHome/newTasksDetail?id=${taskIds.visit}`)
  await tap(page, '更多操作')
  await page.getByText('工作续费', { exact: true }).tap()
  // The work can't end before the applications do.
  await top(page).locator('label', { hasText: '延长报名日期到' }).getByRole('button').tap()
  await page.getByText(`${Number(end_date.slice(0, 4)) + 1}年`, { exact: true }).tap()
  await page.getByRole('button', { name: '确定', exact: true }).tap()
  await top(page).getByPlaceholder('请输入增加录用人数').fill('60')
  await see(page, '￥3600.00')
  await tap(page, '去充值')
  await top(page).getByRole('tab', { name: '支付宝充值' }).tap()
  await top(page).locator('input[inputmode=decimal]').fill('1000')
  await tap(page, '确认')
  await page.getByRole('button', { name: '确认支付' }).tap()
  await top(page).getByText(/^完成/).tap()
  // The answer gets lost, and its repetition too: the task itself tells that it has grown.
  await page.route(/task\/renewal\/task/, (route) => route.fetch().then(() => route.abort()))
  await tap(page, '续费')
  await page.getByText('续费成功').waitFor()
  await see(page, '工作详情')
  const renewed = await read()
  expect(renewed).toMatchObject({ employed_num: employed_num + 60, work_end_date: renewed.end_date })
  expect(renewed.end_date > end_date).toBe(true)
  expect(frozen() - before).toBe(3600_00)
  expect(errors).toEqual([])
  await close()
})
