import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { reviewRequests } from '../contract/tasks/reviews'
import { db } from '../backend/core/database'
import { sampleIds } from '../backend/seeds/influencerSquare'
import { taskIds } from '../backend/seeds/tasks'
import { newIntention } from '../backend/testing'
import { loseAnswer, people, top, useApp } from './app'

/** What the server knows wins over what a page remembers. */
const app = useApp()
const { merchant, newcomer, partner, talent } = people

const see = (page: Page, text: string | RegExp) => top(page).getByText(text).first().waitFor()
const press = (page: Page, name: string | RegExp) => top(page).getByRole('button', { name }).first().tap()
const field = (page: Page, label: string) => top(page).getByRole('textbox', { name: label })
const answer = (page: Page, name: string) =>
  page.getByRole('alertdialog').getByRole('button', { name, exact: true }).tap()

async function choose(page: Page, name: string, file = 'wide.jpg') {
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), page.getByRole('button', { name }).tap()])
  await chooser.setFiles(`src/dev/sample/${file}`)
}

it('the kind of a merchant’s entry and its fee are the server’s, whatever was tapped before the page was lost', async () => {
  const { page, errors, close } = await app.phoneOf(newcomer)
  await app.backend.call(newcomer, 'GET /sys/sms', { mobile: newcomer.phone, smsmode: 3 })
  const { code } = (await app.backend.operate(`GET sms/${newcomer.phone}`)) as { code: string }
  await app.backend.call(newcomer, 'POST /task/public/checkSmscode', { phone: newcomer.phone, smsmode: code })
  const papers = { id_number_front_url: '/files/front.jpg', id_number_contrary_url: '/files/back.jpg' }
  const person = { ...papers, entry_type: 0, name: '赵小满', contact_number: newcomer.phone }
  const entry = { ...person, id_number: '410105199403160012' }
  expect(await app.backend.call(newcomer, 'POST /task/merchant/info/saveOrUpdate', entry)).toMatchObject({ code: 200 })

  const wizard = '/pages_task/registrationProcess/settledMerchant'
  await page.goto(`${wizard}?status=1&state=0`)
  await see(page, '￥100')
  await press(page, '身份入驻')
  await top(page).getByRole('radio', { name: '企业入驻' }).tap()
  await see(page, '200元入驻认证费用')
  await page.reload()
  await see(page, '个人商家支付入驻费用：')
  await see(page, '￥100')

  // A rejected person looks at the other kind, and then corrects their own papers.
  db.update('merchants', newcomer.id, { state: 1, is_fee_due: 0, remark: '头像面模糊' })
  await page.goto(`${wizard}?status=1&state=1`)
  await top(page).getByRole('radio', { name: '企业入驻' }).tap()
  await top(page).getByRole('radio', { name: '个人入驻' }).tap()
  await press(page, '下一步')
  await expect.poll(() => field(page, '姓名').inputValue()).toBe('赵小满')
  await press(page, '身份入驻')
  await top(page).getByRole('radio', { name: '企业入驻' }).tap()
  await page.goto(`${wizard}?status=0&state=1&entry_type=0&completeIndex=1`)
  await expect.poll(() => field(page, '姓名').inputValue()).toBe('赵小满')
  expect(errors).toEqual([])
  await close()
})

it('a merchant’s new introduction is kept until it is saved, and stands after the next change on the page', async () => {
  const { page, errors, close } = await app.phoneOf(merchant)
  const path = '/pages_task/missionCenterHome/businessInfo'
  await page.goto(path)
  await top(page).locator('.row', { hasText: '简介' }).first().getByRole('button').tap()
  await field(page, '请输入简介').fill('只推荐用过的')
  await page.context().setOffline(true)
  await top(page).getByText('经营信息').tap()
  await see(page, '还没有保存')
  await page.context().setOffline(false)
  await page.goto(path)
  await press(page, '保存')
  await page.getByText('修改简介成功').waitFor()
  await choose(page, '点击更换头像')
  await page.getByText('修改头像成功').waitFor()
  expect(await top(page).getByText('只推荐用过的').count()).toBe(1)
  expect(errors).toEqual([])
  await close()
})

