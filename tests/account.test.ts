/*
 * Takes accounts through a change of password, a forgotten password, a new phone number and
 * closure, and checks both what the page says and what the back end has kept. Much of it is about
 * answers that come late, get lost or never come, where page and server know different things for
 * a while. Each test opens a phone of its own, but all of them share one back end and its clock,
 * so what a test changes for a person stays changed for those after it.
 */
import type { Page, Route } from 'playwright-core'
import { expect, it } from 'vitest'
import { topUp } from '../backend/core/movements'
import { createUser, userByPhone } from '../backend/records/people/users'
import { arrive, loseAnswer, people, top, useApp } from './app'

const app = useApp()

const type = (page: Page, placeholder: string, text: string) => top(page).getByPlaceholder(placeholder).fill(text)
const tap = (page: Page, name: string) => top(page).getByRole('button', { name, exact: true }).click()
const confirm = (page: Page) => page.getByRole('alertdialog').getByRole('button', { name: '确认' }).click()

const settings = '/pages_mine/user/setting'
const landing = '/pages_mine/login/first'
const messages = '/pages/tabBar/message/index'

/** Asks for a code and types what the phone receives. */
async function typeCode(page: Page, phone: string, ask = '发送验证码') {
  // Moves the back end's clock on, so that codes asked for in a row lie more than a minute apart.
  await app.backend.operate('POST clock', { advance: '61s' })
  // The listener is set before the tap, and the code is read only once the answer is complete.
  // Read any sooner, it could be the code of an earlier request.
  const sent = page.waitForResponse((answer) => answer.url().includes('/sys/sms'))
  await tap(page, ask)
  await (await sent).finished()
  await type(page, '请输入验证码', (await app.backend.operate(`GET sms/${phone}`)).code as string)
}

/** All that comes before the account is closed. */
async function proveToLeave(page: Page, phone: string) {
  // Stops short of the last tap on 注销, so that each test can first arrange how that request will
  // fare.
  await page.goto(settings)
  await tap(page, '注销账号')
  await top(page).getByRole('checkbox').check()
  await tap(page, '同意')
  await confirm(page)
  await typeCode(page, phone)
}

async function signIn(page: Page, phone: string, password: string) {
  await page.goto('/pages_mine/login/register?type=other_phone&status=password')
  await type(page, '请输入账号', phone)
  await type(page, '请输入密码', password)
  await top(page).getByRole('checkbox').check()
  await tap(page, '登录')
}

it('changes the password, and signs out whether or not the server answers', async () => {
  const { phone } = people.talent
  const { page, errors, close } = await app.phoneOf(people.talent)
  await page.goto(settings)
  await tap(page, '设置密码')
  await typeCode(page, phone)
  await tap(page, '下一步')
  await type(page, '请输入密码', 'Morning-2026')
  // Differs from the first entry only in its capital letter, which has to be enough to refuse it.
  await type(page, '密码需要与第一次输入密码相同', 'morning-2026')
  await tap(page, '下一步')
  await page.getByText('两次密码不一致！').waitFor()
  await type(page, '密码需要与第一次输入密码相同', 'Morning-2026')
  await tap(page, '下一步')
  await arrive(page, settings)

  // The server leaves the sign-out unanswered, and the page must reach the landing page all the
  // same.
  await app.backend.operate('POST fault', { path: '/sys/logout', answer: 'none' })
  await tap(page, '退出登录')
  await confirm(page)
  await arrive(page, landing)
  // The password from before the change must be refused before the new one is tried.
  await signIn(page, phone, 'Tarvo2026')
  await page.getByText('账号或密码错误。').waitFor()
  await signIn(page, phone, 'Morning-2026')
  await arrive(page, messages)

  // The shortcut without a code is for passwords that the user has not chosen.
  await page.goto('/pages_mine/accountSecurity/setPassword?verifyState=1')
  await type(page, '请输入密码', 'Evening-2026')
  await type(page, '密码需要与第一次输入密码相同', 'Evening-2026')
  await tap(page, '下一步')
  // The new password was typed before the code was asked for. Nothing is typed again afterwards,
  // so the page has to keep it through that step.
  await typeCode(page, phone)
  await tap(page, '下一步')
  await tap(page, '下一步')
  await page.getByText('密码设置成功！').waitFor()
  expect(errors).toEqual([])
  await close()
})

it('gives back an account whose password was forgotten', async () => {
  const { phone } = people.merchant
  const { page, errors, close } = await app.newPhone()
  await page.goto('/pages_mine/user/forgotPassword')
  await type(page, '请输入手机号', phone)
  await typeCode(page, phone, '获取验证码')
  // Five letters, fewer than the eight that the message demands.
  await type(page, '请输入新密码', 'short')
  await tap(page, '重置密码')
  await page.getByText('密码至少需要8位。').waitFor()
  await type(page, '请输入新密码', 'Morning-2026')
  await tap(page, '重置密码')
  await arrive(page, '/pages_mine/login/login')
  await signIn(page, phone, 'Morning-2026')
  await arrive(page, messages)
  expect(errors).toEqual([])
  await close()
})

