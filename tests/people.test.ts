/*
 * Plays through what people do with their own accounts: membership, profile, invitations,
 * relations to merchants, and feedback. The tests act through the screens and use backend calls to
 * prepare data, to play the part of others and to check what was stored. Where a form refuses
 * incomplete input, the refusal comes first and the completed form is sent from the same page.
 */
import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { playedWork } from '../backend/testing/playedWork'
import { taskTypes } from '../contract/tasks/tasks'
import { people, see, top, useApp } from './app'

const app = useApp()

/**
 * Text has to match the whole name, while a pattern may match part of it, which helps with buttons
 * whose label also holds a price or a status.
 */
const tap = (page: Page, name: string | RegExp) =>
  top(page)
    .getByRole('button', { name, exact: typeof name === 'string' })
    .first()
    .tap()
const confirm = (page: Page, name = '确认') => page.getByRole('alertdialog').getByRole('button', { name }).tap()

it('a merchant buys a membership and sees the new end date', async () => {
  const { page, errors, close } = await app.phoneOf(people.merchant)
  await page.goto('/pages_task/missionCenterHome/index')
  await tap(page, '续费会员')
  // Read before the payment, so both expected dates count from the old end of the membership.
  const { result } = await app.backend.call(people.merchant, 'POST /task/merchant/info', { id: people.merchant.id })
  // Works on the day alone: a date without a time is parsed as UTC and printed as UTC, so the
  // machine's time zone cannot shift it. end(0) is the stored day itself, and end(93) is the day
  // after the purchase has been added.
  const end = (days: number) =>
    new Date(Date.parse(result.end_time!.slice(0, 10)) + days * 86_400_000).toISOString().slice(0, 10)
  await see(page, `有效期至：${end(0)}`)
  await top(page).getByRole('radio', { name: /季卡/ }).tap()
  // Without the agreement ticked, paying stops at a message, and the page stays usable for the
  // second attempt.
  await tap(page, /续费并支付 ￥198.00/)
  await page.getByText('请确认协议后再支付').waitFor()
  await top(page).getByRole('checkbox').check()
  await tap(page, /续费并支付/)
  await page.getByRole('dialog').getByRole('button', { name: '确认' }).tap()
  await page.getByRole('button', { name: '确认支付' }).tap()
  await see(page, '支付成功')
  await tap(page, /^完成/)
  await see(page, `有效期至：${end(93)}`)
  expect(errors).toEqual([])
  await close()
})

it('a user binds WeChat, is known by the name there, and tells more about themselves', async () => {
  // The position is fixed and its use allowed beforehand, so no permission prompt gets in the way
  // and the place found is always the same.
  const { page, errors, close } = await app.phoneOf(people.newcomer, {
    permissions: ['geolocation'],
    geolocation: { longitude: 113.7, latitude: 34.7 },
  })
  await page.goto('/pages_mine/accountSecurity/index')
  await tap(page, /微信账号绑定/)
  await page.getByRole('textbox').last().fill('小满同学')
  await page
    .getByRole('button', { name: /同意|允许|确认/ })
    .last()
    .tap()
  await page.getByText('授权成功！').waitFor()
  await see(page, '已绑定')

  await page.goto('/pages_mine/personalInformation/personalInformationDetails?titleNav=我的信息')
  const field = (name: string) => top(page).getByRole('textbox', { name })
  // The fields are filled once the profile has been loaded, so the value is polled and not read at
  // once.
  await expect.poll(() => field('昵称').inputValue()).toBe('小满同学')
  await tap(page, '重新获取')
  await see(page, '郑州市')
  await field('爱好').fill('摄影')
  await field('昵称').fill('')
  await tap(page, '保存')
  await see(page, '昵称不能为空！')
  await field('昵称').fill('小满')
  await tap(page, '保存')
  await page.getByText('保存成功！').waitFor()
  const { result } = await app.backend.call(people.newcomer, 'GET /user/getStaff')
  // The two names are kept apart: changing the nickname to 小满 leaves the WeChat name at 小满同学.
  expect(result).toMatchObject({ name: '小满', region: '郑州市', hobby: '摄影', wechat_account_name: '小满同学' })

  // On another phone the page is open still: of what it shows it saves what was changed there.
  await page.goto('/pages_mine/personalInformation/personalInformationDetails')
  await expect.poll(() => field('爱好').inputValue()).toBe('摄影')
  // The name changes in the backend after the page has loaded 小满. The page then saves a new hobby,
  // and if it sent all its fields, the old name would come back with it.
  await app.backend.call(people.newcomer, 'POST /sys/user/appEdit', { realname: '小满满' })
  await field('爱好').fill('旅行')
  await tap(page, '保存')
  await page.getByText('保存成功！').waitFor()
  const { result: now } = await app.backend.call(people.newcomer, 'GET /user/getStaff')
  expect(now).toMatchObject({ name: '小满满', hobby: '旅行' })
  expect(errors).toEqual([])
  await close()
})

