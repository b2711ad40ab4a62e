/*
 * Pays people out through the app and compares what they see with the balance on the back end,
 * then reads their bills. The payout tests pass through proof of identity, a new card, a refusal
 * by the bank, lost answers and a second start, and the recurring rule is that money leaves once
 * or not at all. The later tests cover long lists, failed loading and a change of account in
 * another window. Tests that share a person read the balance first and check the difference,
 * because earlier payouts have changed it.
 */
import type { Page } from 'playwright-core'
import { describe, expect, it } from 'vitest'
import { db } from '../backend/core/database'
import { earn } from '../backend/core/movements'
import { createUser, needUser } from '../backend/records/people/users'
import { arrive, loseAnswer, people, see, top, useApp } from './app'

const app = useApp()
const { talent, newcomer } = people
const wallet = '/pages_mine/cash-withdrawal/index'

const tap = (page: Page, name: string) => page.getByRole('button', { name, exact: true }).tap()
const amount = (page: Page) => page.getByLabel('提现金额', { exact: true })

/**
 * Asks the back end directly, in yuan, so the result doesn't depend on what a page has last
 * loaded.
 */
const balance = async (user: { id: string }) =>
  (await app.backend.call(user, 'GET /vl/buVlPersonalIncomeStatement/queryByIdDetails', { id: user.id })).result.balance

/**
 * Has to be called before the first payout, since it records only requests made from then on. The
 * list it returns keeps growing while the page is in use.
 */
function watchPayouts(page: Page) {
  const sent: { amount: number; intention_key: string }[] = []
  page.on('request', (request) => {
    if (/\/pay\/transfer(\?|$)/.test(request.url())) sent.push(request.postDataJSON())
  })
  return sent
}

