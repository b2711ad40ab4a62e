/*
 * Tests that run whole account stories against a started backend: setting a password, dropping
 * outside bindings, resetting by code, moving to another number, closing, and coming back. The
 * helpers send requests as one seeded user, while rows, sessions and money that the requests alone
 * would not produce are set up directly through the database and the record functions. The tests
 * share one backend variable that is renewed before each of them, so nothing carries over. Within
 * a test the order matters, because proofs, codes and sessions from earlier steps are used or
 * expected to be void later.
 */
import { afterAll, beforeEach, expect, test } from 'vitest'
import type { EndpointName, Sent } from '../../../contract/envelope'
import { takeStates } from '../../../contract/tasks/takes'
import { encipher } from '../../../contract/cipher'
import { payTypes } from '../../../contract/money'
import { callerOf, openSession } from '../../core/caller'
import { db } from '../../core/database'
import { holdings } from '../../core/ledger'
import { earn, payoutArrived, penaliseTalent, takeBackEarning, withdraw } from '../../core/movements'
import { hashPassword } from '../../core/passwords'
import { promotions } from '../../seeds/promotions'
import { newIntention, people, signedRequest, startBackend } from '../../testing'
import { customerComes } from '../customers/arrivals'
import { addMerchant } from '../merchants/merchants'
import { offersFor } from '../system/configuration'
import { encryptionString } from '../system/settings'
import { ban, bannedUntil } from './bans'
import { confirm } from './confirmations'
import { apple, bindOutsideAccount, wechat } from './outsideAccounts'
import { changeRegard, isBlockedBy } from './relations'
import { recognise } from './samePerson'
import { isCode } from './sms'
import { createUser } from './users'

const me = people.newcomer
const newNumber = '13912345678'
/**
 * Replaced before each test, so the helpers below have to read it when they are called and must
 * not keep a copy.
 */
let backend: Awaited<ReturnType<typeof startBackend>>
beforeEach(async () => {
  // Before the first test there is nothing to stop yet; the last backend is stopped by `afterAll`.
  await backend?.stop()
  backend = await startBackend()
})
afterAll(() => backend.stop())

const ask = <Name extends EndpointName>(name: Name, sent?: Sent<Name>) => backend.call(me, name, sent)

/**
 * Moving the clock on first puts more than a minute between any two requests for a code. The code
 * itself is then read through the backend's operating route, as no message can be read here. Mode
 * 2 serves the account's own number, mode 1 a number that is to be bound.
 */
async function received(mobile: string, smsmode = 2) {
  await backend.operate('POST clock', { advance: '61s' })
  expect(await ask('GET /sys/sms', { mobile, smsmode })).toMatchObject({ success: true })
  return (await backend.operate(`GET sms/${mobile}`)).code as string
}
/**
 * Proves the number the account was seeded with. After a move to `newNumber` this would still ask
 * for the old one.
 */
const prove = async () => ask('GET /sys/user/validationCode', { smscode: await received(me.phone) })
const secret = (password: string) => encipher(password, encryptionString)
const setPassword = (password: string) => ask('POST /user/setPassword', { password: secret(password) })
const signIn = (username: string, password: string) =>
  backend.call(undefined, 'POST /sys/login', { loginType: 4, username, password: secret(password) })

test('the first password is changed freely, each later one by whoever holds the phone', async () => {
  const elsewhere = openSession(me.id)
  // The same intention key goes out twice, as when an answer got lost. The repeat must succeed
  // too, although a second change without that key is refused further down for lack of a proof.
  const first = { password: secret('Morning-2026'), intention_key: newIntention() }
  expect(await ask('POST /user/setPassword', first)).toMatchObject({ success: true })
  expect(await ask('POST /user/setPassword', first)).toMatchObject({ success: true })
  // The change ends the other session, while the one that asked for it stays signed in.
  expect(callerOf(elsewhere)).toBeUndefined()
  expect(callerOf(backend.tokenOf(me))?.id).toBe(me.id)
  expect((await signIn(me.phone, 'Tarvo2026')).success).toBe(false)
  expect((await signIn(me.phone, 'Morning-2026')).success).toBe(true)

  expect(await setPassword('Evening-2026')).toMatchObject({ code: 400, message: '请先验证手机号。' })
  expect(await ask('GET /sys/user/validationCode', { smscode: '' })).toMatchObject({ success: false, code: 400 })
  await prove()
  // Empty, seven characters, digits only, and 65 characters. Code 503 instead of 400 shows that
  // the proof was accepted and the password itself refused.
  for (const refused of ['', 'short-7', '13800000', 'x'.repeat(65)]) {
    expect(await setPassword(refused)).toMatchObject({ success: false, code: 503 })
  }
  // The four refusals have not used up the proof, but this success does: the next change gets 400
  // again.
  expect((await setPassword('Evening-2026')).success).toBe(true)
  expect((await setPassword('Midnight-2026')).code).toBe(400)

  // Created without a password, so even the first one needs a proof, unlike the seeded user's
  // first change above.
  const byCodes = { id: createUser({ phone: newNumber }) }
  const given = { password: secret('Morning-2026') }
  expect((await backend.call(byCodes, 'POST /user/setPassword', given)).message).toBe('请先验证手机号。')
})

