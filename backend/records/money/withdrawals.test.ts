/*
 * Plays withdrawals through the API, from the quote to the arrival or refusal, on a clock that the
 * tests move. The helper transfer confirms exactly what a fresh quote says, while send confirms
 * whatever it is given. All tests share one backend and its people, so they compare balances with
 * those read shortly before, and where the tax matters they first move to a month of their own.
 * The order counts as well: the newcomer withdraws in a later test with what the first one has
 * bound and proved.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { messageKinds } from '../../../contract/messages'
import { payTypes, type PayType } from '../../../contract/money'
import { db } from '../../core/database'
import { earn, payoutFailed } from '../../core/movements'
import { advanceClock, msOf, newIntention, people, startBackend } from '../../testing'
import { createUser } from '../people/users'
import { giveBackPayouts } from './payouts'

const { talent, newcomer, partner } = people
/**
 * The talent can withdraw to this card from the start, whereas the newcomer has to add it first.
 */
const card = '6214850102030407'

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => {
  backend = await startBackend()
})
afterAll(() => backend.stop())

/** In cents. */
async function balance(user: { id: string }) {
  const statement = await backend.call(user, 'GET /vl/buVlPersonalIncomeStatement/queryByIdDetails', { id: user.id })
  // The API gives yuan as a floating-point number, and 1.15 * 100 is 114.99999999999999, so it is
  // rounded to whole cents.
  return Math.round(statement.result.balance * 100)
}

const quoteFor = (user: { id: string }, amount: number) =>
  backend.call(user, 'POST /pay/transfer/getTexes', { amount }).then(({ result }) => result)

interface Wish {
  amount: number
  paying_taxes: number
  payType: PayType
  intention_key: string
  bank_card_number?: string
}
/**
 * The code is kept apart from the wish so that the very same wish can be sent again with another
 * code.
 */
const send = (user: { id: string }, wish: Wish, mobile_phone_code = '') =>
  backend.call(user, 'POST /pay/transfer', { ...wish, mobile_phone_code })

/** Confirms what the quote says. */
async function transfer(
  user: { id: string },
  typed: number | string,
  payType: PayType = payTypes.alipay,
  bank_card_number?: string,
) {
  // The amount may also be text, to play an input field left empty. The cast only gets it past the
  // types; what is sent stays as typed.
  const amount = typed as number
  // An amount that cannot be quoted gives no result. A tax of 0 is sent then, and the refusal
  // under test comes from the transfer itself.
  const paying_taxes = (await quoteFor(user, amount))?.paying_taxes ?? 0
  // Each call has a new intention key, so calling this twice means two payouts, even of equal
  // amounts.
  return send(user, { amount, paying_taxes, payType, intention_key: newIntention(), bank_card_number })
}

/**
 * Months and bills both come newest first, so this is the first bill of the latest month. The user
 * must have at least one bill.
 */
const lastBill = async (user: { id: string }) => {
  const [{ month } = { month: '' }] = (await backend.call(user, 'POST /mine/bill/month', { tabType: 0 })).result
  const query = { pageNo: 1, pageSize: 9999, code: 'WDSZMX', underway: 1, time: month } as const
  return (await backend.call(user, 'GET /task/capital/userBillPage', query)).result.records[0]!
}

/**
 * Goes the whole way of binding: the parameters name an address to notify, a post there plays the
 * sign-in with Alipay and returns a code, and that code is handed in. With boundBy, somebody else
 * hands in the code that was meant for the user.
 */
const bindAlipay = async (user: { id: string }, boundBy = user) => {
  const { notify } = JSON.parse((await backend.call(user, 'GET /pay/alipay/param')).result) as { notify: string }
  const told = await fetch(backend.url + notify, {
    method: 'POST',
    body: JSON.stringify({ openId: 'me', name: '小满' }),
  })
  const { authCode } = (await told.json()) as { authCode: string }
  return backend.call(boundBy, 'GET /user/bindAlipay', { authorization_code: authCode })
}

