/*
 * Follows a merchant's money through the backend: recharges, transfers by hand, payouts, bank
 * cards, the export of bills, the monthly plan and the page of a task. The tests share one backend
 * and one merchant, and the clock only moves forward, so what one test books is still there in the
 * next. Most therefore compare with a balance read beforehand, or look for bills and tasks of
 * their own. The test of cover needs no backend, as it works on plain numbers.
 */
import { strFromU8, unzipSync } from 'fflate'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { messageKinds } from '../../../contract/messages'
import { settlementStates, payTypes } from '../../../contract/money'
import { takeStates } from '../../../contract/tasks/takes'
import { after, before, today } from '../../core/clock'
import { db } from '../../core/database'
import { giveGift, topUp, transferOut } from '../../core/movements'
import { freeze, pay, refund, takeBackPay } from '../../core/taskMoney'
import { newIntention, people, startBackend } from '../../testing'
import { cover } from './fundPlans'

const { talent, merchant } = people

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => {
  backend = await startBackend()
})
afterAll(() => backend.stop())

const available = async () =>
  Number((await backend.call(merchant, 'POST /task/getMerchantInfoById', { id: merchant.id })).result?.available_amount)

/**
 * One page is large enough for all bills, and the newest comes first. What is passed as more is
 * spread last, so it can narrow the list or override the page size.
 */
const bills = async (user = merchant, more = {}) =>
  (await backend.call(user, 'POST /application/pageList', { code: 'RWSJZDB', pageSize: 9999, ...more })).result.records

/**
 * The backend plans whole months, so the day is picked from its month. A day that is not in the
 * plan gives an empty list.
 */
const planOn = async (day: string) => {
  const { result } = await backend.call(merchant, 'POST /task/capital/steward', {
    merchant_id: merchant.id,
    month: day.slice(0, 7),
  })
  return result.list.find(({ date }) => date === day)?.list ?? []
}

test('a recharge counts when its provider says so, once, and for what it costs', async () => {
  const before = await available()
  // The app's sums are not believed: 100.00 cost 101.00.
  const sent = { money: '100.009', charges: '0.01', total_amount: '0.01', payType: payTypes.alipay }
  const { result } = await backend.call(merchant, 'POST /task/capital/roll/in', sent)
  // The order holds the amount and the address to which the provider reports; both are used below
  // in the provider's place.
  const { amount, notify } = JSON.parse(result.pay) as { amount: string; notify: string }
  expect(amount).toBe('101.00')

  // Plays the provider and answers only whether the notice was accepted.
  const notice = async (address: string, paid: string) =>
    (await fetch(backend.url + address, { method: 'POST', body: JSON.stringify({ provider: 'alipay', amount: paid }) }))
      .ok
  // The right address with a wrong amount must not count.
  expect(await notice(notify, '0.01')).toBe(false)
  // The question mark starts an empty query, so the secret that arrives lacks its last character.
  expect(await notice(`${notify.slice(0, -1)}?`, amount)).toBe(false)
  expect(await available()).toBe(before)

  // Both notices are accepted, since a provider may repeat itself, but the money is added once. Of
  // the 101.00 paid, 100 reaches the balance.
  expect(await Promise.all([notice(notify, amount), notice(notify, amount)])).toEqual([true, true])
  expect(await available()).toBe(before + 100)
  expect((await bills())[0]).toMatchObject({ type: 1, type_name: '转入', money: 100, title: '支付宝充值' })
  expect((await backend.call(merchant, 'POST /task/capital/roll/in', { ...sent, money: '9.99' })).message).toContain(
    '10元',
  )
})