it('whoever follows the link of somebody who is paid for it counts, also when they register later', async () => {
  const phone = '13900000077'
  const work = playedWork(() => app.backend)
  // The work, the résumé and the acceptance are prepared through the backend, because the page
  // address needs the ids that result.
  const taskId = await work.publish({
    task_type: taskTypes.invitation,
    do_you_want_to_invite_tasks: 1,
    share_link: '[{"src":"www.example.com/join"}]',
  })
  await work.saveResume(people.agent)
  const feedbackId = await work.accepted(people.agent, taskId)
  const { page, errors, close } = await app.phoneOf(people.agent)
  // Stands for WeChat, which gets the card.
  await page.addInitScript(() => {
    // An init script runs at the start of pages loaded from here on, so it has to be set before
    // the goto. Local storage is where the test can pick up the shared address.
    navigator.share = async (card) => localStorage.setItem('shared', card!.url!)
  })
  await page.goto(`/pages_dodadev/myTasks/detailsnew?feedbackId=${feedbackId}&taskId=${taskId}`)
  await tap(page, '微信')
  // Waits until the address has been stored and gives a handle to it, whose value is read below.
  const link = await page.waitForFunction(() => localStorage.getItem('shared'))

  const guest = await app.newPhone()
  await guest.page.goto((await link.jsonValue())!)
  await top(guest.page).getByPlaceholder('请输入手机号').waitFor()
  // They look around first, and come back by themselves.
  await guest.page.goto('/pages_mine/login/first')
  await guest.page.goto('/pages_mine/login/register')
  await top(guest.page).getByPlaceholder('请输入手机号').fill(phone)
  await tap(guest.page, '获取验证码')
  await see(guest.page, /秒后发送/)
  // The code is fetched from the backend in place of a text message, once the countdown shows that
  // it was requested.
  const { code } = (await app.backend.operate(`GET sms/${phone}`)) as { code: string }
  await top(guest.page).getByPlaceholder('请输入验证码').fill(code)
  await tap(guest.page, '登录')
  await guest.page.getByRole('button', { name: '同意并登录' }).tap()
  await top(guest.page).and(guest.page.locator('[data-path="/pages/tabBar/message/index"]')).waitFor()

  await page.goto('/pages_mine/myfans/index?pagesIndex=1')
  await see(page, '我的好友（1）')
  await see(page, '通过我的邀请加入')
  // The guest has opened the registration page more than once, yet the invitation counts as one.
  expect((await work.read(people.agent, feedbackId)).invite_num).toBe(1)
  expect([...errors, ...guest.errors]).toEqual([])
  await Promise.all([close(), guest.close()])
})

it('a talent pins, leaves and blocks a merchant, and takes that back', async () => {
  const { page, errors, close } = await app.phoneOf(people.talent)
  await page.goto('/pages_mine/myfans/index')
  // The exact match matters here, since 置顶 is also part of 取消置顶.
  await tap(page, '置顶')
  await tap(page, '取消置顶')
  await tap(page, '互相关注')
  await confirm(page)
  await see(page, '我的关注（0）')
  await page.goto(`/pages_mine/merchant/merchantInformation?id=${people.merchant.id}`)
  await tap(page, '拉黑')
  await see(page, '取消拉黑')
  await page.goto('/pages_mine/blacklist/blacklist')
  await see(page, '我的黑名单（1）')
  await tap(page, '取消黑名单')
  await see(page, '我的黑名单（0）')
  expect(errors).toEqual([])
  await close()
})

it('feedback is sent once it says something, and its answer is read', async () => {
  const { page, errors, close } = await app.phoneOf(people.partner)
  await page.goto('/pages_mine/aboutUs/problemIndex')
  await see(page, '微信号：TarvoHR2026')
  await tap(page, '意见反馈')
  await tap(page, '页面问题')
  await tap(page, '提交')
  await see(page, '请填写反馈内容！')
  await top(page).getByPlaceholder('请详细描述您的问题或建议').fill('邀请码复制后少一位')
  await tap(page, '提交')
  await see(page, '反馈内容：邀请码复制后少一位')
  // The reply is given behind the page's back, so the reload is needed before it can be read.
  await app.backend.operate(`POST feedback/${people.partner.phone}`, { reply: '已修复，谢谢！' })
  await page.reload()
  await tap(page, /页面问题/)
  await see(page, '已修复，谢谢！')
  expect(errors).toEqual([])
  await close()
})