test('a newcomer proves who they are, binds Alipay, adds a card and withdraws', async () => {
  earn({ key: 'welcome', cents: 31_00, user: newcomer.id, by: 'service' })
  expect((await transfer(newcomer, 5)).message).toContain('绑定支付宝')
  expect((await bindAlipay(newcomer, partner)).success).toBe(false)
  expect((await bindAlipay(newcomer)).success).toBe(true)
  // Below 10 yuan Alipay pays without a proven name: 10 is refused here, and 9.99 goes through on
  // the next line.
  expect((await transfer(newcomer, 10)).message).toContain('实名认证')
  expect((await transfer(newcomer, 9.99)).result.received_amount).toBe(9.99)

  // The number has spaces and the holder is a wrong name on purpose. The stored card must come
  // back without the spaces and with the name that was proved.
  const typed = {
    code: 'YXKGL',
    branch_information: '郑州支行',
    bank_card_number: ' 6214 8501 0203 0407 ',
    bind_mobile_number: newcomer.phone,
    place_account_opening: '郑州',
    account_holder: '别人',
  }
  const addCard = (changes = {}) => backend.call(newcomer, 'POST /application/add', { ...typed, ...changes })
  expect((await addCard()).message).toContain('实名认证')

  const prove = (identity_number: string) =>
    backend.call(newcomer, 'POST /user/edit/info', { id: newcomer.id, real_name: '赵小满', identity_number })
  // This number differs from the accepted one only in its last digit, which is the check digit of
  // an identity number. The next one is well formed, but its birth date lies in 2018, which is too
  // young.
  expect((await prove('410102199203150022')).message).toContain('格式')
  expect((await prove('410102201803150025')).message).toContain('16岁')
  expect((await prove('410102199203150021')).result).toBe(true)
  // The tax office could do nothing with it, so doing it again costs 1.00.
  const again = async () => (await backend.call(newcomer, 'GET /user/getStaff')).result.proves_again
  expect(await again()).toBe(0)
  await backend.operate(`POST names/${newcomer.phone}/refuse`)
  expect([await again(), await backend.openCards(newcomer)]).toEqual([1, expect.arrayContaining(['实名认证没有通过'])])
  expect((await prove('410102199203150021')).result).toBe(true)

  // Besides something empty and something without digits, this tries the right number with its
  // last digit raised by one, which breaks the check sum of card numbers.
  for (const bad of ['', 'abcdefghijklm', '6214850102030408']) {
    expect((await addCard({ bank_card_number: bad })).message).toBe('银行卡号格式不正确')
  }
  expect((await addCard()).result).toMatchObject({ bank_card_number: card, account_holder: '赵小满' })
  expect((await transfer(newcomer, 20, 3, card)).result.received_amount).toBe(20)
  // Of the 31.00 earned, 9.99 went to Alipay, 1.00 was the price of proving the name again, and
  // 20.00 went to the card, which leaves one cent.
  expect(await balance(newcomer)).toBe(1)

  // Both tables are searched as text, so neither number may stand in any column in readable form.
  const stored = JSON.stringify([...db.all('SELECT * FROM bank_cards'), ...db.all('SELECT * FROM identities')])
  expect(stored).not.toMatch(/6214850102030407|410102199203150021/)
  // Asking for the cards of somebody else by their staff id gives an empty list, not an error.
  const others = await backend.call(partner, 'POST /application/pageList', {
    code: 'YXKGL',
    searchFields: [{ fieldName: 'parent_id', compareSymbols: '=', value: newcomer.staffId }],
  })
  expect(others.result.records).toEqual([])
})