describe('a talent is paid', () => {
  it('under a number of their other account once its phone has told that it is theirs', async () => {
    const other = { id: createUser({ phone: '13911110001' }) }
    const person = { id: '', real_name: '罗曼', identity_number: '11010519491231002X' }
    // The other account gets the name and identity number first, so that the same details, entered
    // below by a second account, meet an existing owner.
    expect((await app.backend.call(other, 'POST /user/edit/info', person)).success).toBe(true)

    const { page, errors, close } = await app.phoneOf(people.nameless)
    await page.goto(`${wallet}?form=realName`)
    await page.getByPlaceholder('请输入姓名').fill('罗曼')
    // The number is asked for twice, and both fields must agree.
    for (const field of await page.getByPlaceholder('请输入身份证号').all()) await field.fill(person.identity_number)
    await tap(page, '保存')
    // A detour in the middle of the form: the name and number are not typed again afterwards, so
    // the second save works only if they outlast it.
    await page.getByText('联系帮助与反馈').tap()
    await arrive(page, '/pages_mine/aboutUs/problemIndex')
    await page.goBack()
    await page.getByPlaceholder('请输入手机号').fill('13911110001')
    await tap(page, '获取验证码')
    await page.getByText('秒后发送').waitFor()
    // The code is read from the back end, as no real message reaches a phone.
    await page.getByPlaceholder('请输入验证码').fill(`${(await app.backend.operate('GET sms/13911110001')).code}`)
    await tap(page, '保存')
    await page.getByText('保存成功！').waitFor()
    expect(errors).toEqual([])
    await close()
  })

  it('to a new card after proving who they are, and gets the money back when the bank refuses it', async () => {
    // Amounts here are in cents: 1_000_000_00 is 1,000,000.00 yuan.
    earn({ key: 'a good year', cents: 1_000_000_00, user: newcomer.id, by: 'service' })
    const { page, errors, close } = await app.phoneOf(newcomer)
    const addresses: string[] = []
    // Collects every address the page takes on, for the check below that no card number gets into
    // one.
    page.on('framenavigated', () => addresses.push(page.url()))
    await page.goto(wallet)
    await see(page, '1,000,000.00')
    await amount(page).fill('1000000')
    await top(page).getByLabel('招商银行卡').tap()
    await tap(page, '提现')
    await tap(page, '确认')
    await page.getByPlaceholder('请输入姓名').fill('赵xiao小满')
    await page.getByPlaceholder('请输入身份证号').first().fill('410102199203150021')
    // The last digits differ on purpose, 0012 against 0021, so the first save must fail.
    await page.getByPlaceholder('请输入身份证号').last().fill('410102199203150012')
    await tap(page, '保存')
    await page.getByText('两次输入的身份证号不一致').waitFor()
    await page.getByPlaceholder('请输入身份证号').last().fill('410102199203150021')
    await tap(page, '保存')
    await page.getByText('保存成功！').waitFor()

    await top(page).getByText('添加银行卡').tap()
    // The same words stand on the page and in the popup, hence the narrower search.
    await page.locator('.page-popup').getByText('添加银行卡').tap()
    await arrive(page, '/pages_mine/cash-withdrawal/addBankCard')
    await page.getByPlaceholder('请输入支行信息').fill('郑州支行')
    await page.getByPlaceholder('请输入银行卡号').fill('6214 8501 0203 0407')
    await page.getByPlaceholder('请输入绑定手机号').fill(newcomer.phone)
    await page.getByPlaceholder('请输入开户地').fill('郑州')
    await tap(page, '保存')
    await arrive(page, wallet)
    await see(page, '赵*满（0407）')
    await top(page).getByText('到账银行卡').tap()
    await page.locator('.page-popup').getByText('赵*满（0407）').tap()
    // The spaces typed with the number are gone, and the owner sees it in full here although the
    // list shows only its last four digits.
    expect(await page.getByPlaceholder('请输入银行卡号').inputValue()).toBe('6214850102030407')
    await page.goBack()
    await arrive(page, wallet)
    // The test is for the first four digits, which would also betray a part of the number.
    expect(addresses.join()).not.toContain('6214')

    await tap(page, '提现')
    await page.getByText('¥687,000.00').waitFor()
    // The sheet already names the 687,000.00 that would arrive, 313,000.00 less than asked for,
    // but nothing may leave the balance before it is confirmed.
    expect(await balance(newcomer)).toBe(1_000_000)
    await tap(page, '立即提现')
    await page.getByText('成功提现687000.00元').waitFor()
    await tap(page, '我知道了')
    await top(page).getByText('账户明细').tap()
    await see(page, '提现中')
    // The bill carries the full amount taken from the balance, not the smaller sum paid out.
    await see(page, '￥-1000000.00')
    await app.backend.operate(`POST payouts/${newcomer.phone}/refuse`)
    await page.goBack()
    // After the refusal the whole million is back, including the part that would not have arrived.
    await see(page, '1,000,000.00')
    await top(page).getByText('账户明细').tap()
    await top(page).getByText('提现失败').tap()
    await see(page, '网络错误')
    expect(errors).toEqual([])
    await close()
  })

  it('by WeChat, where they prove their name on the way and go on', async () => {
    const user = { id: createUser({ phone: '13911110002' }), phone: '13911110002' }
    const { staffId } = needUser(user.phone)
    // The account has an openid from the start, so that only the name is still to be proved on the
    // way.
    db.update('staff', staffId, { wechat_openid: 'bound' })
    earn({ key: 'first pay', cents: 20_00, user: user.id, by: 'service' })
    const { page, errors, close } = await app.phoneOf(user)
    await page.goto('/pages_mine/drawMoney/index')
    await see(page, '¥20.00')
    await top(page).getByLabel('自定义金额').fill('12')
    await tap(page, '提现')
    await tap(page, '确定')
    await page.getByPlaceholder('请输入姓名').fill('苏晴')
    for (const field of await page.getByPlaceholder('请输入身份证号').all()) await field.fill('110105199003072346')
    await tap(page, '保存')
    await page.getByText('保存成功！').waitFor()
    // The amount isn't entered again after the proof: the 12 from before must still be there,
    // which leaves 20 - 12 = 8.
    await tap(page, '提现')
    await page.getByText('发起提现申请成功').waitFor()
    expect(await balance(user)).toBe(8)
    expect(errors).toEqual([])
    await close()
  })

  it('the amount they have seen, once, also when an answer is lost', async () => {
    const { page, errors, close } = await app.phoneOf(talent)
    const sent = watchPayouts(page)
    const had = await balance(talent)
    await page.goto(wallet)
    await see(page, /可提现: \d/)
    await amount(page).fill('250')
    // 250 is refused only when the withdrawal is asked for; the two amounts after it bring their
    // hints without a tap on 提现.
    await tap(page, '提现')
    await page.getByText('每次提现金额最高为200元！').waitFor()
    await amount(page).fill('5000')
    await top(page).getByText('提现规则').tap()
    await page.getByText('提现金额大于200元请使用银行卡提现').waitFor()
    await amount(page).fill('9.99')
    await top(page).getByText('提现规则').tap()
    await page.getByText('银行卡提现金额不能低于10元').waitFor()
    await top(page).getByLabel('支付宝').tap()
    // The third decimal is cut off, not rounded: 120.509 becomes 120.50, not 120.51.
    await amount(page).fill('120.509')
    await tap(page, '提现')
    await page.getByText('申请提现金额120.50元').waitFor()

    await page.context().setOffline(true)
    await tap(page, '立即提现')
    await page.getByText('没有网络了！').waitFor()
    await page.context().setOffline(false)
    // Nothing reached the back end while the page was offline, so the balance is untouched.
    expect(await balance(talent)).toBe(had)
    await loseAnswer(page, '**/pay/transfer?*')
    await tap(page, '立即提现')
    await page.getByText('成功提现120.50元').waitFor()
    expect(sent).toHaveLength(4)
    // Offline and with a lost answer the page has sent the payout four times. One distinct pair of
    // amount and key means that these were repetitions of one payout, which the back end can
    // recognise.
    expect(new Set(sent.map(({ amount, intention_key }) => `${amount} ${intention_key}`)).size).toBe(1)
    // One payout has left in spite of the repetitions. The comparison is approximate because the
    // amounts are fractions in floating point.
    expect(await balance(talent)).toBeCloseTo(had - 120.5)

    await tap(page, '我知道了')
    // Without a change of the clock the payout to a card above is still listed as 提现中; here the
    // bill is read 25 hours later, as 提现成功.
    await app.backend.operate('POST clock', { advance: '25h' })
    await top(page).getByText('账户明细').tap()
    await top(page)
      .getByRole('button', { name: /提现成功.*￥-120\.50/ })
      .tap()
    await see(page, '提现：提现成功')
    await see(page, '¥ -120.50')
    expect(errors).toEqual([])
    await close()
  })

  it('once, though no answer came and they have begun anew', async () => {
    const { page, close } = await app.phoneOf(talent)
    const had = await balance(talent)
    const begin = async () => {
      await tap(page, '提现')
      await page.getByText('申请提现金额30.00元').waitFor()
    }
    await page.goto(wallet)
    await see(page, /可提现: \d/)
    await amount(page).fill('30')
    await begin()
    // Kept in a variable because unroute() must be given the same function as route().
    const transfers = (url: URL) => url.pathname.endsWith('/pay/transfer')
    // The request is carried out on the server and only then broken off for the page, so the money
    // has left although the page hears of a failure.
    await page.route(transfers, async (route) => (await route.fetch(), route.abort()))
    await tap(page, '立即提现')
    await page.getByText('没有网络了！').waitFor()
    await expect.poll(() => balance(talent)).toBeCloseTo(had - 30)
    // The button is enabled again only when the page has given up; going back earlier would
    // interrupt the attempt.
    await page.getByRole('button', { name: '立即提现' }).and(page.locator(':enabled')).waitFor()
    await page.unroute(transfers)
    await page.goBack()
    await begin()
    await tap(page, '立即提现')
    await page.getByText('成功提现30.00元').waitFor()
    // Starting over with the same amount reports success but takes nothing more: the balance is
    // still 30 lower, not 60.
    expect(await balance(talent)).toBeCloseTo(had - 30)
    await close()
  })
})