it('moves to another number, clears the cache and closes the account', async () => {
  const newNumber = '13912345678'
  const { page, errors, close } = await app.phoneOf(people.newcomer)
  await page.goto(settings)
  await top(page).getByText('修改手机号').click()
  await typeCode(page, people.newcomer.phone)
  await tap(page, '下一步')
  await type(page, '请输入新手机号', newNumber)
  await typeCode(page, newNumber)
  // The number is bound, and nobody hears of it: whoever tries again isn't told that it belongs to somebody.
  const lose = async (route: Route) => (await route.fetch()) && route.abort()
  await page.route(/bindPhone/, lose, { times: 2 })
  await tap(page, '下一步')
  await page.getByText('没有网络了！').waitFor()
  await tap(page, '下一步')
  await page.getByText('修改成功').waitFor()
  await arrive(page, landing)
  // Changing the number has ended the session, and the same password now belongs to the new
  // number.
  await signIn(page, newNumber, 'Tarvo2026')
  await arrive(page, messages)

  await page.goto(settings)
  await top(page).getByText('清理缓存').click()
  await confirm(page)
  await arrive(page, landing)
  await signIn(page, newNumber, 'Tarvo2026')
  await arrive(page, messages)

  await page.goto(settings)
  // The number is shown with its first three and last four digits, the middle four hidden.
  await top(page).getByText('139****5678').waitFor()
  await tap(page, '注销账号')
  // Tapped without the tick on purpose: the page has to ask for consent before it goes on.
  await tap(page, '同意')
  await page.getByText('请阅读并同意 用户协议 和 APP隐私协议').waitFor()
  await top(page).getByRole('checkbox').check()
  await tap(page, '同意')
  await confirm(page)
  await typeCode(page, newNumber)
  await tap(page, '注销')
  await page.getByText('账号已注销！').waitFor()
  await arrive(page, landing)
  await signIn(page, newNumber, 'Tarvo2026')
  // A closed account is answered like a wrong password.
  await page.getByText('账号或密码错误。').waitFor()
  expect(errors).toEqual([])
  await close()
})

it('an account stays when its owner turns back, and is closed by taps alone', async () => {
  const phone = '13900000093'
  createUser({ phone, realname: '要走的人', staff: {} })
  const { id } = userByPhone(phone)!
  const { page, errors, close } = await app.phoneOf({ id, phone })
  async function ask() {
    await proveToLeave(page, phone)
    await tap(page, '注销')
  }
  const isThere = () => !!userByPhone(phone)

  // The promise runs its executor at once, so `answer` is already the real `resolve` when the
  // route below begins to wait for it.
  let answer = () => {}
  const slow = new Promise<void>((resolve) => (answer = resolve))
  await page.route('**/user/logout/record*', (route) => slow.then(() => route.continue()), { times: 1 })
  // Both waits are set up before `ask`, which sends the request they look for.
  const asked = page.waitForRequest(/logout\/record/)
  const recorded = page.waitForResponse(/logout\/record/)
  await ask()
  await asked
  // The owner leaves while the first request is still held. Its answer is released afterwards, and
  // the short pause gives a closure that wrongly followed time to show.
  await page.goBack()
  answer()
  await recorded
  await page.waitForTimeout(300)
  expect(isThere()).toBe(true)

  // This closure never reaches the server. Going offline and online again must not send it a
  // second time without a tap.
  await page.route('**/user/cancellation*', (route) => route.abort(), { times: 1 })
  await ask()
  await page.getByText('没有网络了').first().waitFor()
  for (const isAway of [true, false]) await page.context().setOffline(isAway)
  await page.waitForTimeout(300)
  expect(isThere()).toBe(true)

  // Now the closure is carried out but its answer is lost, and one request for the user's data
  // fails too. The account is gone while the page reports no network, and another tap has to end
  // in the message of success.
  await page.route('**/user/getStaff*', (route) => route.abort(), { times: 1 })
  await loseAnswer(page, '**/user/cancellation*')
  await tap(page, '注销')
  await page.getByText('没有网络了').first().waitFor()
  expect(isThere()).toBe(false)
  await tap(page, '注销')
  await page.getByText('账号已注销！').waitFor()
  expect(errors).toEqual([])
  await close()
})

it('whoever closes an account with money that can’t be had reads the sum, and gives it up or stays', async () => {
  const phone = '13900000094'
  createUser({ phone, realname: '留下零钱的人', staff: {} })
  const { id } = userByPhone(phone)!
  // 20 cents, which the question below shows as 0.20元.
  topUp({ key: 'rest', cents: 20, merchant: id, title: '充值' })
  const { page, errors, close } = await app.phoneOf({ id, phone })
  await proveToLeave(page, phone)
  // The first answer keeps the account, which the check at the start of the second round proves.
  // The second answer gives up the money and closes it.
  for (const answer of ['先不注销', '放弃并注销']) {
    expect(userByPhone(phone)?.id).toBe(id)
    await tap(page, '注销')
    await page.getByText('商家账户里不够提现的余额：0.20元').waitFor()
    await page.getByRole('button', { name: answer }).click()
  }
  await page.getByText('账号已注销！').waitFor()
  expect(userByPhone(phone)).toBeUndefined()
  expect(errors).toEqual([])
  await close()
})
