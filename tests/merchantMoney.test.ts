/*
 * Follows a merchant's money in and out, comparing what the pages show with the balance the
 * backend keeps and with the orders the browser sends. Where a test needs a certain balance, it
 * reads the present one and takes away the rest with penalise, so it doesn't depend on what
 * earlier tests have left. Failed requests, lost answers and refused payouts are brought about on
 * purpose, to see that the amounts shown stay true.
 */
import { readFile } from 'node:fs/promises'
import { strFromU8, unzipSync } from 'fflate'
import type { Page } from 'playwright-core'
import { describe, expect, it } from 'vitest'
import { centsOf } from '../backend/core/cents'
import { today } from '../backend/core/clock'
import { db } from '../backend/core/database'
import { penalise } from '../backend/core/movements'
import { takeStates } from '../contract/tasks/takes'
import { interactions, taskTypes } from '../contract/tasks/tasks'
import { loseAnswer, people, top, useApp } from './app'

const app = useApp()
const { merchant } = people
const folder = '/pages_task/missionCenterHome'

/**
 * Both conditions have to hold for the same element, so a page that is merely still in the
 * document doesn't count as reached.
 */
const arrive = (page: Page, name: string) =>
  top(page)
    .and(page.locator(`[data-path="${folder}/${name}"]`))
    .waitFor()
const tap = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).tap()
const amount = (page: Page) => top(page).locator('input[inputmode=decimal]')

/**
 * Asks the backend anew at each call, so it serves for comparing before and after. The amount
 * comes as a string in yuan, such as '49.51'.
 */
const record = async () =>
  (await app.backend.call(merchant, 'POST /task/getMerchantInfoById', { id: merchant.id })).result!

/** Every order, payout and transfer that the page asks for. */
function watchOrders(page: Page) {
  // The caller gets this very list, which goes on growing, so it can be checked at any point of
  // the test. A request without a body counts as an empty string.
  const sent: string[] = []
  page.on('request', (request) => {
    if (/capital\/roll/.test(request.url())) sent.push(request.postData() ?? '')
  })
  return sent
}

it('a merchant whose line fails reads so, and of no membership or money that nobody knows', async () => {
  const { page, errors, close } = await app.phoneOf(merchant)
  // Only the first matching request fails; the one after it reaches the backend, which lets a
  // retry succeed.
  const fail = (address: string) => page.route(address, (route) => route.abort(), { times: 1 })
  await fail('**/task/merchant/info*')
  // As a card leads there.
  await page.goto(`${folder}/merchantVip`)
  await tap(page, '加载失败，点击重试')
  await top(page).getByText('续费并支付').waitFor()

  await fail('**/task/capital/steward*')
  await page.goto(`${folder}/fundManager`)
  await top(page).getByText('查询失败').waitFor()
  await tap(page, '下个月')
  // What the next month holds depends on the data, so either text will do. The failed query has to
  // stay visible beside it, as another month's plan says nothing about it.
  await top(page).getByText('无资金安排计划').or(top(page).getByText('任务结算')).first().waitFor()
  await top(page).getByText('查询失败').waitFor()
  // The one failure is used up by now, so going back to today brings the sentence on this month.
  await tap(page, '今日')
  await top(page)
    .getByText(/^您本月/)
    .waitFor()
  expect(errors).toEqual([])
  await close()
})

