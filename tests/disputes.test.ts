/*
 * Plays a report against a merchant and a compensation through the pages of the people involved,
 * then checks the outcome in the database too. The first test keeps three phones open, one for
 * each role, and every stage needs the one before: the proposed penalty is what gets appealed, and
 * the appeal is what the senior agent decides. The second test follows one amount from the form to
 * the bill.
 */
import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { db } from '../backend/core/database'
import { people, see, top, useApp } from './app'

const app = useApp()
const { agent, merchant, senior } = people

/**
 * The name must match exactly, since 确认 is also the beginning of 确认补偿.
 */
const tap = (page: Page, name: string) => top(page).getByRole('button', { name, exact: true }).first().tap()

it('an agent punishes a merchant who is reported, the merchant appeals, and a senior agent lets it be', async () => {
  const staff = await app.phoneOf(agent)
  await staff.page.goto('/pages_mine/customerServiceCenter/customerServiceCenter')
  await top(staff.page).getByRole('tab', { name: '举报处理' }).tap()
  await tap(staff.page, '去处理')
  await see(staff.page, '报名后商家让我提供身份证')
  // The id is kept for the end, when the state of this same complaint is checked.
  const id = db.one<{ id: string }>("SELECT id FROM complaints WHERE explain LIKE '报名后商家%'")!.id
  await tap(staff.page, '处理结果')
  await tap(staff.page, '确认')
  await staff.page.getByText('请选择是否处罚').waitFor()
  // Whoever says for how long means the penalty.
  await tap(staff.page, '禁止发布任务多少天 请选择')
  // The picker is confirmed as it opens, so its preset of 3 days is what the texts further down
  // name.
  await staff.page.getByRole('button', { name: '确定' }).last().tap()
  await top(staff.page).getByRole('textbox', { name: '说明原因' }).fill('聊天记录属实')
  await tap(staff.page, '确认')
  await see(staff.page, '举报工单：')
  await see(staff.page, '客服处理意见')
  await see(staff.page, '禁止发布任务3天')

  const reported = await app.phoneOf(merchant)
  await reported.page.goto('/pages_message/taskCenter/taskCenter')
  await top(reported.page).getByText('拟作出处罚：禁止发布任务3天').tap()
  await see(reported.page, '请您在三天内尽快确认')
  await tap(reported.page, '申诉')
  await reported.page.getByPlaceholder('请填写申诉原因').fill('平台要求实名，我们没有保存')
  await reported.page.getByRole('button', { name: '确认', exact: true }).last().tap()
  await see(reported.page, '已申诉')

  // A proof that is still on its way isn't left behind.
  let arrive = () => {}
  // The executor runs at once, so arrive is already the resolve of held when the route is set up.
  // Each matching upload then waits until the test calls arrive.
  const held = new Promise<void>((resolve) => (arrive = resolve))
  await reported.page.route('**/uploadQiNiu*', (route) => held.then(() => route.continue()))
  const picked = reported.page.waitForEvent('filechooser')
  await tap(reported.page, '上传图片')
  await (await picked).setFiles('src/dev/sample/wide.jpg')
  await top(reported.page).getByPlaceholder('补充说明').fill('这是聊天截图')
  await tap(reported.page, '发送')
  // With the upload held, sending must be turned down and the words must stay in the form, because
  // the second 发送 below sends them without filling them in again.
  await reported.page.getByText('还有1个文件未上传完').waitFor()
  arrive()
  await top(reported.page).getByRole('button', { name: '查看文件' }).waitFor()
  await tap(reported.page, '发送')
  await see(reported.page, '这是聊天截图')
  // The page shows the words, but only the row tells whether the picture was saved along with
  // them.
  expect(db.one("SELECT picture <> '' AS proven FROM dispute_dialogue WHERE content = '这是聊天截图'")).toEqual({
    proven: 1,
  })

  await staff.page.goto('/pages_mine/complaint/allList?currentIndex=0')
  await top(staff.page).getByText('平台要求实名').tap()
  await see(staff.page, '接下来由另一位高级客服决定')

  const other = await app.phoneOf(senior)
  await other.page.goto('/pages_mine/complaint/allList?currentIndex=0')
  await top(other.page).getByText('平台要求实名').tap()
  await see(other.page, '禁止发布任务3天')
  await tap(other.page, '处理结果')
  await see(other.page, '聊天记录属实')
  await top(other.page).getByRole('radio', { name: '暂不处罚' }).tap()
  await top(other.page).getByRole('textbox', { name: '说明原因' }).fill('首次违规，已整改')
  await tap(other.page, '确认')
  await see(other.page, '申诉工单：')
  expect(db.one('SELECT state FROM complaints WHERE id = ?', id)).toEqual({ state: 50 })
  // The penalty was only proposed, and 暂不处罚 must leave no ban on publishing behind. No matching
  // row means undefined.
  expect(db.one("SELECT 1 FROM bans WHERE user_id = ? AND barred_from = 'publishing'", merchant.id)).toBeUndefined()
  expect([staff.errors, reported.errors, other.errors]).toEqual([[], [], []])
  await Promise.all([staff.close(), reported.close(), other.close()])
})

it('whoever compensates reads the sum again before it is paid', async () => {
  const { page, errors, close } = await app.phoneOf(senior)
  await page.goto('/pages_mine/complaint/allList?currentIndex=1')
  await tap(page, '去处理')
  await tap(page, '处理结果')
  await top(page).getByRole('radio', { name: '暂不处罚' }).tap()
  await top(page).getByRole('switch', { name: '补偿金额' }).tap()
  await top(page).getByPlaceholder('请输入金额').fill('80')
  await top(page).getByRole('textbox').last().fill('商家少付了酬劳')
  // Bills count in hundredths: 80 in the form becomes 80 × 100 = 8000 here. It is a function so
  // that each poll reads the table again.
  const paid = () => db.all("SELECT money FROM bills WHERE movement = 'earn by compensation' AND money = 8000")
  // Cancelling comes first and must leave 0 bills and the form filled in, as the second round only
  // confirms again and then expects 1. The as const keeps the label and the number apart in their
  // types.
  for (const [answer, bills] of [
    ['取消', 0],
    ['确认补偿', 1],
  ] as const) {
    await tap(page, '确认')
    await page.getByText('补偿陈一帆80.00元，立即到账，不能撤回。').waitFor()
    await page.getByRole('button', { name: answer }).tap()
    await expect.poll(() => paid().length).toBe(bills)
  }
  expect(errors).toEqual([])
  await close()
})
