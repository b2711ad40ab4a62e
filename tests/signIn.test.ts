/*
 * Walks through the ways to sign in: a code by message, WeChat, Apple, the phone's own number and
 * a password, and through what stops people: wrong codes, bans and a lost network. Each way starts
 * at the landing page and ends on the messages page, where the user kept in the browser's storage
 * is compared with the one expected. The helpers take the taps that several ways share, and
 * `codeFor` fetches the code that the backend has sent. Bans are made directly in the backend's
 * records and lifted again, because the journeys share the same people.
 */
import type { Page } from 'playwright-core'
import { describe, expect, it } from 'vitest'
import { ban, unban } from '../backend/records/people/bans'
import type { UserInfo } from '../contract/people/account'
import { arrive, people, see, top, useApp } from './app'

const app = useApp()

const landing = '/pages_mine/login/first'
const register = '/pages_mine/login/register'
const login = '/pages_mine/login/login'
const messages = '/pages/tabBar/message/index'
const iphone =
  'Mozilla/5.0 (iPhone; CPU iPhone OS 17_4 like Mac OS X) AppleWebKit/605.1.15 (KHTML, like Gecko) Version/17.4 Mobile/15E148 Safari/604.1'

/**
 * The end lies far ahead, so moving the backend's clock can't let a ban run out during a journey.
 */
const banned = {
  end_time_sealing: '2099-01-01 00:00:00',
  reason_for_suspension: '私下交易',
  sealing_operation_name: '许宁',
}

/**
 * The exact name matters: 登录 is also part of 密码登录 and 同意并登录.
 */
const tap = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).click()
const type = (page: Page, placeholder: string, text: string) => top(page).getByPlaceholder(placeholder).fill(text)
/**
 * Gives null for a key that isn't there. `Value` is only the caller's claim about the content;
 * nothing checks it.
 */
const stored = <Value>(page: Page, key: string) =>
  page.evaluate((name) => JSON.parse(localStorage.getItem(name) ?? 'null') as unknown, key) as Promise<Value>
const userOn = async (page: Page) => (await stored<UserInfo>(page, 'login_user_info'))!

async function codeFor(page: Page, phone: string) {
  // Moves the backend's clock on by more than a minute, so that a code asked for just before
  // doesn't hold up the next one. One journey asks twice for the same number.
  await app.backend.operate('POST clock', { advance: '61s' })
  await top(page).getByRole('button', { name: '获取验证码' }).click()
  // The countdown shows that the request has been accepted. Only then is there a code to read.
  await top(page)
    .getByText(/秒后发送/)
    .waitFor()
  return (await app.backend.operate(`GET sms/${phone}`)).code as string
}

/** Agrees to what is asked, and lets the outside service say who it is. */
async function withOutsideAccount(page: Page, way: string) {
  await page.goto(landing)
  await tap(page, way)
  // It lies under no other link's room.
  await page.getByRole('dialog').getByRole('link', { name: '《用户协议》' }).tap({ trial: true })
  await tap(page, '同意并登录')
  await tap(page, '同意')
}

/**
 * Ends with the tap and waits for no page, because a new number goes on to registration and a
 * known one to the messages.
 */
async function withThisNumber(page: Page, phone: string) {
  await page.goto(landing)
  await tap(page, '手机号登录')
  await page.getByPlaceholder('本机号码').fill(phone)
  await page.getByRole('checkbox', { name: '我已阅读并同意', exact: true }).check()
  await tap(page, '本机号码一键登录')
}

