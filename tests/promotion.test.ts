/*
 * Plays three journeys of a talent through promotion work in a phone page: merging ready clips
 * into a video, cutting clips to a copy, and ordering a sample whose price comes back. The page
 * does what the talent does, while `app.backend` plays staff, sales and breakdowns. `take` gives
 * the id of the work it has opened, and later staff operations need that id in their paths. Each
 * journey ends by checking that the phone has collected no errors, and then closes it.
 */
import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { db } from '../backend/core/database'
import { loseAnswer, people, see, tap, top, useApp } from './app'

const app = useApp()
const { talent } = people

const tab = (page: Page, name: string | RegExp) => top(page).getByRole('tab', { name }).tap()
const answer = (page: Page, name: string) =>
  page.getByRole('alertdialog').getByRole('button', { name, exact: true }).tap()
/**
 * `at` counts from zero among the buttons that carry this label at the moment of the tap, so a
 * button whose label changes drops out of the count.
 */
const pick = (page: Page, label: string, at: number) =>
  top(page).getByRole('button', { name: label, exact: true }).nth(at).tap()

/** From the list of open work for goods to the talent's own list, and into the work. */
async function take(page: Page, kind: string, goods: string, title: string) {
  await page.goto('/pages_mine/user/laboratory')
  await top(page).getByText(kind).tap()
  await top(page).getByText(goods).first().tap()
  await tap(page, '领取任务')
  // Stands before the confirming tap, so that the pattern is in place when that tap sends the
  // request.
  await loseAnswer(page, '**/updateUserApplicationStatus*')
  await answer(page, '确定')
  await top(page).getByText(title).tap()
  await see(page, '反馈要求')
  // The id is read from the address, so the wait for the work's own page has to come first.
  // Without the parameter the result would be null, and callers would ask for
  // `promotion/null/...`.
  return new URL(page.url()).searchParams.get('feedbackId')!
}

async function handIn(page: Page) {
  const files = top(page).getByRole('button', { name: '查看文件' })
  // Work that was handed in before may already show files, so the upload is measured against the
  // count at the start and not against one.
  const before = await files.count()
  // The wait for the chooser begins together with the tap. Begun after it, the event could already
  // be over and the wait would run into its timeout.
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), tap(page, '上传图片')])
  await chooser.setFiles('src/dev/sample/wide.jpg')
  // The upload takes time; confirming before the new file is listed could hand in the work without
  // it.
  await expect.poll(() => files.count()).toBe(before + 1)
  await tap(page, '确认上传')
  await page.getByText('提交成功').waitFor()
}

it('a talent makes a video of ready clips three times, and no fourth time', async () => {
  const { page, errors, close } = await app.phoneOf(talent)
  await page.goto('/pages_dodadev/myTasks/index')
  await top(page).getByText('脐橙种草视频').tap()
  await tap(page, '制作素材')
  await pick(page, '选择视频', 0)
  await pick(page, '选择视频', 1)
  await tab(page, '产品成分')
  await pick(page, '选择视频', 0)
  await pick(page, '选择视频', 1)
  await tap(page, '下一步')
  // Two clips from each of two tabs make four, one short of the five that are needed, so the step
  // is refused.
  await page.getByText('最少选择5个视频进行拼接!').waitFor()
  await page.reload()
  // `nth(3)` is the fourth remove button: all four choices have outlived the reload, and the one
  // from 使用场景 makes five.
  await top(page).getByRole('button', { name: '移除视频' }).nth(3).waitFor()
  await tab(page, '使用场景')
  await pick(page, '选择视频', 0)
  await tap(page, '下一步')
  const merge = () => top(page).getByRole('button', { name: '合成视频', exact: true }).last().tap()

  // A merge that the server refuses must cost nothing. The fault is cleared afterwards, or the
  // following tries would fail on it too.
  await app.backend.operate('POST fault', { path: '/materialModule/materialsAlignment', answer: 500 })
  await merge()
  await answer(page, '确定')
  await page.getByText('没有消耗合并次数').waitFor()
  await app.backend.operate('POST fault', { clear: true })

  // The video is made, and the line breaks for longer than the app asks: the next try gets that video, and uses no other.
  await page.route(/materialsAlignment/, (route) => route.fetch().then(() => route.abort()))
  // With this request cut off as well, the app can't find out what became of the merge and has to
  // say that it doesn't know.
  await page.route(/getMyTaskInfo/, (route) => route.abort())
  await merge()
  await answer(page, '确定')
  await page.getByText('暂时不知道视频是否已合成').waitFor()
  // Waits for handlers that are still running, so that none of them acts on a request after the
  // routes are gone.
  await page.unrouteAll({ behavior: 'wait' })
  // The dialog names what is left after the use it asks about, so three uses read 2, 1 and 0. That
  // it starts at 2 shows that the two tries above have taken none of them away.
  for (const left of [2, 1, 0]) {
    await merge()
    await page.getByText(`使用后剩余${left}次`).waitFor()
    await answer(page, '确定')
    await page.getByText('合成视频成功!').waitFor()
    await tap(page, '生成文案')
  }
  await merge()
  await page.getByText('您本次任务素材合并次数已用完').waitFor()
  await answer(page, '取消')
  await tap(page, '返回')
  // With no merge left, changing the clips is answered with the same message as merging.
  await tap(page, '修改素材')
  await page.getByText('您本次任务素材合并次数已用完').waitFor()
  expect(errors).toEqual([])
  await close()
})