// The limits are tried one cent outside: 0.09 against 0.10, 200.01 against 200.00 and 9.99 against
// 10.00. Pay type 2 stands for Alipay and 3 for a card here, while 7 is no way at all. Each
// refusal must name its reason and leave the balance untouched.
test.each([
  ['more than the balance', 5000, 3, card, '可提现余额'],
  ['too little for Alipay', 0.09, 2, undefined, '最低0.10元'],
  ['too much for Alipay', 200.01, 2, undefined, '最高200.00元'],
  ['too little for a card', 9.99, 3, card, '最低10.00元'],
  ['no card', 20, 3, undefined, '银行卡'],
  ['somebody else’s card', 20, 3, '6225881234567898', '银行卡'],
  ['no way', 20, 7, undefined, '到账方式'],
  ['no amount', '', 2, undefined, '金额'],
  ['a negative amount', -20, 2, undefined, '金额'],
])('a withdrawal is refused: %s', async (_why, amount, payType, number, reason) => {
  const before = await balance(talent)
  expect(await transfer(talent, amount, payType as PayType, number)).toMatchObject({
    success: false,
    code: 400,
    message: expect.stringContaining(reason),
  })
  expect(await balance(talent)).toBe(before)
})

test('where nobody can be paid, no balance goes down', async () => {
  // One has arrived, and another one is due since nobody can be paid any more.
  advanceClock(msOf('25h'))
  const had = await balance(talent)
  expect((await transfer(talent, 20, 3, card)).success).toBe(true)
  // Another 25 hours, so the 20 yuan just sent are past their time before paying is switched off.
  advanceClock(msOf('25h'))
  // From here on the backend behaves as one that is served to others, until the stubs are removed.
  vi.stubEnv('NODE_ENV', 'production')
  vi.stubEnv('OPERATOR', 'on')
  giveBackPayouts()
  const answer = await transfer(talent, 20, 3, card)
  const { id: merchant_id } = people.merchant
  const wish = { merchant_id, money: 20, payType: payTypes.alipay, intention_key: newIntention() }
  const merchants = await backend.call(people.merchant, 'POST /task/capital/roll/out', wish)
  // The environment is restored before anything is checked. Otherwise a failed expectation would
  // leave the production settings to the tests that follow.
  vi.unstubAllEnvs()
  expect([answer.message, merchants.message]).toEqual(Array(2).fill(expect.stringContaining('提现还没有开通')))
  // The first 20 yuan have left and come back, and the refused withdrawal has taken nothing.
  expect(await balance(talent)).toBe(had)
})

test('money leaves at once, arrives with time, and comes back when the bank refuses it', async () => {
  await backend.operate('POST clock', { now: '2031-03-02 09:00:00' })
  earn({ key: 'bonus', cents: 3000_00, user: talent.id, by: 'service' })
  const had = await balance(talent)

  const quote = await quoteFor(talent, 1000)
  const ofMonth = { sum_amount: 1000, taxed_amount: 1000, sum_paying_taxes: 40 }
  // Within a month the first 800 are free of tax: (1000 - 800) × 20 % is 40, which leaves 960 to
  // be paid out.
  expect(quote).toEqual({ paying_taxes: 40, actual_amount: 960, ...ofMonth })
  expect((await transfer(talent, 1000, 3, card)).result).toEqual({ received_amount: 960 })
  // The balance goes down by the full 1000 at once, for the tax is a part of it and not added on
  // top.
  expect(await balance(talent)).toBe(had - 1000_00)
  // The bill reads 40 while the money is on its way. Later in this test it reads 50 after the
  // arrival, and 60 after a refusal.
  expect(await lastBill(talent)).toMatchObject({
    amount: '-1000.00',
    paying_taxes: '40.00',
    money_state: 40,
    end_time: null,
  })

  await backend.operate('POST clock', { advance: '25h' })
  const news = { page: 1, page_size: 1, sms_code: messageKinds.user, receiver: talent.staffId }
  const [told] = (await backend.call(talent, 'POST /sms/type', news)).result.records
  expect(told).toMatchObject({ title: '提现已到账', content: expect.stringContaining('960.00元') })
  expect(await backend.openCards(talent)).toContain('提现已到账')
  // The end is the moment when the payout was due, 24 hours after it was asked for, though the
  // clock already stands at 10:00 when the bill is read.
  expect(await lastBill(talent)).toMatchObject({
    money_state: 50,
    end_time: expect.stringMatching(/^2031-03-03 09:00/),
  })

  // The month is taxed as one: (2000 - 800) × 20 % less the 40 that were paid.
  expect((await transfer(talent, 1000, 3, card)).result.received_amount).toBe(800)
  // The first payout has arrived, so the second is the only one that the command can find.
  expect((await backend.operate(`POST payouts/${talent.phone}/refuse`)).done).toBe(true)
  expect(await lastBill(talent)).toMatchObject({ amount: '-1000.00', paying_taxes: '0.00', money_state: 60 })
  // Only the first 1000 are gone. The second came back whole, together with the 200 of tax that it
  // bore.
  expect(await balance(talent)).toBe(had - 1000_00)
  // The failed payout no longer counts, so the month stands at 1000 again. Half a yuan more makes
  // (1000.5 - 800) × 20 % = 40.1, of which 40 have been paid.
  expect((await quoteFor(talent, 0.5)).paying_taxes).toBe(0.1)
})