describe('people arrive', () => {
  it('with a new number, once its code is right and the agreements are accepted', async () => {
    const { page, errors, close } = await app.newPhone()
    await page.goto(landing)
    await tap(page, '密码登录')
    await tap(page, '注册')
    await type(page, '请输入手机号', '13900000001')
    const code = await codeFor(page, '13900000001')
    // Wrong for certain: should the right code happen to be 000000, 111111 is typed.
    await type(page, '请输入验证码', code === '000000' ? '111111' : '000000')
    await tap(page, '登录')
    // Declining the agreements leaves the form as it is, and the next 登录 asks for them again.
    await tap(page, '不同意')
    await tap(page, '登录')
    await tap(page, '同意并登录')
    await page.getByText('验证码错误或已失效').waitFor()
    await type(page, '请输入验证码', code)
    await tap(page, '登录')
    await arrive(page, messages)
    expect((await userOn(page)).phone).toBe('13900000001')
    // 0 stands here for somebody signed in; the landing page test below finds 1 once the user is
    // forgotten.
    expect(await stored(page, 'tourist_pattern')).toBe(0)
    expect(errors).toEqual([])
    await close()
  })

  it('with WeChat, which registers the first time and is known from then on', async () => {
    const { page, errors, close } = await app.newPhone()
    await withOutsideAccount(page, '微信登录')
    await arrive(page, register)
    await see(page, /以后用微信就能直接登录/)
    await type(page, '请输入手机号', '13900000002')
    await type(page, '请输入验证码', await codeFor(page, '13900000002'))
    await top(page).getByRole('checkbox').check()
    // The wait is set up before the tap, or a quick response could be missed. It is awaited only
    // after the page has changed, since the app needn't wait for it.
    const bound = page.waitForResponse((answer) => answer.url().includes('/sys/user/saveThirdPartyCode'))
    await tap(page, '登录')
    await arrive(page, messages)
    // Nobody has typed this name, so it comes from the outside account.
    expect((await userOn(page)).realname).toBe('晨曦')
    await bound
    // Their first cash-out doesn't ask for what they have just done.
    await expect.poll(async () => (await userOn(page)).haveThirdLogin).toBe(true)
    // The second time the same account leads straight to the messages, with no registration
    // between.
    await withOutsideAccount(page, '微信登录')
    await arrive(page, messages)
    expect((await userOn(page)).phone).toBe('13900000002')
    expect(errors).toEqual([])
    await close()
  })

  it('with Apple and a number that has an account, which is kept and signed in to', async () => {
    const { phone } = people.partner
    // The Apple button is looked for with the browser posing as an iPhone.
    const { page, errors, close } = await app.newPhone({ userAgent: iphone })
    await withOutsideAccount(page, '通过Apple登录')
    await arrive(page, register)
    await type(page, '请输入手机号', phone)
    await tap(page, '获取验证码')
    await page.getByText('手机号已经注册').waitFor()
    await arrive(page, login)
    // The app has changed from registration to sign-in by itself and taken the number along.
    expect(await top(page).getByPlaceholder('请输入手机号').inputValue()).toBe(phone)
    await type(page, '请输入验证码', await codeFor(page, phone))
    const bound = page.waitForResponse((answer) => answer.url().includes('/sys/user/saveThirdPartyCode'))
    // Looked for on the top page alone, as the registration page has a button of the same name.
    await top(page).getByRole('button', { name: '登录', exact: true }).click()
    await arrive(page, messages)
    await bound
    await withOutsideAccount(page, '通过Apple登录')
    await arrive(page, messages)
    expect((await userOn(page)).phone).toBe(phone)
    expect(errors).toEqual([])
    await close()
  })

  it('with the phone’s own number, and name who has invited them', async () => {
    const { page, errors, close } = await app.newPhone()
    // The invitation is opened first and must survive the way over the landing page: its code
    // stands in the form later.
    await page.goto(`${register}?code=NOBODYS`)
    await page.getByText('好友邀请您加入').waitFor()
    await withThisNumber(page, '13900000003')
    await arrive(page, register)
    const code = top(page).getByPlaceholder('（选填）邀请码')
    const busy = { success: false, code: 503, message: '操作太频繁，请稍后再试。', result: null }
    // Answers one check of the invitation code in the server's place; the next tap reaches the
    // backend.
    await page.route('**/isExistenceInvitationCode*', (route) => route.fulfill({ json: busy }), { times: 1 })
    await tap(page, '注册并登录')
    await page.getByText(busy.message).waitFor()
    // A busy server says nothing about the code, so it stays for another try. Only when the
    // backend doesn't know it is the field emptied.
    expect(await code.inputValue()).toBe('NOBODYS')
    await tap(page, '注册并登录')
    await page.getByText('邀请码不存在').waitFor()
    await expect.poll(() => code.inputValue()).toBe('')
    const inviter = (await app.backend.call(people.partner, 'GET /user/getStaff')).result
    await type(page, '（选填）邀请码', inviter.invitation_code)
    await tap(page, '注册并登录')
    await arrive(page, messages)
    // The new user is tied to the person whose code was typed, not to the one in the link.
    expect(await stored(page, 'userInformation')).toMatchObject({ data: { director_id: inviter.id } })
    await withThisNumber(page, '13900000003')
    await arrive(page, messages)
    expect(errors).toEqual([])
    await close()
  })
})