test('a new password or number lets go of whatever somebody else may have bound to the account', async () => {
  const bound = () =>
    db.one(
      `SELECT third_party_code, apple_id, wechat_openid, wechat_account_name, alipay_openid, alipay_account
       FROM users JOIN staff ON staff.id = staff_id WHERE users.id = ?`,
      me.id,
    )
  // Taken before anything is bound, so the later comparisons hold whatever the seeded columns
  // contain.
  const nothing = bound()
  const bind = () => {
    for (const [kind, provider] of [
      [wechat, 'weixin'],
      [apple, 'apple'],
    ] as const) {
      confirm('test-phone', provider, 'theirs', '陌生人')
      bindOutsideAccount(me, 'test-phone', kind, 'theirs')
    }
    // Written straight into the row, so it brings no card: the list below names only Apple and
    // WeChat, the latest binding first.
    db.update('staff', me.staffId, { alipay_openid: 'theirs', alipay_account: '陌生人' })
  }
  bind()
  expect(await backend.openCards(me, '不是您本人')).toEqual([
    '您的账号绑定了Apple“陌生人”',
    '您的账号绑定了微信“陌生人”',
  ])
  await setPassword('Morning-2026')
  expect(bound()).toEqual(nothing)
  expect(await backend.openCards(me, '重新绑定')).toEqual(['请重新绑定微信、Apple、支付宝'])

  // Bound anew, because the password change has just cleared everything and the change of number
  // must be seen to clear it by itself.
  bind()
  const smscode = await received(newNumber, 1)
  await prove()
  expect((await ask('GET /sys/user/bindPhone', { phone: newNumber, smscode })).success).toBe(true)
  expect(bound()).toEqual(nothing)
})

test('a code gives back an account whose password was forgotten, to its phone only', async () => {
  const reset = (smscode: string, phone = me.phone) =>
    backend.call(undefined, 'POST /sys/user/public/passwordChange', {
      phone,
      password: secret('Morning-2026'),
      smscode,
    })
  // Ten failed sign-ins come first, so that the reset and the sign-in at the end are shown to work
  // even after a run of wrong passwords.
  for (let guess = 0; guess < 10; guess++) await signIn(me.phone, `guess ${guess}`)
  const session = backend.tokenOf(me)
  const code = await received(me.phone)
  // A code counts only for the number it was sent to, and this wrong try doesn't spend it: the
  // right phone still succeeds with it below.
  expect((await reset(code, people.merchant.phone)).success).toBe(false)
  expect((await reset('')).success).toBe(false)
  expect((await reset(code)).success).toBe(true)
  // The phone may have got no answer; to others the code is over.
  expect((await reset(code)).success).toBe(true)
  expect(isCode(me.phone, '2', code, 'another-phone')).toBe(false)
  expect(callerOf(session)).toBeUndefined()
  expect((await signIn(me.phone, 'Morning-2026')).success).toBe(true)
})