test('a withdrawal bears no more tax than it adds, whatever has failed before', async () => {
  await backend.operate('POST clock', { now: '2032-05-02 09:00:00' })
  earn({ key: 'another bonus', cents: 5000_00, user: talent.id, by: 'service' })
  // The first 800 bear nothing. The 3200 bring the month to 4000 and bear (4000 - 800) × 20 % =
  // 640. Above 4000 a fifth is deducted instead of 800, so 5000 bear 800 in all, and the last
  // payout bears the remaining 160.
  for (const amount of [800, 3200, 1000]) await transfer(talent, amount, 3, card)
  const sent = await backend.call(talent, 'POST /application/pageList', { code: 'WDSZMX', amount: '-3200.00' })
  // Without the 3200 the month holds 1800, which would bear 200, though only 160 were paid.
  // Another 10 make it 202: the new payout is charged the 2 that it adds, and not the 40 that are
  // missing from before.
  payoutFailed(sent.result.records[0]!.id)
  // The 1000 had borne 40 less than they would have without the payout that failed.
  expect(await quoteFor(talent, 10)).toMatchObject({ paying_taxes: 2, actual_amount: 8 })
})

test('one confirmation is one payout, however often it is sent, and another one is another', async () => {
  const had = await balance(talent)
  // This wish keeps one intention key and is sent several times, unlike what the helper transfer
  // does.
  const wish = {
    amount: 200,
    paying_taxes: (await quoteFor(talent, 200)).paying_taxes,
    payType: payTypes.alipay,
    intention_key: newIntention(),
  }
  const first = await send(talent, wish)
  // At once, twice at the same time, and long after; meanwhile the phone may have got its push code.
  const again = await Promise.all([send(talent, wish), send(talent, wish, 'push code')])
  await backend.operate('POST clock', { advance: '4s' })
  // A repeat gets the first answer word for word, not an error, so a phone that lost the answer
  // can simply ask again.
  for (const answer of [...again, await send(talent, wish)]) expect(answer).toEqual(first)
  expect(first.result.received_amount).toBe(200 - wish.paying_taxes)
  expect(await balance(talent)).toBe(had - 200_00)

  // A key that has been used cannot carry another amount; the user is asked to confirm anew.
  expect((await send(talent, { ...wish, amount: 100 })).message).toContain('重新确认')
  expect((await send(talent, { ...wish, intention_key: '' })).message).toContain('重新确认')
  expect(await balance(talent)).toBe(had - 200_00)

  // Equal amounts with keys of their own are no repeats: three more payouts of 200 bring the sum
  // to 800.
  for (let time = 0; time < 3; time++) expect((await transfer(talent, 200)).success).toBe(true)
  expect(await balance(talent)).toBe(had - 800_00)
})

test('two phones that withdraw everything at once get it once', async () => {
  // Together with the cent left by the first test this makes 150.01, enough for one withdrawal of
  // 150 but not for two.
  earn({ key: 'for two phones', cents: 150_00, user: newcomer.id, by: 'service' })
  const had = await balance(newcomer)
  const answers = await Promise.all([transfer(newcomer, 150), transfer(newcomer, 150)])
  // Either phone may win, so the outcomes are sorted, which puts false before true.
  expect(answers.map(({ success }) => success).sort()).toEqual([false, true])
  expect(await balance(newcomer)).toBe(had - 150_00)
})

