/*
 * Drives the app as somebody would who uses a keyboard or a screen reader: controls are found by
 * role and accessible name, focused and pressed with keys. The first test goes from registration
 * to the withdrawal of pay, and calls the back end directly for what other people do meanwhile.
 * The second follows the focus into questions and back out of them. The last measures the main
 * pages on a narrow screen and looks for controls without a name.
 */
import type { Page } from 'playwright-core'
import { expect, it } from 'vitest'
import { takeStates } from '../contract/tasks/takes'
import { db } from '../backend/core/database'
import { earn } from '../backend/core/movements'
import { userByPhone } from '../backend/records/people/users'
import { arrive, people, see, top, useApp } from './app'

const app = useApp()
const messages = '/pages/tabBar/message/index'

type Role = 'button' | 'checkbox' | 'option' | 'textbox'
/**
 * A string matches any part of the accessible name, so several controls can fit. The last one in
 * the document is taken.
 */
const control = (page: Page, role: Role, name: string | RegExp) => page.getByRole(role, { name }).last()
/**
 * Polled, because the focus may arrive only some time after the step that moves it.
 */
const hasFocus = (page: Page, role: Role, name: string | RegExp) =>
  expect.poll(() => control(page, role, name).evaluate((element) => element === document.activeElement)).toBe(true)

/** By its role and name, with the keyboard. What lies below a question takes no focus. */
async function press(page: Page, name: string | RegExp, role: Role = 'button') {
  // A disabled button takes no focus, so this waits until the control can be used.
  await expect.poll(() => control(page, role, name).isEnabled()).toBe(true)
  await control(page, role, name).focus()
  // If something on top keeps the control from taking focus, the test fails here, before the key
  // goes to another element.
  await hasFocus(page, role, name)
  // Space is the key that ticks a checkbox; Enter is for buttons and options.
  await page.keyboard.press(role === 'checkbox' ? 'Space' : 'Enter')
}
const fill = (page: Page, name: string | RegExp, text: string) => control(page, 'textbox', name).fill(text)

it('whoever sees nothing registers, applies for work, hands it in and withdraws the pay', async () => {
  const { page, errors, close } = await app.newPhone()
  const phone = '13900000007'
  await page.goto('/')
  await press(page, '立即体验')
  await press(page, /登录/)
  await press(page, '密码登录')
  await press(page, '注册')
  await fill(page, '手机号', phone)
  await press(page, '获取验证码')
  await see(page, /秒后发送/)
  // Read only after the countdown has appeared, when the code has been asked for.
  const { code } = (await app.backend.operate(`GET sms/${phone}`)) as { code: string }
  await fill(page, '验证码', code)
  await press(page, /我已阅读/, 'checkbox')
  await press(page, '登录')
  await arrive(page, messages)

  await press(page, '找工作')
  await press(page, '新店下午茶体验')
  await press(page, '立即报名')
  await press(page, '确认')
  await page.getByText('请先创建对应简历').waitFor()
  await press(page, '确认')
  await fill(page, '姓名', '王芳')
  await press(page, /^可工作时间/)
  // Two steps down from 18时 pass 19时 and reach 20时, which the button then shows as the end of
  // 09:00 - 20:00. The start is left as it was offered.
  await control(page, 'option', '18时').focus()
  for (const hour of ['19时', '20时']) {
    await page.keyboard.press('ArrowDown')
    await hasFocus(page, 'option', hour)
  }
  await press(page, '确定')
  await control(page, 'button', '可工作时间 09:00 - 20:00').waitFor()
  await press(page, '保存')
  await control(page, 'button', '取消报名').waitFor()

  const { id } = userByPhone(phone)!
  const [take] = db.all('SELECT id, task_id FROM takes WHERE user_id = ?', id) as { id: string; task_id: string }[]
  // The merchant's consent goes straight to the back end. It needs the id of the application,
  // which is taken from the database by the user who has just registered.
  const accepted = { taskId: take!.task_id, feedbackId: take!.id, status: takeStates.accepted }
  await app.backend.call(people.merchant, 'GET /merchant/tasks/changeTaskFeedBackStatus', accepted)
  await press(page, '返回')
  await press(page, '我的工作')
  await press(page, '新店下午茶体验')
  await fill(page, '第2步', '茶香点心都好')
  await press(page, '上传文件')
  // The wait for the file chooser begins together with the press, since an event that fires before
  // anyone listens is missed.
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), press(page, '图片')])
  await chooser.setFiles('src/dev/sample/wide.jpg')
  await control(page, 'button', '查看文件').waitFor()
  await press(page, '提交')
  await press(page, '确认')
  await see(page, '上传成功')

  // 60_00 cents are the 60 yuan that are typed as the amount further down.
  earn({ key: 'afternoon tea', cents: 60_00, user: id, by: 'service' })
  await page.goto(messages)
  await press(page, '我的')
  await press(page, '去提现')
  await fill(page, '提现金额', '60')
  await press(page, '提现')
  await press(page, '确认')
  await fill(page, '姓名', '王芳')
  await fill(page, /^身份证号/, '410102199203150021')
  await fill(page, '确认身份证号', '410102199203150021')
  await press(page, '保存')
  await page.getByText('保存成功').waitFor()
  await press(page, '支付宝未绑定')
  await press(page, '同意')
  await control(page, 'button', '支付宝未绑定').waitFor({ state: 'detached' })
  // The earlier attempt led to the form for name and identity number. With that saved and the
  // payment account bound, the withdrawal is asked for again.
  await press(page, '提现')
  await press(page, '立即提现')
  await page.getByRole('dialog', { name: '恭喜您' }).waitFor()
  expect(errors).toEqual([])
  await close()
})