it('a sample, a join and a purchase whose answer got lost happen once, and are told as done', async () => {
  const { page, errors, close } = await app.phoneOf(partner)
  const goods = sampleIds.coffee
  const orders = async () => {
    const all = { pageNo: 1, pageSize: 100, search: '', orderStatus: '', startTime: '', endTime: '' }
    return (await app.backend.call(partner, 'GET /distribution/sample/getSampleOrderList', all)).result.total
  }
  const before = await orders()
  async function ask() {
    await page.goto(`/pages_mine/distribution/selectionTalent?id=${goods}&platform=1&is_work_sample=1`)
    await top(page).getByRole('radio', { name: /小鹿/ }).tap()
    await press(page, '去寄样')
    await choose(page, '上传图片')
    await expect.poll(() => page.locator('#overlays').getByRole('button', { name: '查看文件' }).count()).toBe(3)
    await page.getByRole('button', { name: /确定寄样/ }).tap()
  }
  // The phone closes the app before the line is back, and the picture goes up again.
  await page.route('**/distribution/free/sample*', async (route) => {
    await route.fetch()
    await route.abort()
  })
  await ask()
  await page.getByText('没有网络了').waitFor()
  await page.goto('about:blank')
  await page.unrouteAll({ behavior: 'ignoreErrors' })
  await ask()
  await see(page, '寄样订单')
  expect(await orders()).toBe(before + 1)

  // The day's last chance.
  const used = (await app.backend.call(partner, 'GET /distribution/experts/num')).result
  await app.backend.operate(`POST influencers/agents/${partner.phone}`, { joins: used + 1 })
  const { id } = db.one<{ id: string }>("SELECT id FROM expert_profiles WHERE talent_nickname = '糖糖妈妈'")!
  await page.goto(`/pages_mine/sendSample/talentSquareDetail?id=${id}&pagesType=达人广场`)
  await loseAnswer(page, '**/distribution/join/talent*')
  await press(page, '加入我的达人')
  await answer(page, '确认')
  await page.getByText('已添加').waitFor()
  await see(page, 'wx_tangtang_mom')

  const friends = { product_id: goods, platform: 1, pageNo: 1, pageSize: 1, search: '小鹿' }
  const { result } = await app.backend.call(partner, 'GET /distribution/sample/getTalentList', friends)
  await page.goto('/pages_mine/sendSample/index')
  await page.goto(`/pages_mine/distribution/myOrder?id=${goods}&platform=1&talent_id=${result.records[0]!.id}`)
  await press(page, '提交订单')
  await page.getByRole('button', { name: '确认支付' }).tap()
  await see(page, '支付成功！')
  await page.reload()
  await see(page, '支付成功！')
  await page.goBack()
  await expect.poll(() => new URL(page.url()).pathname).not.toContain('myOrder')
  expect(errors).toEqual([])
  await close()
})

it('a dialog about work that has moved on closes with a word, and offers no old amount', async () => {
  const { page, errors, close } = await app.phoneOf(merchant)
  const work = db.one<{ id: string; task_id: string }>(
    "SELECT takes.id, task_id FROM takes JOIN tasks ON tasks.id = task_id WHERE status = 30 AND task_title = '老街茶点试吃'",
  )!
  await page.goto(`/pages_task/missionCenterHome/newTasksDetail?id=${work.task_id}&currentIndex=0`)
  await top(page).getByRole('tab', { name: '全部' }).tap()
  await press(page, /^立即结算/)
  const confirm = page.getByRole('dialog').getByRole('button', { name: '确定', exact: true })
  await confirm.waitFor()
  // On another phone.
  const paid = {
    taskId: work.task_id,
    feedbackId: work.id,
    status: reviewRequests.settle,
    income: '10.00',
    settledBefore: 0,
  }
  expect(
    await app.backend.call(merchant, 'GET /merchant/tasks/changeTaskFeedBackStatus', {
      ...paid,
      intention_key: newIntention(),
    }),
  ).toMatchObject({ success: true })
  await confirm.tap()
  await page.getByText('内容刚刚有更新').waitFor()
  await confirm.waitFor({ state: 'hidden' })
  expect(errors).toEqual([])
  await close()
})

