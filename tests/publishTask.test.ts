/*
 * Follows a merchant's task from the first step of the form to its publication, with drafts,
 * topping up, a refusal by staff and a withdrawal on the way. A second journey covers a draft that
 * is deleted or published elsewhere while the form is open. The merchant and the staff member each
 * have a phone, and both work on the same backend. `funds` reads the merchant's money there, and
 * the checks follow it through every submission, refusal and withdrawal, so the order of the steps
 * matters to the sums.
 */
import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { newIntention } from '../backend/testing'
import { form } from '../backend/testing/playedWork'
import { people, see, tap, top, useApp } from './app'

const app = useApp()
const { merchant, agent } = people

/**
 * Only the start of the label is matched, so text that follows 下一步 on the button does no harm.
 */
const next = (page: Page) =>
  top(page)
    .getByRole('button', { name: /^下一步/ })
    .tap()
const answer = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).tap()
/**
 * Finds a form row by its whole label, with or without the star in front: 工作等级 matches `工作等级` and
 * `*工作等级`, but no longer label that contains it. The label goes into the expression as it is, so
 * it must hold no special characters.
 */
const row = (page: Page, label: string) =>
  top(page).locator('label', { has: page.getByText(new RegExp(`^\\*?${label}$`)) })

/** Takes what the wheel stands at, or the entry that is named. */
async function pick(page: Page, label: string, entry?: string) {
  await row(page, label).getByRole('button').tap()
  if (entry) await page.getByText(entry, { exact: true }).last().tap()
  await answer(page, '确定')
  // The dialog has to be gone before the next row is picked; otherwise the next 确定 could meet the
  // old one.
  await page.getByRole('dialog').waitFor({ state: 'detached' })
}

/**
 * `meanwhile` runs after the text is typed and before it is saved. If it reloads the page, the
 * editor must come back open with its text, or the tap on 保存 finds nothing to keep.
 */
async function write(page: Page, requirement: string, text: string, meanwhile?: () => Promise<unknown>) {
  await tap(page, `编辑${requirement}`)
  await top(page).getByPlaceholder('请认真填写').fill(text)
  await meanwhile?.()
  await tap(page, '保存')
  await see(page, text)
}

/**
 * Asked of the backend and not read from the page, so a stale display can't hide a wrong booking.
 * The amount is in yuan.
 */
const funds = async () => Number((await app.backend.call(merchant, 'POST /task/find/blance', {})).result)