test('an account moves to a free number once both phones are proven', async () => {
  // Recorded under the old number; the end of the test checks that this customer stays with the
  // account when somebody else registers that number.
  const customer = customerComes({ phone: me.phone })
  await ask('POST /application/add', { code: 'YGXX', fields: { staff_name: '赵小满' } })
  const elsewhere = openSession(me.id)
  const move = (phone: string, smscode: string) => ask('GET /sys/user/bindPhone', { phone, smscode })
  expect((await ask('GET /sys/sms', { mobile: people.talent.phone, smsmode: 1 })).message).toContain('已注册账号')
  const code = await received(newNumber, 1)
  // The new number's code alone is not enough. The refusal leaves it valid, and the same code
  // completes the move later.
  expect(await move(newNumber, code)).toMatchObject({ success: false, message: '请先验证手机号。' })
  await prove()
  // The code was typed on this phone only.
  const { path, ...request } = signedRequest('DELETE /sys/user/cancellation', {}, elsewhere)
  // Sent by hand in order to use the other session. The proof belongs to the session that gave it,
  // so closing the account from here is refused.
  expect(await (await fetch(backend.url + path, request)).json()).toMatchObject({ message: '请先验证手机号。' })
  expect(await move(newNumber, '')).toMatchObject({ success: false, code: 400 })
  expect(await move(people.talent.phone, code)).toMatchObject({ success: false, code: 503 })

  // Somebody registers the number after the code was sent. Both ways of moving must notice this at
  // the time of the change, and work again once the rival is gone.
  const rival = createUser({ phone: newNumber })
  const last = { mobile: newNumber, qel_service_customer_id: me.staffId, is_confirm_cancel_mobile: '0' } as const
  expect(await ask('POST /qelapi/user/modifyMobile', last)).toMatchObject({
    codemsg: expect.stringContaining('已注册账号'),
  })
  expect((await move(newNumber, code)).success).toBe(false)
  db.remove('users', rival)
  expect(await ask('POST /qelapi/user/modifyMobile', last)).toMatchObject({ status: '0000' })

  expect((await move(newNumber, code)).success).toBe(true)
  expect(callerOf(elsewhere)).toBeUndefined()
  expect(callerOf(backend.tokenOf(me))?.phone).toBe(newNumber)
  expect((await signIn(me.phone, 'Tarvo2026')).success).toBe(false)
  // The password moves along unchanged and opens the same account, now under the new number only.
  expect((await signIn(newNumber, 'Tarvo2026')).result.userInfo.id).toBe(me.id)

  // What is found by the number has moved too, and whoever gets the old one takes nothing over.
  const form = { code: 'YGXX', key: 'interview_phone', value: newNumber } as const
  expect((await ask('GET /application/queryByKey', form)).result).toMatchObject({ staff_name: '赵小满' })
  createUser({ phone: me.phone })
  expect(db.one('SELECT platform_customer_id FROM customers WHERE id = ?', customer)).toEqual({
    platform_customer_id: me.id,
  })
})

test('an account closes by a fresh code and without money, and its number is free again', async () => {
  const close = () => ask('DELETE /sys/user/cancellation')
  expect((await close()).message).toBe('请先验证手机号。')
  // 1250 cents that thaw only in 2099 stay waiting, which gives the 12.50元 in the refusal. They
  // are taken back by the same key and kind, so that the next obstacle can be tested alone.
  earn({ key: 'pay', cents: 1250, user: me.id, by: 'team', thawTime: '2099-01-01 00:00:00' })
  await prove()
  expect((await close()).message).toContain('12.50元收入未到账')
  takeBackEarning({ key: 'pay', by: 'team' })
  earn({ key: 'red packet', cents: 100, user: me.id, by: 'redPacket' })
  const payout = { cents: 100, owner: me.id, way: '支付宝提现', tax: 0, arrives: '2099-01-01 00:00:00' }
  // The whole 100 cents leave the wallet, so it is the payout under way, not a balance, that
  // blocks closing.
  const [sent] = withdraw({ key: 'payout', ...payout })
  expect((await close()).message).toContain('提现正在处理')
  expect((await signIn(me.phone, 'Tarvo2026')).success).toBe(true)

  payoutArrived(sent!.id)
  const papers = { entry_type: 0, name: me.realname, merchant_nickname: me.realname, id_number: '410105199403160012' }
  addMerchant({ id: me.id, ...papers })
  const { id: taskId } = db.one<{ id: string }>('SELECT id FROM tasks WHERE release_time IS NOT NULL LIMIT 1')!
  const applied = { task_id: taskId, merchant_id: people.merchant.id, user_id: me.id, status: 0, delivery_id: '' }
  db.insert('takes', { id: '1780000000000099999', create_time: '2026-01-01 00:00:00', ...applied })
  const membership = {
    user_id: '',
    type: 1,
    payType: payTypes.alipay,
    payment_amount: offersFor('2')[0]!.config_value,
    product_name: '',
  }
  // Ordered but left unpaid, so that the payment can arrive after the account has closed.
  const order = (await ask('POST /userMembership/activateUserMembership', membership)).result
  const parcel = db.one<{ id: string; user_id: string }>(
    'SELECT id, user_id FROM mall_orders WHERE order_status = 20 LIMIT 1',
  )!
  // A seeded parcel is lent to the user to block closing, then returned to its owner. The single
  // proof from above lasts through all these refusals.
  db.update('mall_orders', parcel.id, { user_id: me.id })
  expect((await close()).message).toContain('请收货')
  db.update('mall_orders', parcel.id, { user_id: parcel.user_id })
  const session = backend.tokenOf(me)
  db.update('staff', me.staffId, { director_id: people.partner.staffId })
  expect((await close()).success).toBe(true)
  // Whoever registers again and again is nobody's thirty friends.
  expect(
    db.one('SELECT 1 FROM staff WHERE director_id = ? AND id = ?', people.partner.staffId, me.staffId),
  ).toBeUndefined()
  // Whoever pays now gets the money back.
  expect(await backend.pay(order)).toBe('refunded')
  expect(callerOf(session)).toBeUndefined()
  expect((await signIn(me.phone, 'Tarvo2026')).success).toBe(false)
  // What they have made goes on selling, and brings nobody anything.
  const made = '1780000000000099998'
  db.insert('takes', {
    id: made,
    create_time: '2026-01-01 00:00:00',
    ...applied,
    task_id: promotions.copy,
    status: takeStates.completed,
  })
  expect(await backend.operate(`POST promotion/${made}/sale`, { order: 'L1', amount: '100.00' })).toEqual({
    done: true,
  })
  expect(holdings('wallet', me.id)).toMatchObject({ available: 0, frozen: 0 })
  // Removed so that the query below finds the earlier application, which closing has set to -1,
  // and not this completed one.
  db.remove('takes', made)
  // Nothing is left to hire, and nothing of the papers: whoever comes back can be a merchant again.
  expect(db.one('SELECT status FROM takes WHERE user_id = ?', me.id)).toEqual({ status: -1 })
  // The whole row is searched as text, so the name would be found in any column.
  expect(JSON.stringify(db.one('SELECT * FROM merchants WHERE id = ?', me.id))).not.toContain(me.realname)
  const free = { id_number: papers.id_number, id: '' }
  expect((await backend.call(people.talent, 'GET /task/checkIdCard', free)).success).toBe(true)
  const successor = createUser({ phone: me.phone, password: await hashPassword('Tarvo2026') })
  expect((await signIn(me.phone, 'Tarvo2026')).result.userInfo.id).toBe(successor)
})