it('lets a password in when the server answers, and nobody who is banned', async () => {
  const { phone, id } = people.talent
  const { page, errors, close } = await app.newPhone()
  await page.goto(landing)
  await tap(page, '密码登录')
  await type(page, '请输入账号', phone)
  await type(page, '请输入密码', 'Tarvo2026')
  await top(page).getByRole('checkbox').check()

  // Set before the first try, so the right password is refused for the ban alone.
  ban(id, 'signing in', banned)
  await tap(page, '登录')
  await page.getByText('已封停账号。2099-01-01 00:00:00解封').waitFor()
  await tap(page, '确定')
  // A refused sign-in must leave neither token nor user behind.
  expect([await stored(page, 'Access-Token'), await stored(page, 'login_user_info')]).toEqual([null, null])
  unban(id, 'signing in')

  // The server gives no answer at all, which the user is told as a lost network. The fault has to
  // be cleared before the next try.
  await app.backend.operate('POST fault', { path: '/sys/login', answer: 'none' })
  await tap(page, '登录')
  await page.getByText('没有网络了').waitFor()
  await app.backend.operate('POST fault', { clear: true })
  // What only makes things nicer may fail.
  await app.backend.operate('POST fault', { path: '/homepage/carouselChart', answer: 500 })
  await tap(page, '登录')
  await arrive(page, messages)
  await app.backend.operate('POST fault', { clear: true })
  // What they may do is known at once, not with the next start of the app.
  await expect.poll(() => stored(page, 'auth')).toContainEqual({ action: 'work:merchants:in' })
  expect(errors).toEqual([])
  await close()
})

it('ends the session of a user who has been banned meanwhile', async () => {
  const { id } = people.partner
  const { page, errors, close } = await app.phoneOf(people.partner)
  // The app was closed the last time while it said so.
  await page.addInitScript(() => localStorage.setItem('modalisShow', 'true'))
  // Comes after `phoneOf`, so the phone already holds a session when the ban begins, and the app
  // has to end it at its start.
  ban(id, 'signing in', banned)
  await page.goto('/')
  await page.getByText('已封停账号。2099-01-01 00:00:00解封').waitFor()
  await tap(page, '确定')
  await arrive(page, landing)
  expect(await stored(page, 'Access-Token')).toBe(null)
  // The partner is used by other journeys in this suite and must be able to sign in again.
  unban(id, 'signing in')
  expect(errors).toEqual([])
  await close()
})

it('forgets the last user on the landing page, and says when there is no network', async () => {
  const { page, errors, close } = await app.phoneOf(people.merchant)
  await page.goto(landing)
  // Only after the page has loaded, which needs the line itself.
  await page.context().setOffline(true)
  for (const name of ['微信登录', '手机号登录', '《用户协议》']) {
    await top(page).getByText(name).first().click()
    await page.getByText('网络链接失败').waitFor()
    await tap(page, '确定')
    // The message must be gone before the next round, or that round would find the old one and
    // prove nothing.
    await page.getByText('网络链接失败').waitFor({ state: 'detached' })
  }
  await page.context().setOffline(false)
  // Here the phone is online and only this request stays unanswered, so the agreement opens and
  // offers a retry in place of the dialog.
  await app.backend.operate('POST fault', { path: '/commmon/public/agreement', answer: 'none' })
  await top(page).getByRole('link', { name: '《APP隐私协议》' }).click()
  await top(page).getByText('加载失败，点击重试').waitFor()
  await app.backend.operate('POST fault', { clear: true })
  await tap(page, '加载失败，点击重试')
  await page.getByText('我们收集的信息').waitFor()
  await tap(page, '返回')
  // The first return leaves the agreement and the second the landing page, for the messages as a
  // visitor sees them.
  await tap(page, '返回')
  await arrive(page, messages)
  expect([await stored(page, 'login_user_info'), await stored(page, 'tourist_pattern')]).toEqual([null, 1])
  expect(errors).toEqual([])
  await close()
})
