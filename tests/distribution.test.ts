/*
 * Follows a partner through three errands with influencers: sending a sample and handing in its
 * video, paying for a sample, and sharing a commission. The pages act for the partner, while
 * app.backend.operate takes the steps of others, such as approval, shipping and sales. Those steps
 * need the id of an order or link, so the tests first fetch it with app.backend.call, searching by
 * the name that the page shows.
 */
import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { sampleIds } from '../backend/seeds/influencerSquare'
import { people, see, top, useApp } from './app'

const app = useApp()
const { partner } = people

/**
 * Matches the whole text of any element, whereas press wants a button and is content with a part
 * of its name.
 */
const tap = (page: Page, text: string) => top(page).getByText(text, { exact: true }).first().tap()
const press = (page: Page, name: string | RegExp) => top(page).getByRole('button', { name }).first().tap()
const receiver = (page: Page) => top(page).getByRole('radio', { name: /糖糖妈妈/ })
/**
 * Kept to the dialog and to the exact name, so that 取消 can't be taken for 取消订单 on the page behind
 * it.
 */
const answer = (page: Page, name: string) =>
  page.getByRole('alertdialog').getByRole('button', { name, exact: true }).tap()

const all = { pageNo: 1, pageSize: 10 }

/** Picks a file, and waits until it has arrived. */
async function choose(page: Page, name: string, file: string) {
  const picker = page.getByRole('button', { name })
  await picker.waitFor()
  // Pages that lie inert beneath the current one are left out, or their files would be counted
  // too.
  const files = page.locator('#overlays, .page:not([inert])').getByRole('button', { name: '查看文件' })
  const before = await files.count()
  // The wait for the chooser has to start before the tap, or the event could be missed; awaiting
  // it before tapping would never end.
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), picker.tap()])
  await chooser.setFiles(`src/dev/sample/${file}`)
  await expect.poll(() => files.count()).toBe(before + 1)
}

it('an agent joins an influencer, sends them a sample and hands in the video', async () => {
  const { page, errors, close } = await app.phoneOf(partner)
  await page.goto('/pages_mine/distribution/index')
  await tap(page, '达人广场')
  await top(page).getByRole('article').filter({ hasText: '糖糖妈妈' }).getByText('查看详情').tap()
  await see(page, '***********')
  await press(page, '加入我的达人')
  await answer(page, '确认')
  await see(page, 'wx_tangtang_mom')
  await page.goBack()
  await see(page, '阿哲的小家')
  // The wait for 阿哲的小家 comes first, because a count of 0 would also hold for a list that isn't
  // drawn yet.
  expect(await top(page).getByText('糖糖妈妈').count()).toBe(0)

  await page.goto('/pages_mine/sendSample/index')
  await tap(page, '高山云雾绿茶 250g')
  await press(page, '寄送样品')
  await receiver(page).tap()
  await see(page, '编辑达人')
  await top(page).getByPlaceholder('请输入达人UID').fill('88012345')
  await top(page).getByPlaceholder('请输入收货人').fill('唐糖')
  await top(page).getByPlaceholder('请输入收货电话').fill('13900008888')
  await press(page, '所在地区')
  await page.getByRole('button', { name: '确定' }).tap()
  await top(page).getByPlaceholder('请填写详细收货地址信息。').fill('花园路1号')
  await press(page, '提交')

  // The first choice of this influencer led to the form for their details. Now the entry must
  // carry the receiver 唐糖, which shows that the form was saved.
  await receiver(page).filter({ hasText: '唐糖' }).tap()
  await press(page, '去寄样')
  await choose(page, '上传图片', 'wide.jpg')
  await page.getByRole('button', { name: /确定寄样/ }).tap()
  await see(page, '寄样订单')
  await press(page, '取消订单')
  // Here 取消 turns the cancelling down, so the order lives on for the steps below.
  await answer(page, '取消')

  const asked = { pageNo: 1, pageSize: 1, search: '糖糖妈妈', orderStatus: '', startTime: '', endTime: '' }
  const { result } = await app.backend.call(partner, 'GET /distribution/sample/getSampleOrderList', asked)
  // Each step is awaited before the next, as the order has to be approved before it ships and
  // shipped before it is received.
  for (const step of ['approve', 'ship', 'receive']) {
    await app.backend.operate(`POST influencers/samples/${result.records[0]!.order_no}/${step}`)
  }
  await top(page).getByPlaceholder('搜索').fill('糖糖妈妈')
  await press(page, '搜索')
  await press(page, '反馈工作')
  await choose(page, '上传视频', 'video.mp4')
  // The phone may drop the page while its user looks something up elsewhere.
  await page.reload()
  // The notice must first show and then go. Waiting only for hidden would pass at once if it had
  // not appeared yet. The video isn't picked again, so the feedback below rests on what was
  // restored.
  const restored = page.getByText('已恢复您上次填写的内容')
  await restored.waitFor()
  await restored.waitFor({ state: 'hidden' })
  await top(page).getByText('承诺该视频达人已授权').tap()
  await press(page, '确认反馈')
  await answer(page, '确定')
  await see(page, '已反馈')
  expect(errors).toEqual([])
  await close()
})