test('whoever comes back by the same number is nobody new, and bears what was decided against them', async () => {
  const task = db.one<{ id: string }>("SELECT id FROM points_tasks WHERE title = '体验新版找工作'")!
  const claim = { code: 'LQRW', fk_bu_integral_task_id: task.id } as const
  const proof = (await ask('POST /application/add', claim)).result
  db.update('points_proofs', proof.id, { state: '已通过', feedback_content: '在门店' })
  db.update('staff', me.staffId, { is_it_a_new_user: 0 })
  const noWithdrawal = {
    end_time_sealing: '2099-01-01 00:00:00',
    reason_for_suspension: '刷单',
    sealing_operation_name: '',
  }
  ban(me.id, 'withdrawing', noWithdrawal)
  changeRegard('merchant', people.merchant.id, me.id, 2)
  const { id: order } = db.one<{ id: string }>('SELECT id FROM complaints LIMIT 1')!
  // The fine of 2000 cents turns entirely into debt, shown as 20.00. Unlike waiting income, a debt
  // doesn't keep the account from closing.
  penaliseTalent({ key: `fine ${order}`, cents: 20_00, user: me.id, remark: '' })
  await prove()
  expect((await ask('GET /user/logout/record')).result).toEqual({ losses: [], total: '0.00', debt: '20.00' })
  expect((await ask('DELETE /sys/user/cancellation')).success).toBe(true)
  // Closing clears the text but keeps the row, and the same claim is refused after the return.
  expect(db.one('SELECT feedback_content FROM points_proofs WHERE id = ?', proof.id)).toEqual({
    feedback_content: null,
  })

  const again = { id: createUser({ phone: me.phone }) }
  expect((await backend.call(again, 'GET /user/getStaff')).result.is_it_a_new_user).toBe(0)
  expect((await backend.call(again, 'POST /application/add', claim)).message).toBe('您已经领取过这个任务。')
  expect(bannedUntil(again.id, 'withdrawing')).toBe('2099-01-01 00:00:00')
  expect(isBlockedBy(people.merchant.id, again.id)).toBe(true)
  const debts = () => [me, again].map(({ id }) => holdings('wallet', id).debt)
  // The debt has moved to the new account and isn't counted twice: the old one owes 0, the new one
  // 2000 cents. Recognising the person again must not add it a second time.
  expect(debts()).toEqual([0, 20_00])
  recognise(again.id)
  expect(debts()).toEqual([0, 20_00])

  // The counterpart: with another number the same claim succeeds, so the refusal above came from
  // the person and not from the task.
  const stranger = { id: createUser({ phone: newNumber }) }
  expect((await backend.call(stranger, 'GET /user/getStaff')).result.is_it_a_new_user).toBe(1)
  expect((await backend.call(stranger, 'POST /application/add', claim)).success).toBe(true)
})