it('all bills of a busy month come into sight', async () => {
  // The keys differ by their number, so that these are 150 separate earnings and not one repeated.
  for (let at = 0; at < 150; at++) earn({ key: `busy ${at}`, cents: 1, user: people.partner.id, by: 'redPacket' })
  const { page, close } = await app.phoneOf(people.partner)
  await page.goto('/pages_mine/income/index')
  const rows = top(page).getByRole('button', { name: /余额：/ })
  await rows.first().waitFor()
  // The first load must not bring everything, or the scrolling below would prove nothing.
  expect(await rows.count()).toBeLessThan(150)
  const end = top(page).getByText('已经到底了～')
  // Each round scrolls to the row that is last by now, which lets the next ones load, until the
  // mark of the end appears.
  await expect.poll(async () => (await rows.last().scrollIntoViewIfNeeded(), end.count())).toBe(1)
  const booked = await app.backend.call(people.partner, 'POST /application/pageList', { code: 'WDSZMX' })
  // Compared with the total on the back end rather than with 150, since the partner may have other
  // bills.
  expect(await rows.count()).toBe(booked.result.total)
  await close()
})

it('bills of a month that fails to load can be asked for again, and the list begins with a chosen month', async () => {
  const { page, close } = await app.phoneOf(talent)
  const months = () => top(page).getByRole('button', { name: /^\d{4}年\d\d月/ })
  // The fault lasts until it is cleared, so that loading again by itself can't hide it.
  await app.backend.operate('POST fault', { path: '/task/capital/userBillPage', answer: 500 })
  await page.goto('/pages_mine/income/index')
  await top(page).getByText('加载失败，点击重试').waitFor()
  expect(await months().count()).toBe(0)
  await app.backend.operate('POST fault', { clear: true })
  await top(page).getByText('加载失败，点击重试').tap()
  await expect.poll(() => months().count()).toBeGreaterThanOrEqual(5)

  // The text of the third month is noted before it is chosen, since the list is then rebuilt with
  // that month at its head.
  const third = await months().nth(2).innerText()
  await months().nth(2).tap()
  await tap(page, '确定')
  await expect.poll(() => months().first().innerText()).toBe(third)
  await close()
})