it('a talent cuts clips to a chosen copy, hands them in again after a return, and sees what they earn', async () => {
  const { page, errors, close } = await app.phoneOf(talent)
  const work = await take(page, '视频切片任务', '云南小粒咖啡', '云南小粒咖啡视频切片')
  await tap(page, '去选择素材>')
  await top(page).getByText('早八人的续命水').tap()
  await tap(page, '确认')
  await pick(page, '选择素材', 0)
  await page.reload()
  await see(page, '已选1/10个')
  await tap(page, '确认')
  // One clip is chosen but not yet downloaded, so the allowance still stands at ten.
  await see(page, '还可以下载10个素材')
  await tap(page, '一键下载')
  await page.getByText('已保存至相册').waitFor()
  await see(page, '早八人的续命水')
  await tab(page, '反馈信息')
  await handIn(page)

  await app.backend.operate(`POST promotion/${work}/return`, { reason: '片头请加上商品名' })
  await top(page).getByText('云南小粒咖啡视频切片').tap()
  await see(page, '片头请加上商品名')
  await tab(page, '反馈信息')
  await handIn(page)
  await app.backend.operate(`POST promotion/${work}/approve`)
  // A tenth of 39.90 is 3.99, the amount that the sales tab shows further down. The settlement tab
  // shows 23.99, which leaves 20.00 beside this sale.
  await app.backend.operate(`POST promotion/${work}/sale`, { order: 'B1', amount: '39.90' })
  await top(page).getByText('云南小粒咖啡视频切片').tap()
  await tab(page, '结算明细')
  await see(page, '￥23.99')
  await top(page).getByRole('button', { name: '查看收益明细>' }).first().tap()
  await tab(page, '销售明细')
  await see(page, '¥3.99元')
  expect(errors).toEqual([])
  await close()
})

it('a talent orders a sample for their work, pays, receives it and gets the price back', async () => {
  const { page, errors, close } = await app.phoneOf(talent)
  const work = await take(page, '原始素材任务', '高山云雾绿茶', '高山云雾绿茶原始素材')
  await tab(page, '反馈信息')
  await tap(page, '领取样品')
  await tap(page, '领取样品')
  await page.getByText('返还1件样品的价格').waitFor()
  await page.getByRole('button', { name: /花园路68号/ }).tap()
  await page.getByRole('radio', { name: /农业路东段9号/ }).tap()
  await page.getByRole('button', { name: '确定', exact: true }).tap()
  // The price goes down while the talent looks at another style and comes back.
  await page.getByRole('button', { name: '250g×2 礼盒' }).tap()
  await page.getByRole('button', { name: '250g 单罐' }).tap()
  // Written straight to the database, in cents: 5800 is 58.00. The open page isn't told and still
  // offers 59.00.
  db.run("UPDATE goods_specs SET cents = 5800 WHERE form_name = '250g 单罐'")
  // The tap at the old price doesn't pay. The button comes back with 58.00, and the talent has to
  // agree to that by a second tap.
  await page.getByRole('button', { name: '立即支付￥59.00' }).tap()
  await page.getByRole('button', { name: '立即支付￥58.00' }).tap()
  await page.getByRole('button', { name: '确认支付' }).tap()
  await see(page, '付款成功')

  const { result: orders } = await app.backend.call(talent, 'POST /sample/orderList', {
    orderStatus: 10,
    pageNum: 1,
    pageSize: 10,
  })
  // The talent may have other orders, so the one for this work is found by its feedback id.
  const { id } = orders.records.find(({ task_feedback_id }) => task_feedback_id === work)!
  await app.backend.operate(`POST orders/${id}/ship`, { number: 'SF20' })
  await page.goto('/pages_dodadev/myTasks/mySpecimen')
  await tab(page, '待收货')
  await top(page).locator('article', { hasText: '跳转到任务详情' }).tap()
  await see(page, /农业路东段9号/)
  await tap(page, '确认收货')
  await page
    .getByRole('alertdialog')
    .or(page.getByRole('dialog'))
    .getByRole('button', { name: '确定', exact: true })
    .tap()
  await see(page, '返还条件')
  await app.backend.call(talent, 'POST /user/tasks/updateUserSubmitInfo/new', {
    feedbackId: work,
    content: '',
    attachment: '/files/upFiles/tea.png',
    material_video_attachment: '',
  })
  // Approval follows the feedback that was just sent to the backend. The page took no part in
  // either, hence the reload before the refund is looked for.
  await app.backend.operate(`POST promotion/${work}/approve`)
  await page.reload()
  // What comes back is the 58.00 that was paid, not the 59.00 first shown.
  await see(page, '已返现 ￥58.00')
  expect(errors).toEqual([])
  await close()
})