test('a transfer by hand is known by its message, and asking about one creates nothing', async () => {
  const card = '6225881234567898'
  const ask = (bank_card_number: string) => backend.call(merchant, 'POST /task/capital/roll/in', { bank_card_number })
  const state = async () => (await backend.call(merchant, 'POST /pay/queryAccount')).result

  const voucher = (await backend.call(merchant, 'POST /pay/accountRecharge', { recharge_amount: '50.00' })).result
  const [before, had] = [await available(), await bills()]
  // Nothing has arrived yet, so both ways of asking find nothing, and the list of bills must be
  // the same as before.
  expect(await state()).toContain('暂未查到')
  expect((await ask(card)).code).toBe(400)
  expect(await bills()).toEqual(had)

  // The message is sent in small letters and must still be recognised. The amount differs from the
  // 50.00 announced, and what has really come counts.
  const transfer = { message: voucher.describe.toLowerCase(), amount: '48.50', number: 'T-1', card }
  expect(await backend.operate('POST transfers', { ...transfer, message: 'WRONG' })).toHaveProperty('error')
  await backend.operate('POST transfers', transfer)
  // The same transfer, with the same number, is reported twice: one credit of 48.50 and one
  // message must come of it.
  await backend.operate('POST transfers', transfer)
  expect(await available()).toBe(before + 48.5)
  const told = { sms_code: messageKinds.work, receiver: merchant.staffId, page: 1, page_size: 50 }
  const { records } = (await backend.call(merchant, 'POST /sms/type', told)).result
  expect(records.filter(({ content }) => content.includes('48.50元'))).toHaveLength(1)
  // The phone has closed the app meanwhile, and shows the voucher anew.
  await backend.operate('POST clock', { advance: '5m' })
  await backend.call(merchant, 'POST /pay/accountRecharge', { recharge_amount: '50.00' })
  // Asking for a voucher again must not hide the transfer that has already come in.
  expect(await state()).toContain('48.50')
  expect((await ask(card)).code).toBe(200)
  // Another card finds nothing, although a transfer has arrived.
  expect((await ask('6214850102030407')).code).toBe(400)
})

test('money goes out within its limits and comes back when it can’t be paid', async () => {
  const takeOut = (money: number, user = merchant) => {
    // The id of somebody else is sent on purpose: the money must still leave the caller's own
    // account. A new key for each call makes it a wish of its own.
    const wish = { merchant_id: talent.id, money, payType: payTypes.alipay, intention_key: newIntention() }
    return backend.call(user, 'POST /task/capital/roll/out', wish)
  }
  const before = await available()
  // One sum lies below the limits and one above; 150.5 and, further down, 1 lie within them.
  for (const money of [0.29, 200.01]) expect((await takeOut(money)).success).toBe(false)
  expect((await takeOut(150.5)).success).toBe(true)
  // The money is gone from the balance as soon as the wish is accepted, before anybody has paid it
  // out.
  expect(await available()).toBe(before - 150.5)
  await backend.operate(`POST payouts/${merchant.phone}/refuse`)
  expect(await available()).toBe(before)
  // The newest comes first, so the return stands before the payout. The payout's own bill is
  // changed too: its title tells of the failure, and its times are emptied.
  const [back, out] = await bills()
  expect(back).toMatchObject({ type: 4, money: 150.5, title: '提现失败退回' })
  expect(out).toMatchObject({ type: 2, title: '提现到支付宝（失败，已退回）', thaw_time: null, end_time: null })
  const asked = { sms_code: messageKinds.user, receiver: merchant.staffId, page: 1, page_size: 1 }
  const told = await backend.call(merchant, 'POST /sms/type', asked)
  expect(told.result.records[0]?.content).toContain('150.50元未能到账')
  // A card leads back there until they have tried again.
  const card = async () => (await backend.cards(merchant, '150.50元未能到账'))[0]
  expect(await card()).toMatchObject({ complete_status: 0, button_path: expect.stringContaining('fundTransferOut') })
  // The new attempt is made a minute after the failure, and completes the card.
  await backend.operate('POST clock', { advance: '1m' })
  await takeOut(1)
  expect(await card()).toMatchObject({ complete_status: 1 })
  expect((await takeOut(1, talent)).code).toBe(403)
})

test('a bank account that is sent again stands in the list once, with what was typed last', async () => {
  const typed = {
    merchant_id: '',
    bank_name: '招商银行',
    bank_card_number: '6214850102030407',
    payee: '周成',
    mobile_phone_number: merchant.phone,
  }
  // The same branch twice, then another one: the number of the card stays the same, so the entry
  // is overwritten and not added to.
  for (const branch of ['郑州支行', '郑州支行', '农业路支行']) {
    expect((await backend.call(merchant, 'POST /task/capital/bind/bank/card', { ...typed, branch })).success).toBe(true)
  }
  const { records } = (await backend.call(merchant, 'POST /application/pageList', { code: 'RWSJZHGL' })).result
  expect(records.map(({ branch }) => branch)).toEqual(['农业路支行'])
})