it('what a broken line has kept back is there as soon as the line is', async () => {
  const { page, close } = await app.phoneOf(talent)
  await page.route('**/task/capital/userBillPage?*', (route) => route.abort())
  await page.route('**/space/station/user/income?*', (route) => route.abort())
  await page.goto('/pages_mine/income/index')
  await top(page).getByText('加载失败，点击重试').waitFor()
  await top(page).getByText('可提现金额: --元').waitFor()
  await page.context().setOffline(true)
  // The routes are lifted while the page is offline, so the first requests after the line returns
  // can succeed. Nothing is tapped: the return of the line alone must fill in both the sum and the
  // bills.
  await page.unrouteAll()
  await page.context().setOffline(false)
  await top(page)
    .getByText(/可提现金额: \d+\.\d\d元/)
    .waitFor()
  await top(page)
    .getByRole('button', { name: /余额：/ })
    .first()
    .waitFor()
  await close()
})

it('a window that still shows somebody else pays nothing out, and begins anew', async () => {
  const { page, errors, close } = await app.phoneOf(people.talent)
  await page.goto('/pages_mine/cash-withdrawal/index')
  await top(page).getByRole('textbox').fill('20')
  // A browser tells only the other windows of a change to localStorage, so a token written from
  // within a window goes unnoticed there.
  const signIn = (window: Page, token: string) =>
    window.evaluate((stored) => localStorage.setItem('Access-Token', stored), JSON.stringify(token))
  // This window hasn't heard of it yet.
  await signIn(page, app.backend.tokenOf(people.partner))
  // The stored token is now the partner's while the page still shows the talent, so the partner's
  // balance is the one at risk.
  const had = await balance(people.partner)
  const asked: string[] = []
  page.on('request', (request) => void (/\/api\//.test(request.url()) && asked.push(request.url())))
  await top(page).getByRole('button', { name: '提现', exact: true }).tap()
  await page.getByText('登录的账号已在其他窗口变更').waitFor()
  // The mismatch must be noticed before anything is sent: not one request to the API may go out.
  expect(asked).toEqual([])
  await arrive(page, '/pages/tabBar/message/index')
  expect([await balance(people.partner), errors]).toEqual([had, []])

  // A second page in the same context shares localStorage, so this change does reach the first
  // window, which must react without being touched.
  const other = await page.context().newPage()
  await other.goto('/pages_mine/login/agreement')
  await signIn(other, app.backend.tokenOf(people.merchant))
  await page.getByText('登录的账号已在其他窗口变更').waitFor()
  await close()
})