test('a tax that has changed since the quote pays nothing until it was seen', async () => {
  await backend.operate('POST clock', { now: '2033-05-02 09:00:00' })
  earn({ key: 'taxed', cents: 3000_00, user: talent.id, by: 'service' })
  const wish = { amount: 500, payType: payTypes.bankCard, bank_card_number: card }
  // Nothing has been withdrawn in this month yet, so 500 are quoted without tax. The 800 sent next
  // use up what is free.
  const { paying_taxes } = await quoteFor(talent, 500)
  await transfer(talent, 800, 3, card)
  const had = await balance(talent)
  // Uses send with the old tax, since transfer would fetch a new quote and so never disagree.
  expect(await send(talent, { ...wish, paying_taxes, intention_key: newIntention() })).toMatchObject({
    success: false,
    code: 409,
  })
  expect(await balance(talent)).toBe(had)
  // With the new quote it goes through: (1300 - 800) × 20 % is 100, so 400 of the 500 arrive.
  expect((await transfer(talent, 500, 3, card)).result.received_amount).toBe(400)
})

test('the month of a person is taxed as one, though several accounts withdraw in it', async () => {
  await backend.operate('POST clock', { now: '2034-03-10 10:00:00' })
  const accounts = ['13911110001', '13911110002'].map((phone) => {
    const id = createUser({ phone, realname: '一人' })
    earn({ key: `twice ${id}`, cents: 800_00, user: id, by: 'service' })
    return { id, phone }
  })
  const [first, second] = accounts as [(typeof accounts)[0], (typeof accounts)[0]]
  // Both accounts prove the same identity number. The code goes to the first account's phone each
  // time, also when the second account proves it, and the clock moves on by 61 seconds in between.
  for (const account of accounts) {
    const person = { id: account.id, real_name: '赵一人', identity_number: '11010519491231002X' }
    await backend.call(account, 'GET /sys/sms', { mobile: first.phone, smsmode: 4 })
    const smscode = `${(await backend.operate(`GET sms/${first.phone}`)).code}`
    const proof = { ...person, holder_phone: first.phone, smscode }
    expect((await backend.call(account, 'POST /user/edit/info', proof)).success).toBe(true)
    await bindAlipay(account)
    await backend.operate('POST clock', { advance: '61s' })
  }
  // Alipay takes at most 200 at once, so four payouts use up exactly the 800 that are free in a
  // month.
  for (let time = 0; time < 4; time++) expect((await transfer(first, 200)).result.received_amount).toBe(200)
  // The second account has withdrawn nothing itself, yet its 200 bring the person to 1000 and bear
  // (1000 - 800) × 20 % = 40.
  expect(await quoteFor(second, 200)).toMatchObject({ paying_taxes: 40, sum_amount: 1000 })
  // The tax office says that the second one is somebody else.
  await backend.operate(`POST names/${second.phone}/refuse`)
  // Once its name has been refused, the account is counted by itself: 200 lie within the free 800.
  expect(await quoteFor(second, 200)).toMatchObject({ paying_taxes: 0, sum_amount: 200 })
})

test('a payout belongs to the month it was asked for in, though it arrives in the next', async () => {
  // Four hours before the year ends, so that the arrival after 24 hours falls into January.
  await backend.operate('POST clock', { now: '2034-12-31 20:00:00' })
  earn({ key: 'end of the year', cents: 5000_00, user: talent.id, by: 'service' })
  const { result } = await transfer(talent, 2000, 3, card)
  await backend.operate('POST clock', { advance: '25h' })

  const ofMonth = async (time: string) =>
    (
      await backend.call(talent, 'GET /task/capital/userBillPage', {
        code: 'WDSZMX',
        underway: 1,
        time,
        pageNo: 1,
        pageSize: 9999,
      })
    ).result.records
  // The tax is (2000 - 800) × 20 % = 240, a whole number of yuan, so adding ".00" gives the text
  // of the bill.
  expect((await ofMonth('2034-12'))[0]).toMatchObject({
    money_state: 50,
    amount: '-2000.00',
    paying_taxes: `${2000 - result.received_amount}.00`,
  })
  expect(await ofMonth('2035-01')).toEqual([])
  expect((await backend.call(talent, 'POST /mine/bill/month', { tabType: 0 })).result[0]).toEqual({ month: '2034-12' })
  // In January all 800 are free again: the payout that arrived in this month is not counted in it.
  expect(await quoteFor(talent, 800)).toMatchObject({ paying_taxes: 0, sum_amount: 800 })
})