it('a question is alone in reach and gives the focus back, and pages are told of by their title', async () => {
  const { page, errors, close } = await app.phoneOf(people.talent)
  // Gives the label of whatever has the focus, which shows that a page or a question took it on
  // opening.
  const focused = () => page.evaluate(() => document.activeElement?.getAttribute('aria-label'))
  await page.goto('/pages_mine/user/setting')
  await expect.poll(focused).toBe('设置')
  await press(page, '退出登录')
  await expect.poll(focused).toBe('是否确认退出当前账号？')
  // Collects whether the focus was inside a page or the tab bar after each of six Tabs. A set
  // holds each value once, so exactly [false] means that it never got there.
  const reached = new Set<boolean>()
  for (let step = 0; step < 6; step++) {
    await page.keyboard.press('Tab')
    reached.add(await page.evaluate(() => !!document.activeElement?.closest('.page, .tabs')))
  }
  expect([...reached]).toEqual([false])
  await press(page, '取消')
  await hasFocus(page, 'button', '退出登录')
  // Focus that came back must also be visible, as an outline around the button.
  expect(await page.evaluate(() => getComputedStyle(document.activeElement!).outlineStyle)).toBe('solid')

  await press(page, '黑名单')
  await expect.poll(focused).toBe('黑名单')
  expect(await page.title()).toBe('黑名单')
  await page.goBack()
  await hasFocus(page, 'button', '黑名单')

  // This one is locked for as long as it asks.
  await page.goto('/pages_dodadev/myTasks/mySpecimen')
  await press(page, '取消订单')
  await press(page, '取消')
  await hasFocus(page, 'button', '取消订单')
  expect(errors).toEqual([])
  await close()
})

const mainPages = [
  messages,
  '/pages/tabBar/homeIndex',
  '/pages/tabBar/mineIndex',
  '/pages_dodadev/myTasks/index',
  '/pages_savemoney/mall/product/shoppingCart',
]
/**
 * Matches lines of an aria snapshot in which the role is followed by no quoted name: `- button
 * [disabled]:` matches, `- button "保存"` doesn't. With the g flag, `match` gives null when there is
 * no such line.
 */
const nameless = /^ *- (button|checkbox|link|spinbutton|textbox)( \[.*\])?:?$/gm

it('on a phone that shows everything larger, letters are larger, nothing is cut off, and each control has a name', async () => {
  const { page, close } = await app.phoneOf(people.talent, { viewport: { width: 300, height: 650 } })
  for (const path of mainPages) {
    await page.goto(path, { waitUntil: 'networkidle' })
    // The overflow is the scroll width less the visible width, taken once as drawn and once after
    // the letters grow. The font size is read before that change.
    const { size, beyond } = await top(page).evaluate((section) => {
      const size = parseFloat(getComputedStyle(section).fontSize)
      const beyond = () => section.scrollWidth - section.clientWidth
      const asDrawn = beyond()
      // As phones do for whoever has set them to larger letters.
      document.documentElement.style.setProperty('-webkit-text-size-adjust', '160%')
      return { size, beyond: [asDrawn, beyond()] }
    })
    const unnamed = (await top(page).ariaSnapshot()).match(nameless)
    // The path stands on both sides so that a failure tells which page it was.
    expect({ path, size, beyond, unnamed }).toEqual({ path, size: 14, beyond: [0, 0], unnamed: null })
  }
  await close()
})
