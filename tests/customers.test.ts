/*
 * Drives the customer pages in a browser, twice as a partner and once as an agent. The tests share
 * one app, but each opens its own phone, and before closing it expects that no errors were
 * collected. What customers or the clock do comes in through app.backend.operate, and
 * app.backend.call fetches data to compare with the page. In the first test the order counts,
 * since the later steps build on the groups and the pool that the earlier ones changed.
 */
import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { people, see, top, useApp } from './app'

const app = useApp()
/**
 * A string name also matches as part of a longer label, and the first match is tapped, so a new
 * button higher up whose label contains the same words would be hit instead.
 */
const tap = (page: Page, name: string | RegExp) => top(page).getByRole('button', { name }).first().tap()

it('a partner judges a customer anew, is given others, claims one and works through a card of the day', async () => {
  const { page, errors, close } = await app.phoneOf(people.partner)
  const group = (name: RegExp) => top(page).getByRole('button', { name })
  await page.goto('/pages/tabBar/circle')
  await group(/星标客户\s*3/).tap()
  await top(page).getByPlaceholder('搜索备注/手机号').fill('13920260001')
  await tap(page, '搜索')
  await expect
    .poll(() =>
      top(page)
        .getByText(/注册时间/)
        .count(),
    )
    .toBe(1)
  await tap(page, '张丽')
  await tap(page, '管理标签')
  await page.getByRole('button', { name: '睡眠' }).tap()
  await page.getByRole('button', { name: '确定' }).tap()
  await see(page, '睡眠')
  await tap(page, '回访提醒')
  await page.getByRole('button', { name: '无价值' }).tap()
  await page.getByRole('button', { name: '确认' }).tap()
  await page.getByText('回访提醒设置成功').waitFor()
  await page.goBack()
  await page.goBack()
  // The count is part of the match: one of three starred customers was judged 无价值, so 3 becomes 2
  // here and the other group reads 3.
  await group(/星标客户\s*2/).waitFor()
  await group(/无价值客户\s*3/).waitFor()

  // All who were offered have gone back to the pool by then.
  await app.backend.operate('POST clock', { advance: '21h' })
  await group(/公海客户/).tap()
  await page.getByText('已为您分配5个客户，请及时跟进').waitFor()
  // Who accepts the partner on WeChat has left the pool by the time they are back there.
  const offered = top(page).getByRole('button', { name: /健康分\d/ })
  // The locator is looked up anew at each use, so the name must be read now; once this customer is
  // gone, first() means another one.
  const name = await offered.first().locator('b').innerText()
  await offered.first().tap()
  await see(page, '添加微信')
  const customer = new URL(page.url()).searchParams.get('id')
  await app.backend.operate('POST customers/contact', { customer })
  await page.goBack()
  // Five were given and one was contacted, so 5 - 1 = 4 remain. The name is checked as well,
  // because the count alone would also be right if the wrong customer had left.
  await expect.poll(() => offered.count()).toBe(4)
  expect(await offered.getByText(name, { exact: true }).count()).toBe(0)
  await page.goto('/pages_circle/circleFriendDynamics?type=1')
  await top(page).getByRole('button', { name: '认领' }).first().tap()
  const { data } = await app.backend.call(people.partner, 'POST /qelapi/circle/publicSeaV2', {
    page: 1,
    limit: 1,
    qel_service_customer_id: '',
  })
  await see(page, data.list[0]!.nickname)
  await tap(page, '认领')
  await page.getByRole('button', { name: '确认认领' }).tap()
  await see(page, '今日还可认领9次')
  await page.goto('/pages/tabBar/circle')
  await see(page, data.list[0]!.nickname)

  await page.goto('/pages_mine/minimumSubsidy/trackCustomers')
  await top(page).locator('article', { hasText: '赵敏' }).getByRole('button', { name: '去跟进' }).tap()
  await page.getByRole('button', { name: '有效跟进' }).tap()
  await page.getByRole('button', { name: '确认' }).tap()
  await expect.poll(() => top(page).getByText('赵敏').count()).toBe(0)
  await tap(page, '历史消息')
  await see(page, '赵敏')
  expect(errors).toEqual([])
  await close()
})

it('what a partner writes down for one customer waits for that one, and no picture sent for them reaches another', async () => {
  const { page, errors, close } = await app.phoneOf(people.partner)
  await page.goto('/pages_circle/circleFriendDynamics')
  const words = page.getByPlaceholder('请输入本次沟通的内容')
  const talkWith = (name: string) =>
    top(page).locator('article', { hasText: name }).first().getByRole('button', { name: '设置回访提醒' }).tap()
  // Holds each upload back for 1.5 seconds, so that it is still under way when the next customer's
  // dialog opens. The catch covers a request that can no longer go on by then.
  await page.route('**/uploadFiles', (route) => setTimeout(() => void route.continue().catch(() => {}), 1500))
  await talkWith('张丽')
  await words.fill('下周三晚上再打电话')
  const picked = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: '上传图片' }).tap()
  await (await picked).setFiles('public/static/images/goods/tea.png')
  const pictures = page.getByRole('dialog').getByRole('button', { name: '删除' })
  await expect.poll(() => pictures.count()).toBe(1)
  await page.goBack()
  await talkWith('李强')
  await page.getByText('客户：李强').waitFor()
  expect(await words.inputValue()).toBe('')
  // These 2000 ms outlast the 1500 ms of the held upload. Counting at once would give 0 even if
  // the late picture were to land in this dialog.
  await page.waitForTimeout(2000)
  expect(await pictures.count()).toBe(0)
  await page.reload()
  await talkWith('张丽')
  await expect.poll(() => words.inputValue()).toBe('下周三晚上再打电话')
  expect(errors).toEqual([])
  await close()
})

it('a health problem stays open until the server has taken the decision, which is then told as it was made', async () => {
  const { page, errors, close } = await app.phoneOf(people.agent)
  await page.goto('/pages/tabBar/message/index')
  await see(page, '健康问题审核')
  await top(page).getByText('健康问题审核').first().tap()
  await tap(page, '去审核')
  const refusal = { success: false, code: 400, message: '暂时不能审核', result: null }
  // Only the first decision is refused, because of times: 1. The refusal lies in the body, and the
  // second tap goes through to the server.
  await page.route('**/notifyShipment*', (route) => route.fulfill({ json: refusal }), { times: 1 })
  const reject = page.getByRole('button', { name: '不通过' })
  await reject.tap()
  await page.getByText('暂时不能审核').waitFor()
  await reject.tap()
  await page.getByText('已拒绝').waitFor()
  await reject.waitFor({ state: 'hidden' })
  expect(errors).toEqual([])
  await close()
})