it('a merchant publishes a task step by step, and staff let it go live', async () => {
  const { page, errors, close } = await app.phoneOf(merchant)
  await page.goto('/pages_task/missionCenterHome/index')
  await tap(page, '创建工作')
  await top(page).getByRole('radio', { name: '探店/体验' }).tap()
  await next(page)
  await top(page).getByText('新建工作').tap()
  // A title of blanks counts as empty, which the first of the two messages below confirms.
  await top(page).getByPlaceholder('请输入工作标题').fill('  ')
  await next(page)
  for (const missing of ['工作标题', '工作要求']) await page.getByText(`${missing}不能为空！`).waitFor()
  await top(page).getByPlaceholder('请输入工作标题').fill('新店试吃')
  await write(page, '工作步骤', '到店品尝招牌菜')
  // A look at the templates takes nothing of it away.
  await tap(page, '上一步')
  await see(page, '选用历史模板')
  await next(page)
  await see(page, '到店品尝招牌菜')

  // Left half-way, it waits among the drafts.
  for (let back = 0; back < 3; back++) await top(page).getByRole('button', { name: '返回' }).tap()
  await answer(page, '保存为草稿箱')
  await page.getByText('保存成功，前往草稿箱查看').waitFor()
  await answer(page, '确认')
  await top(page).locator('article', { hasText: '新店试吃' }).getByRole('button', { name: '去发布' }).tap()
  await see(page, '到店品尝招牌菜')
  // The phone closes the app while it is written in, and nothing is lost.
  await write(page, '反馈要求', '写下您的感受', () => page.reload())
  await see(page, '到店品尝招牌菜')
  await next(page)
  for (const label of ['预计用时', '用时单位', '工作等级']) await pick(page, label)
  for (const label of ['报名开始日期', '报名结束日期']) await pick(page, label)
  await row(page, '结算金额').getByRole('textbox').fill('1000')
  await row(page, '录用人数').getByRole('textbox').fill('4')
  // 1000 for each of 4 people makes 4000.
  await see(page, '预计薪资支付需￥4000')
  await next(page)

  // Short of money, they top up and go on where they were. Gift money pays a little of it.
  const { result: record } = await app.backend.call(merchant, 'POST /task/getMerchantInfoById', { id: merchant.id })
  const gift = Number(record!.unused_gift_money)
  // What is lacking is the budget less gift money and funds. With a gift of 50 and funds of 500,
  // for example, the page would show ¥3450.00.
  await see(page, `¥${(4000 - gift - (await funds())).toFixed(2)}`)
  await tap(page, '去充值')
  await top(page).getByRole('tab', { name: '支付宝充值' }).tap()
  await top(page).getByRole('button', { name: /^补足/ }).tap()
  await tap(page, '确认')
  await answer(page, '确认支付')
  await top(page).getByText(/^完成/).tap()
  // What they change after that is typed over the draft that topping up has saved.
  for (let back = 0; back < 2; back++) await tap(page, '返回')
  await top(page).getByPlaceholder('请输入工作简述').fill('周末除外')
  await page.reload()
  await see(page, '到店品尝招牌菜')
  // `inputValue` reads the field at once, without waiting for its content, so the saved step is
  // awaited first as a sign that the form has been filled again.
  expect(await top(page).getByPlaceholder('请输入工作简述').inputValue()).toBe('周末除外')
  for (let on = 0; on < 2; on++) await next(page)
  const before = await funds()
  // Topping up has added exactly what was lacking: gift and funds together now make 4000.
  expect(before).toBe(4000 - gift)
  await tap(page, '提交审核')
  await answer(page, '已知晓')
  await page.getByText('提交成功！').waitFor()
  // As `before` is 4000 less the gift, this comes to zero: the submission takes the gift and all
  // the funds.
  expect(await funds()).toBe(before - 4000 + gift)

  // The draft has gone with the submission.
  await top(page).getByText('草稿箱').tap()
  await see(page, '护手霜试用笔记')
  // `count` doesn't wait. Seeing another draft first proves that the list has loaded; without
  // that, a list still empty would pass the check.
  expect(await top(page).getByText('新店试吃').count()).toBe(0)

  const desk = await app.phoneOf(agent)
  // Used for both rounds. It opens the list afresh each time, so the corrected task is found there
  // again.
  const audit = async () => {
    await desk.page.goto('/pages_mine/customerServiceCenter/customerServiceCenter')
    await top(desk.page).locator('section', { hasText: '新店试吃' }).getByRole('button', { name: '去审核' }).tap()
    await see(desk.page, '到店品尝招牌菜')
  }
  await audit()
  await tap(desk.page, '不通过')
  await desk.page.getByPlaceholder('请描述审核不通过的原因').fill('请写明店铺地址')
  await answer(desk.page, '确定')
  await see(desk.page, '未通过原因：请写明店铺地址')
  // The refusal gives back what the submission took, so the funds stand where they were after
  // topping up.
  expect(await funds()).toBe(before)

  // Corrected, it is planned for tomorrow.
  await page.goto('/pages_task/missionCenterHome/index')
  await top(page).getByPlaceholder('输入工作内容').fill('新店试吃')
  await tap(page, '搜索')
  await top(page).locator('article', { hasText: '新店试吃' }).getByRole('button', { name: '去修改' }).tap()
  await see(page, '未通过原因：请写明店铺地址')
  await top(page).getByPlaceholder('请输入工作简述').fill('地址：春风路8号')
  await next(page)
  // The second tap is refused: the corrected task comes back without its enrolment dates, which
  // have to be picked anew.
  await next(page)
  await page.getByText('报名开始日期不能为空！').waitFor()
  await pick(page, '报名开始日期')
  // An end in the next year keeps the enrolment open beyond the planned days and the clock's jump
  // below.
  await pick(page, '报名结束日期', `${new Date().getFullYear() + 1}年`)
  await row(page, '录用人数').getByRole('textbox').fill('1')
  await next(page)
  await row(page, '发布方式').getByRole('button').tap()
  await page.getByText('定时发布（可同时发布多个工作）').last().tap()
  const days = top(page).locator('[role=gridcell][tabindex]')
  // A second tap takes a day back.
  for (const at of [0, 1, 2, 2]) await days.nth(at).tap()
  // Three days were tapped and the last was tapped again, which leaves two.
  await see(page, '共发布 2 次')
  await tap(page, '提交审核')
  await answer(page, '已知晓')
  await page.getByText('提交成功！').waitFor()
  // One person at 1000, published twice, costs 2000. The gift money is there again after the
  // refusal and pays its part once more.
  expect(await funds()).toBe(before - 2000 + gift)
  // Nothing else that is looked for waits for the merchant, who sees where the task has gone.
  await top(page).getByRole('tab', { name: '进行中', selected: true }).waitFor()
  await top(page).locator('article', { hasText: '新店试吃' }).getByText('平台审核中').waitFor()

  await audit()
  await tap(desk.page, '通过')
  await answer(desk.page, '确定')
  await desk.page.getByAltText('审核通过').waitFor()
  // After 25 hours the first planned day has come and the second has not, so one publication is
  // live and one can still be withdrawn.
  await app.backend.operate('POST clock', { advance: '25h' })
  await page.reload()
  await top(page).getByRole('tab', { name: '进行中' }).tap()
  await top(page).locator('article', { hasText: '新店试吃' }).getByText('进行中').waitFor()

  // Of the publication that was still to come, the money returns.
  await top(page).getByRole('tab', { name: '待处理' }).tap()
  await top(page).locator('article', { hasText: '新店试吃' }).getByRole('button', { name: '去发布' }).tap()
  await tap(page, '撤销')
  await answer(page, '确定')
  await page.getByText('撤销成功').waitFor()
  // Of the two publications only the live one stays paid. With a gift of 50, 1950 had left the
  // funds and 950 come back, which makes 1000; the gift's share doesn't turn into funds.
  expect(before - (await funds())).toBe(1000)
  await desk.page.reload()
  await see(desk.page, '商家已取消该工作')
  expect([...errors, ...desk.errors]).toEqual([])
  await Promise.all([close(), desk.close()])
})

