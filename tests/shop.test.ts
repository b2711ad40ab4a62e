/*
 * Follows a user through the shop: finding goods, sharing them with a friend, and taking orders
 * through payment, refund and receipt. The shared link is caught in the page's storage and opened
 * on a second phone. The backend cancels an order or delays an answer at the moments when the page
 * is least prepared, so those calls must keep their place between the taps.
 */
import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { people, see, tap, top, useApp } from './app'

const app = useApp()
const { talent } = people

const answer = (page: Page, name: string) => page.getByRole('dialog').getByRole('button', { name, exact: true }).tap()

it('a user finds goods and passes them on, and follows orders until they are paid, refunded or received', async () => {
  const { page, errors, close } = await app.phoneOf(talent)
  // Stands for WeChat, which gets the card.
  await page.addInitScript(() => {
    navigator.share = async (card) => localStorage.setItem('shared', card!.url!)
  })
  await page.goto('/pages_mine/commodityLibrary/commodityLibrary')
  await top(page).getByPlaceholder('请输入商品名称').fill('绿茶')
  await tap(page, '搜索')
  await top(page).getByText('高山云雾绿茶').tap()
  await tap(page, '分享套餐')
  await answer(page, '微信好友')
  await page.getByText('好物商城').first().waitFor()
  await answer(page, '分享')
  // The first line of the suggested post is kept, to be recognised on the friend's phone.
  const [post = ''] = (await top(page).locator('article p').first().innerText()).split('\n')
  await tap(page, '企微朋友圈')
  // Sharing goes on after the tap, so the link is waited for until it is stored.
  const link = await page.waitForFunction(() => localStorage.getItem('shared'))
  const friend = await app.newPhone()
  await friend.page.goto((await link.jsonValue())!)
  await see(friend.page, post)
  await friend.close()

  // The order is cancelled on another phone while the payment is open.
  await page.goto('/pages_savemoney/mall/order/my-order?tabIndex=0')
  await tap(page, '去支付')
  await see(page, '支付方式')
  const id = new URL(page.url()).searchParams.get('id')!
  await tap(page, '去支付')
  // The payment dialog must be open before the order is cancelled; cancelled earlier, the order
  // might not offer payment at all.
  await page.getByRole('button', { name: '确认支付' }).waitFor()
  await app.backend.call(talent, 'POST /order/up/status', { id, status: -1 })
  await answer(page, '确认支付')
  // The payment still goes through, and the user is told that the money returns.
  await page.getByText('付款将原路退回').waitFor()
  await answer(page, '我知道了')

  await top(page).getByRole('tab', { name: '待收货' }).tap()
  await tap(page, '查看物流')
  await see(page, '快递员正在派送')
  await page.frameLocator('iframe').getByText('金水区').first().waitFor()
  await tap(page, '返回')
  // Whoever goes on before the answer is there stays where they are, and sees what has become of it.
  await top(page).getByText('高山云雾绿茶').tap()
  await see(page, '发货时间')
  // Holds the answer back for half a second, long enough for the tap on 返回 to come before it.
  await app.backend.operate('POST fault', { path: '/order/up/status', late: '0.5s' })
  await tap(page, '确认收货')
  await tap(page, '返回')
  // The received order has left this tab, and shows as completed among all orders.
  await see(page, '暂无订单数据')
  await top(page).getByRole('tab', { name: '全部' }).tap()
  await see(page, '交易成功')
  expect(errors).toEqual([])
  await close()
})