it('a merchant hears that an application is accepted, though the first answer got lost', async () => {
  const { page, errors, close } = await app.phoneOf(merchant)
  const waiting = () =>
    db.one<{ count: number }>('SELECT count(*) AS count FROM takes WHERE status = 0 AND task_id = ?', taskIds.visit)!
      .count
  const before = waiting()
  await page.goto(`/pages_task/missionCenterHome/newTasksDetail?id=${taskIds.visit}`)
  await top(page).getByRole('tab', { name: '待审核' }).tap()
  await loseAnswer(page, '**/changeTaskFeedBackStatus*')
  await top(page).getByRole('button', { name: '通过', exact: true }).first().tap()
  await page.getByText('操作成功').waitFor()
  expect(waiting()).toBe(before - 1)
  expect(errors).toEqual([])
  await close()
})

it('a phone that is a day behind can have today’s red packet', async () => {
  await app.backend.operate('POST clock', { advance: '24h' })
  const { page, errors, close } = await app.phoneOf(partner)
  await page.goto('/pages/tabBar/components/dailyTasks/index')
  await press(page, '立即签到')
  await page.getByText('已转入余额').waitFor()
  await page.getByRole('button', { name: '我知道了' }).tap()
  await see(page, '已签到')
  expect(errors).toEqual([])
  await close()
})

it('what is read on a paper late never replaces a name that was corrected, whatever was picked since', async () => {
  const { page, errors, close } = await app.phoneOf(talent)
  await page.goto('/pages_task/registrationProcess/settledMerchant?status=1&state=-1')
  await press(page, '下一步')
  let read = () => {}
  const held = new Promise<void>((resolve) => (read = resolve))
  await page.route('**/imageIdentify/**', (route) => held.then(() => route.continue()))
  await choose(page, '上传您的身份证头像面')
  await see(page, '已上传')
  await field(page, '姓名').fill('林小晓')
  await choose(page, '上传您的身份证国徽面')
  await top(page).getByText('已上传').nth(1).waitFor()
  const answered = page.waitForResponse(/imageIdentify/)
  read()
  await answered
  await expect.poll(() => field(page, '身份证号').inputValue()).not.toBe('')
  expect(await field(page, '姓名').inputValue()).toBe('林小晓')
  expect(errors).toEqual([])
  await close()
})

it('what became of a lost answer is looked up once the line is back, and not done again', async () => {
  const { page, errors, close } = await app.phoneOf(partner)
  /** The server gets it, and then nothing reaches the phone. */
  const loseLine = (address: string) =>
    page.route(
      address,
      async (route) => {
        await route.fetch()
        await page.context().setOffline(true)
        await route.abort()
      },
      { times: 1 },
    )
  const away = () => page.getByText('没有网络了').first().waitFor()

  await page.goto('/pages_mine/cash-withdrawal/addBankCard')
  await page.getByPlaceholder('请输入支行信息').fill('郑州支行')
  await page.getByPlaceholder('请输入银行卡号').fill('6214850102030407')
  await page.getByPlaceholder('请输入绑定手机号').fill(partner.phone)
  await page.getByPlaceholder('请输入开户地').fill('郑州')
  await loseLine('**/application/add*')
  await press(page, '保存')
  await away()
  await page.context().setOffline(false)
  await page.getByText('保存成功').waitFor()
  const cards = await app.backend.call(partner, 'POST /application/pageList', { code: 'YXKGL' })
  expect(cards.result.total).toBe(1)

  // Nobody hears of a weak line that is back: the next tap finds out.
  await page.goto(`/pages_mine/school/schoolDetails?id=${db.one<{ id: string }>('SELECT id FROM courses LIMIT 1')!.id}`)
  const heart = top(page).getByRole('button', { name: '点赞' })
  await expect.poll(() => heart.getAttribute('aria-pressed')).toBe('false')
  await page.route('**/coursesInfo*', (route) => route.abort())
  await loseAnswer(page, '**/isLikeClick*')
  await heart.tap()
  await away()
  await page.unroute('**/coursesInfo*')
  await heart.tap()
  await expect.poll(() => heart.getAttribute('aria-pressed')).toBe('true')
  expect(db.all('SELECT * FROM course_likes WHERE user_id = ?', partner.id)).toHaveLength(1)
  expect(errors).toEqual([])
  await close()
})