test('bills are exported as a file of texts and numbers, which only their merchant gets', async () => {
  const owner = merchant.id
  const task = { id: 'exported', name: '', number: '', merchantId: owner, merchantName: '' }
  // A title that a spreadsheet could take for a formula; it has to arrive as text.
  topUp({ key: 'formula', cents: 12_34, merchant: owner, title: '=HYPERLINK("http://x")' })
  giveGift({ key: 'exported gift', cents: 1000_00, merchant: owner })
  // Of these 10.00, a tenth is taken from the gift money and the other 9.00 from the available
  // money. The refund puts both parts back.
  freeze({ key: 'exported', cents: 10_00, task })
  refund({ key: 'exported', task })
  transferOut({ key: 'exported out', cents: 1_11, owner, way: '', arrives: after('1h') })
  // The transfer out arrives after an hour, so by now it is through, and it still fills just one
  // row.
  await backend.operate('POST clock', { advance: '24h' })
  const wish = { merchant_id: merchant.id, type: null, dateType: 'week', start_time: null, end_time: null } as const
  const address = (await backend.call(merchant, 'GET /task/capital/billExcelExport', wish)) as string
  expect(address).toMatch(/\.xlsx$/)

  const file = await fetch(backend.url + address)
  // An xlsx file is a zip archive of XML parts: texts lie in sharedStrings.xml, and a formula
  // would stand in an f element of the sheet.
  const parts = unzipSync(new Uint8Array(await file.arrayBuffer()))
  const part = (name: string) => strFromU8(parts[`xl/${name}`]!)
  expect(part('sharedStrings.xml')).toContain('<t>=HYPERLINK(')
  const rows = part('worksheets/sheet1.xml').split('<row ')
  expect(rows.join()).not.toContain('<f>')
  // How the available, the frozen and the gift money have changed.
  const amounts = rows
    .slice(-5)
    .map((row) =>
      ['E', 'F', 'G'].map((column) => Number(new RegExp(`r="${column}\\d+"[^>]*><v>([^<]+)`).exec(row)?.[1])),
    )
  // The last five rows are the five movements above, oldest first. A cell that is missing would
  // give NaN and not 0, so the zeros must be written as well.
  expect(amounts).toEqual([
    [12.34, 0, 0],
    [0, 0, 1000],
    [-9, 10, -1],
    [9, -10, 1],
    [-1.11, 0, 0],
  ])

  expect((await fetch(`${backend.url}/exports/guess/bills.xlsx`)).status).toBe(404)
  // Fetched in a loop, it would keep everybody else's photos and files waiting.
  const again: boolean[] = []
  while (again.length < 20) again.push((await fetch(backend.url + address)).ok)
  // The download above was the first, so nine more make ten, and the rest are turned away.
  expect(again.filter(Boolean)).toHaveLength(9)
  const another = (await backend.call(merchant, 'GET /task/capital/billExcelExport', wish)) as string
  // A new address brings no new allowance: the merchant still gets one, but fetching it fails.
  expect((await fetch(backend.url + another)).ok).toBe(false)
  await backend.operate('POST clock', { advance: '2h' })
  // Two hours later the address itself is gone, hence 404.
  expect((await fetch(backend.url + address)).status).toBe(404)
})

// The first span is 94 days long, and the second ends a day before it starts. The reason is the
// part of the message that has to be there.
test.each([
  ['2030-01-01', '2030-04-05', '三个月'],
  ['2030-02-02', '2030-02-01', '结束日期'],
  ['', '2030-02-01', '请选择'],
])('no export from "%s" to "%s"', async (start_time, end_time, reason) => {
  const wish = { merchant_id: merchant.id, type: 1, dateType: 'custom', start_time, end_time } as const
  expect(await backend.call(merchant, 'GET /task/capital/billExcelExport', wish)).toMatchObject({
    success: false,
    message: expect.stringContaining(reason),
  })
})