test('the newest balance stands first, whatever has arrived since, and failed payouts where the money came back', async () => {
  await backend.operate('POST clock', { now: '2036-12-31 10:00:00' })
  earn({ key: 'before the payouts', cents: 500_00, user: talent.id, by: 'service' })
  await transfer(talent, 100)
  await backend.operate('POST clock', { advance: '1h' })
  earn({ key: 'after the payout', cents: 1_00, user: talent.id, by: 'service' })
  await backend.operate('POST clock', { advance: '3h' })
  // The 100 were asked for at 10:00 and the yuan was earned at 11:00. Although the payout has
  // arrived since, the income stays on top, and its balance is the present one.
  expect(await lastBill(talent)).toMatchObject({ amount: '1.00', balance: ((await balance(talent)) / 100).toFixed(2) })

  // Asked for at 14:00 on the last day of December. Eleven hours later it is 01:00 in January, and
  // a payout to a card is still under way, so it can be refused.
  await transfer(talent, 50, 3, card)
  await backend.operate('POST clock', { advance: '11h' })
  await backend.operate(`POST payouts/${talent.phone}/refuse`)
  earn({ key: 'in the new year', cents: 1_00, user: talent.id, by: 'service' })
  const { records } = (
    await backend.call(talent, 'GET /task/capital/userBillPage', {
      code: 'WDSZMX',
      underway: 1,
      time: '2037-01',
      pageNo: 1,
      pageSize: 9999,
    })
  ).result
  // The failed payout is listed under January, when the money came back, though it was asked for
  // in December. The later income stands above it.
  expect(records.map(({ amount, money_state }) => [amount, money_state])).toEqual([
    ['1.00', 20],
    ['-50.00', 60],
  ])
})

test('WeChat gets small amounts within a minute, three times a day', async () => {
  const deposit = (amount: string) =>
    backend.call(partner, 'POST /wx/pay/withdraw/deposit', {
      amount,
      mobile_phone_code: '',
      intention_key: newIntention(),
    })
  expect((await deposit('1.00')).message).toBe('请先完成授权，才能提现')
  // Writes the binding straight into the database in place of the authorisation that the refusal
  // above asks for.
  db.update('staff', partner.staffId, { wechat_openid: 'bound' })
  await backend.operate('POST clock', { now: '2036-03-10 08:00:00' })
  const arrivals: string[] = []
  // The first two come to exactly 50.00 and arrive within a minute. One cent more goes beyond what
  // is quick on one day and takes 24 hours.
  for (const amount of ['1.00', '49.00', '0.01']) arrivals.push((await deposit(amount)).result.arrival_time)
  // The limit is one for the whole day.
  expect(arrivals.map((time) => time.slice(0, 16))).toEqual([
    '2036-03-10 08:01',
    '2036-03-10 08:01',
    '2036-03-11 08:00',
  ])
  // The three before have used up the number of withdrawals for the day, whatever their amounts
  // and arrivals.
  expect((await deposit('3.00')).message).toContain('3次')

  // Two minutes are enough for the quick ones, while the single cent stays on its way with state
  // 40.
  await backend.operate('POST clock', { advance: '2m' })
  const ways = { code: 'WDSZMX', way: '微信提现' }
  const { records } = (await backend.call(partner, 'POST /application/pageList', ways)).result
  expect(records.map(({ amount, money_state }) => [amount, money_state])).toEqual([
    ['-0.01', 40],
    ['-49.00', 50],
    ['-1.00', 50],
  ])
})