it('what was written on from a draft stays when the draft is gone, and goes out once more only as work of its own', async () => {
  const { page, errors, close } = await app.phoneOf(merchant)
  await page.goto('/pages_createtask/postTask/index')
  await top(page).getByRole('radio', { name: '图文/笔记' }).tap()
  await next(page)
  await answer(page, '确认')
  const title = top(page).getByPlaceholder('请输入工作标题')
  await title.fill('护手霜晒单')
  await page.reload()
  // The form is filled again some time after the reload, so the value is polled.
  await expect.poll(() => title.inputValue()).toBe('护手霜晒单')
  const { result } = await app.backend.call(merchant, 'GET /task/drafts/page', { pageNo: 1, pageSize: 9 })
  // Finds the draft by its title on the first page of nine; a tenth draft before it would put it
  // out of reach.
  const { id } = result.records.find(({ task_title }) => task_title === '护手霜试用笔记')!
  // Deleted behind the page's back. The reload that follows must still bring up the merchant's own
  // title and not an empty form.
  await app.backend.call(merchant, 'POST /task/drafts/del', { id })
  await page.reload()
  await expect.poll(() => title.inputValue()).toBe('护手霜晒单')

  // It is open on this phone, and the merchant publishes it from another one.
  const task = form({ task_title: '护手霜开箱' })
  const { result: draft } = await app.backend.call(merchant, 'POST /task/drafts/save', task)
  await page.goto(`/pages_createtask/postTask/index?draftsID=${draft.id}`)
  // Each step is awaited by a text of its own before going on, so that two quick taps don't fall
  // on the same step.
  for (const shown of ['到店拍摄', '结算金额']) {
    await see(page, shown)
    await next(page)
  }
  await see(page, '预计本次费用')
  // Carries the id of the draft that the page has open, which ties this publication to it, and an
  // intention key of its own.
  const published = { ...task, draftsID: draft.id, intention_key: newIntention() }
  expect(await app.backend.call(merchant, 'POST /task/info/save', published)).toMatchObject({ success: true })
  // Read after the publication from the other phone, so that its cost stays out of the comparisons
  // below.
  const before = await funds()
  await tap(page, '提交审核')
  await answer(page, '已知晓')
  await page.getByText('要作为新的工作提交吗').waitFor()
  // The question alone costs nothing; money moves only after the merchant has agreed to a second
  // task.
  expect(await funds()).toBe(before)
  await answer(page, '提交')
  await page.getByText('提交成功！').waitFor()
  expect(await funds()).toBeLessThan(before)
  expect(errors).toEqual([])
  await close()
})