describe('a merchant brings money in', () => {
  it('by a payment, until the settlements of the month are covered', async () => {
    // Open work is to be paid for its interactions once more today, and its task has set aside too little for it.
    const { id, task_id } = db.one<{ id: string; task_id: string }>(
      'SELECT id, task_id FROM takes WHERE merchant_id = ? AND status = ?',
      merchant.id,
      takeStates.instalments,
    )!
    db.update('takes', id, { feedback_deadline: today() })
    const likes = { settlement_rules: interactions.like, unit_price: '1', quantity: '2000' }
    db.update('tasks', task_id, {
      task_type: taskTypes.announcement,
      settlement_amount_json: JSON.stringify([likes]),
    })
    // Takes all but 100.00 of the balance: of 5000.00, say, 500000 - 10000 = 490000 cents. The
    // 2000 likes at 1 each are far more than what is left.
    penalise({
      key: 'most',
      cents: centsOf((await record()).available_amount) - 100_00,
      merchant: merchant.id,
      remark: '',
    })
    const { page, errors, close } = await app.phoneOf(merchant)
    const sent = watchOrders(page)
    // Has to come before the page loads, so that the page's timers are set on the clock that
    // runFor moves.
    await page.clock.install()
    await page.goto(`${folder}/index`)
    await top(page).getByText('资金管家').tap()
    await top(page).getByText('您本月计划资金不充足').waitFor()

    const recharge = async () => {
      await top(page).getByText('立即转入').first().tap()
      await arrive(page, 'fundTransfer')
      await top(page).getByRole('tab', { name: '支付宝充值' }).tap()
    }
    const pay = async (outcome: string, shown: string) => {
      // The page asks for one per cent more than it credits: 1000000 costs 1010000.00, but the
      // balance later grows by 1000000 only. The outcome is the name of the button that decides
      // how the payment ends.
      await amount(page).fill('1000000')
      await top(page).getByText('¥ 1010000.00').waitFor()
      await tap(page, '确认')
      await tap(page, outcome)
      await top(page).getByRole('heading', { name: shown }).waitFor()
      await top(page).getByText('￥1010000.00').waitFor()
      return Number((await record()).available_amount)
    }

    // A tap that has raised the amount to the least possible one orders nothing.
    await recharge()
    await amount(page).fill('5')
    await tap(page, '确认')
    await page.getByText('最低充值金额为10元!').waitFor()
    expect([await amount(page).inputValue(), sent]).toEqual(['10.00', []])

    const before = Number((await record()).available_amount)
    expect(await pay('取消', '支付失败！')).toBe(before)
    await top(page).getByText(/^完成/).tap()
    await arrive(page, 'fundManager')

    // The result page goes back by itself, but only for those who still look at it.
    await recharge()
    expect(await pay('支付失败', '支付失败！')).toBe(before)
    await page.goBack()
    await arrive(page, 'fundTransfer')
    // The 11.5 seconds further down are enough for a result page to leave by itself. Here 15 pass
    // after it has been left, and the transfer page must still be there.
    await page.clock.runFor(15_000)
    await arrive(page, 'fundTransfer')
    expect(await pay('确认支付', '支付成功')).toBe(before + 1_000_000)
    await page.clock.runFor(11_500)
    await arrive(page, 'fundManager')
    await top(page).getByText('您本月计划资金充足').waitFor()
    // One order each for the cancelled, the failed and the successful payment, and none for the
    // corrected amount.
    expect(sent).toHaveLength(3)
    expect(errors).toEqual([])
    await close()
  })

  it('by a transfer that is known by its message', async () => {
    const { page, close } = await app.phoneOf(merchant)
    // Reckoned in cents and divided by 100 for the address. With a balance of 100.00 the page is
    // told that 148.50 is needed and offers the missing 48.50.
    const needed = centsOf((await record()).available_amount) + 48_50
    await page.goto(`${folder}/fundTransfer?needed=${needed / 100}`)
    const offer = top(page).getByRole('button', { name: '补足48.50元' })
    await offer.waitFor()
    // The third decimal is cut off, not rounded: 48.509 gives 48.50 and not 48.51.
    await amount(page).fill('48.509')
    await tap(page, '生成转账单')
    await arrive(page, 'transferVoucher')
    await top(page).getByText('48.50').waitFor()
    // The message is what ties a transfer to its merchant, so the very text shown here is handed
    // to the backend with the transfer below.
    const message = (await top(page).locator('dd').last().innerText()).trim()
    // Who looks too early can look again.
    await tap(page, '查看转账结果')
    await page.getByText('暂未查到您的转账').waitFor()
    await app.backend.operate('POST transfers', { message, amount: '48.50' })
    await tap(page, '查看转账结果')
    await page.getByText('转入的48.50元已到账。').waitFor()
    await tap(page, '返回上一页')
    await arrive(page, 'fundTransfer')
    // The balance now covers what was needed, so there is nothing left to offer.
    await offer.waitFor({ state: 'detached' })
    // Nobody transfers it again.
    expect(await amount(page).inputValue()).toBe('')
    await close()
  })

  it('and may ask for it by a bank card, which no address shows', async () => {
    const { page, close } = await app.phoneOf(merchant)
    await page.goto(`${folder}/queryTransferMoney?bank_card_number=6225881234567898`)
    await arrive(page, 'queryTransferMoney')
    // Read without polling, so the number must have left the address by the time the page appears.
    expect(page.url()).not.toContain('6225')
    await arrive(page, 'noTransferRecord')
    await tap(page, '完成')
    await arrive(page, 'index')
    await close()
  })
})

describe('a merchant takes money out', () => {
  it('in the amount they have seen, once, also when the answer is lost', async () => {
    // Leaves 150.50, the most that can be taken out. The 180 typed below is lowered to it, and
    // that tap sends nothing.
    const cents = centsOf((await record()).available_amount) - 150_50
    penalise({ key: 'nearly everything', cents, merchant: merchant.id, remark: '' })
    const { page, errors, close } = await app.phoneOf(merchant)
    const sent = watchOrders(page)
    await page.goto(`${folder}/fundTransferOut`)
    await amount(page).fill('180')
    await tap(page, '确认')
    await page.getByText('提现金额不能大于可提现金额！').waitFor()
    expect([await amount(page).inputValue(), sent]).toEqual(['150.50', []])

    await amount(page).fill('100.999')
    // The first answer gets lost and the page asks again, hence two requests. The balance falls
    // only once, 150.50 - 100.99 = 49.51, so the repeated request must not count as a second
    // payout.
    await loseAnswer(page, '**/roll/out*')
    await tap(page, '确认')
    await page.getByText('成功提现100.99元').waitFor()
    await tap(page, '我知道了')
    await expect.poll(() => amount(page).inputValue()).toBe('')
    expect(sent).toHaveLength(2)
    expect((await record()).available_amount).toBe('49.51')

    // The refusal gives back the 100.99, and 49.51 + 100.99 makes 150.50 again.
    await app.backend.operate(`POST payouts/${merchant.phone}/refuse`)
    await page.goto(`${folder}/bill`)
    await top(page).getByText('退回: 提现失败退回').first().waitFor()
    await top(page).getByText('150.50', { exact: true }).waitFor()
    expect(errors).toEqual([])
    await close()
  })
  it('and downloads what has happened', async () => {
    const { page, close } = await app.phoneOf(merchant)
    await page.goto(`${folder}/bill`)
    await top(page).getByText('导出明细').tap()
    const [download] = await Promise.all([page.waitForEvent('download'), tap(page, '下载文件')])
    expect(download.suggestedFilename()).toMatch(/\.xlsx$/)
    // An xlsx file is a zip archive that can keep the texts of its cells in this entry, so a title
    // can be looked for without a spreadsheet library.
    const sheet = unzipSync(await readFile(await download.path()))['xl/sharedStrings.xml']!
    expect(strFromU8(sheet)).toContain('新品试用图文笔记')
    await page.getByText(/^已保存到文件夹/).waitFor()
    await close()
  })
})