test('a task’s frozen money pays first, then what is available, day by day', () => {
  const due = (task_id: string, cents: number) => ({ key: '', task_id, task_name: '', date: '', cents })
  const coming = [due('a', 50), due('a', 80), due('b', 30), due('a', 20)]
  const covered = cover(coming, 50, (task) => (task === 'a' ? 100 : 0))
  // The 100 frozen for a pay its first 50 and leave 50 for the 80, which takes 30 more from the
  // available 50. Of the 20 left, b gets all and lacks 10, and the last pay lacks its whole 20.
  expect(covered.map(({ missing }) => missing)).toEqual([0, 0, 10, 20])
  // What is owed is paid first from what comes in, but keeps nothing from being settled that is set aside.
  const owing = cover(coming, -50, (task) => (task === 'a' ? 100 : 0))
  // The first pay is still covered by frozen money. The second lacks 30 after the other frozen 50,
  // and the debt of 50 is added there, which makes 80; later pays lack only their own amount.
  expect(owing.map(({ missing }) => missing)).toEqual([0, 80, 30, 20])
})

test('the plan of a month tells pays that went through from those that were taken back', async () => {
  const task = { id: 'planned', name: '计划', number: '', merchantId: merchant.id, merchantName: '' }
  topUp({ key: 'planned', cents: 20_00, merchant: merchant.id, title: '' })
  freeze({ key: 'planned budget', cents: 20_00, task })
  // The pays thaw in seven days, but the plan shows them under today, the day on which they were
  // made.
  for (const key of ['kept', 'returned']) pay({ key, cents: 10_00, task, talent: talent.id, thawTime: after('7d') })
  takeBackPay('returned')
  const planned = (await planOn(today())).filter(({ task_name }) => task_name === task.name)
  // A pay that was taken back stays in the plan, with another status and a reason.
  expect(planned.map(({ id, implementation_status, reason }) => [id, implementation_status, reason])).toEqual([
    ['kept', 1, ''],
    ['returned', 0, '酬劳已退回'],
  ])
})

test('work under way is planned for the day on which it is due, and from then on for today until it is paid', async () => {
  // Any two submitted pieces of work will do, because their deadlines are set below; the samples
  // must hold at least two.
  const atWork = db.all<{ id: string }>(
    'SELECT id FROM takes WHERE merchant_id = ? AND status = ? LIMIT 2',
    merchant.id,
    takeStates.submitted,
  )
  const [late, yesterday] = [atWork[1]!.id, before('1d').slice(0, 10)]
  db.update('takes', atWork[0]!.id, { feedback_deadline: today() })
  db.update('takes', late, { feedback_deadline: yesterday })
  const stateOf = async (day: string, id: string) =>
    (await planOn(day)).find((one) => one.id === id)?.implementation_status
  expect(await stateOf(today(), atWork[0]!.id)).toBe(settlementStates.covered)
  // It was due yesterday and is still unpaid, so it has moved to today's list.
  expect(await stateOf(today(), late)).toBe(settlementStates.covered)
  db.update('takes', late, { status: takeStates.settled })
  // Once it is settled, it is no longer planned as work that is due.
  expect(await stateOf(today(), late)).toBeUndefined()
})

test('a task’s bills add up for its merchant and stay closed to others', async () => {
  // Type 5 are the freezes, among which the task is found by its name to learn its id.
  const frozen = await bills(merchant, { type: 5 })
  const task_id = `${frozen.find(({ task_name }) => task_name === '周末直播助播')?.task_id}`
  const { result } = await backend.call(merchant, 'GET /task/getBillingDetails', { task_id })
  expect(result).toMatchObject({ task_title: '周末直播助播', task_total: '400.00', accumulated_settlement: '390.00' })
  // Type 3 are settlements, to which service fees belong too; they are left out here, as only pays
  // bear the earner's name.
  const paid = result.taskMerchantBill.filter(({ type, title }) => type === 3 && !title.includes('服务费'))
  expect(new Set(paid.map(({ title }) => title))).toEqual(new Set(['工作酬劳（林晓）']))
  // The talent who earned the money can neither open the page of the task nor see a bill in the
  // merchants' list.
  expect((await backend.call(talent, 'GET /task/getBillingDetails', { task_id })).success).toBe(false)
  expect(await bills(talent)).toEqual([])
})