it('a paid sample is not offered for payment again, and files belong to the influencer they were picked for', async () => {
  const { page, errors, close } = await app.phoneOf(partner)
  const goods = { product_id: sampleIds.coffee, platform: 1 }
  const { result } = await app.backend.call(partner, 'GET /distribution/sample/getTalentList', {
    ...goods,
    pageNo: 1,
    pageSize: 1,
    search: '小鹿',
  })
  // The order page further down takes the influencer's id from its address, so it is looked up by
  // name beforehand.
  const friend = result.records[0]!

  await page.goto(`/pages_mine/distribution/selectionTalent?id=${goods.product_id}&platform=1&is_work_sample=1`)
  await top(page).getByRole('radio', { name: /小鹿/ }).tap()
  await press(page, '去寄样')
  let send = () => {}
  const held = new Promise<void>((resolve) => (send = resolve))
  await page.route('**/uploadQiNiu*', (route) => held.then(() => route.continue()))
  const [chooser] = await Promise.all([
    page.waitForEvent('filechooser'),
    page.getByRole('button', { name: '上传图片' }).tap(),
  ])
  await chooser.setFiles('src/dev/sample/wide.jpg')
  await page.getByText('上传中').waitFor()
  await page.goBack()
  await press(page, '去寄样')
  // The form has to be there before the count, so that 0 means that the unfinished upload isn't
  // shown in it, and not that nothing is drawn.
  await page.getByText('寄样方式').waitFor()
  expect(await page.getByText('上传中').count()).toBe(0)
  // Released only after the check, since a finished upload would take 上传中 away as well.
  send()

  await page.goto(`/pages_mine/distribution/myOrder?id=${goods.product_id}&platform=1&talent_id=${friend.id}`)
  await press(page, '提交订单')
  await page.getByRole('button', { name: '确认支付' }).tap()
  await see(page, '支付成功！')
  await page.goBack()
  // Going back from a successful payment must skip the order page, where the same sample could be
  // paid for again.
  await expect.poll(() => new URL(page.url()).pathname).not.toContain('myOrder')
  expect(errors).toEqual([])
  await close()
})

it('an agent shares a commission anew, hands out the link, and finds what it has earned', async () => {
  const { page, errors, close } = await app.phoneOf(partner)
  await page.goto('/pages_mine/attractInvestment/expert')
  await top(page).getByRole('article').filter({ hasText: '小布的衣柜' }).getByRole('button', { name: '查看更多' }).tap()
  // The pattern wants the whole name to be 1; a plain string would also match each button with a 1
  // somewhere in its name.
  await press(page, /^1$/)
  await see(page, /^驳回原因/)
  await press(page, '编辑比例')
  await top(page).getByLabel('商务提成').fill('5.5')
  await press(page, '提交')
  await see(page, '生成中')

  const { result: book } = await app.backend.call(partner, 'GET /distribution/query/page', {
    ...all,
    content: '小布的衣柜',
    product_id: '',
    type: 1,
  })
  // Two lookups lead to the link: the name gives the influencer's entry, and its id gives the
  // goods, whose first record carries the id that the operations need.
  const asked = { ...all, expert_id: book.records[0]!.id }
  const { result: goods } = await app.backend.call(partner, 'GET /distribution/goods/list', asked)
  const link = `POST influencers/links/${goods.records[0]!.id}`
  await app.backend.operate(`${link}/approve`, { link: 'https://example.com/new' })
  await app.backend.operate(`${link}/sale`, { order: 'ONE', amount: '1000' })

  await page.reload()
  await see(page, '5.5%')
  await press(page, '复制专属链接')
  await page.getByText('复制成功').waitFor()
  await page.goto('/pages_mine/distribution/singleton?dateType=0&platformIndex=2')
  // The sale of 1000 at the new rate of 5.5 % earns 1000 × 0.055 = 55.00.
  await see(page, '55.00')
  expect(errors).toEqual([])
  await close()
})
