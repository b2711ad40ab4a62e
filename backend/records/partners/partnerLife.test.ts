/*
 * Plays whole months of a partner's account by moving the backend's clock and sending the requests
 * of partners and operator. The helpers build on each other: meetMonth fills the current month
 * with the customers and orders it asks for, the clock goes past the month's end, and paid reads
 * the wallet, so that the difference between two readings is what the month brought. Cards are
 * compared by title, state and path. Amounts in the wallet and in bills are cents, while the
 * answers to requests give yuan as text.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { after } from '../../core/clock'
import { db } from '../../core/database'
import { holdings } from '../../core/ledger'
import { earn } from '../../core/movements'
import { letDayPass } from '../../core/passing'
import { neighbours } from '../../seeds/home'
import { people, setClock, startBackend } from '../../testing'
import { noteReturn } from '../people/formerNumbers'
import { createUser, needUser } from '../people/users'
import { monthAfter, monthSpan, thisMonth } from './months'
import { memberParts } from './subsidyPay'
import { indicators } from './steps'

/** What a partner lives through, by what they ask themselves and by what the operator plays. */

let backend: Awaited<ReturnType<typeof startBackend>>
// Each test begins with its own backend on 9 March 2027 at 10:00. The deadlines and days written
// out in the tests are counted from there, so another start would break them.
beforeEach(async () => {
  backend = await startBackend()
  await backend.operate('POST clock', { now: '2027-03-09 10:00:00' })
  await backend.operate('POST reset')
})
afterEach(() => backend.stop())

const { invited, supervisor } = people
type Person = typeof invited

const cards = async (who: Person, task_content = '') =>
  (await backend.cards(who, task_content)).map(({ title, task_state, button_path }) => ({
    title,
    task_state,
    button_path,
  }))
async function putAway(who: Person, content: string) {
  const ids = (await backend.cards(who, content)).map(({ id }) => id)
  await backend.call(who, 'POST /task_processing_center/updateById', { ids })
  await backend.operate('POST clock', { advance: '1m' })
}
const account = async (who: Person) =>
  (
    await backend.call(who, 'GET /indicator_statistics/queryPersonalIndicatorByStaffId', {
      staffId: who.staffId,
      yearMonth: thisMonth(),
    })
  ).result
const open = (who: Person) =>
  backend.call(who, 'POST /qel_project/public/open_partnership_account', {
    staff_id: who.staffId,
    characteristic: 'INVITATION_ACTIVATE',
  })
const openWeChat = (who: Person) => backend.call(who, 'POST /tarvoPartner/public/addUser', { full_id: who.staffId })
/**
 * The request comes first, so that the wallet is read after whatever it settles. Money still
 * frozen is not in the result, which is why some tests read the holdings themselves.
 */
const paid = async (who: Person) => {
  await backend.call(who, 'GET /user/getStaff', {})
  return holdings('wallet', who.id).available
}

/** In cents, what somebody was given as subsidy, also what still waits. */
const subsidies = ({ id }: { id: string }) =>
  db.one<{ cents: number }>(
    "SELECT sum(money) AS cents FROM bills WHERE movement = 'earn by subsidy' AND owner_id = ?",
    id,
  )!.cents

/**
 * How many customers do each thing. Counting starts at the first customer every time, so ten
 * people are enough for the 60 acts, and the first four of them do all eight.
 */
const wanted = { contact: 10, privacy: 10, founder: 10, company: 10, install: 6, vote: 6, free: 4, health: 4 }
/** 15 percent of its two orders. */
const commission = 3000
/** Leads new customers through everything that a month asks for. */
async function meetMonth({ phone }: Person) {
  const month = thisMonth().replace('-', '')
  // The number holds month, partner and index: customer 7 in March 2027 of a partner whose phone
  // ends in 12 gets 13727031207. Another month or partner thus brings other customers.
  const customer = (at: number) => `137${month.slice(2)}${phone.slice(-2)}${`${at}`.padStart(2, '0')}`
  for (const [did, count] of Object.entries(wanted))
    for (let at = 0; at < count; at++) {
      const sent = { customer: customer(at), through: phone, goods: '赣南脐橙 5斤装' }
      expect(await backend.operate(`POST customers/${did}`, sent)).toHaveProperty('customer')
    }
  // The first two customers each pay 100 yuan, which makes the 3000 cents of commission. Month,
  // phone and index form the order's number, by which later steps send it back; a second call in
  // the same month would use the same numbers again.
  for (const at of [0, 1]) {
    const order = { customer: customer(at), goods: '赣南脐橙 5斤装', amount: 100 }
    await backend.operate(`POST shop/${month}${phone}${at}/paid`, order)
  }
}

test('whoever has invited thirty people opens the account, meets a month, and gets subsidy, commission and a higher level', async () => {
  expect(await cards(invited, '达到了30人')).toMatchObject([{ button_path: '/pages_mine/subsidy/subsidy-info' }])
  expect((await open(invited)).success).toBe(true)
  expect(await cards(invited, '达到了30人')).toMatchObject([{ task_state: 1 }])
  await openWeChat(invited)
  await backend.operate(`POST partners/${invited.phone}/join`)
  expect(await account(invited)).toMatchObject({ completion_score: 16, user_level: 1 })
  await meetMonth(invited)
  expect(await account(invited)).toMatchObject({ completion_score: 100, user_level: 1 })

  const had = await paid(invited)
  // The last second of March brings nothing yet; the first of April brings 100,000 cents of
  // subsidy and 3000 of commission. The new month begins at a score of 0, by then on level 2.
  setClock('2027-03-31 23:59:59')
  expect(await paid(invited)).toBe(had)
  setClock('2027-04-01 00:00:00')
  expect((await paid(invited)) - had).toBe(100_000 + commission)
  expect(await account(invited)).toMatchObject({ completion_score: 0, user_level: 2 })
  expect(await cards(invited, '已升为主管级合伙人。合伙人权益延长到5月10日。')).toMatchObject([
    { title: '3月保底补贴已到账' },
  ])
})

// Steps are played in order: three have names, and the others are times by which the clock moves.
// The 3 days go past the 2 allowed for joining, and 30 days from 9 March lead into April, after
// the month to be paid. Commission is expected in every case, whatever becomes of the subsidy.
test.each([
  ['nothing without an account in enterprise WeChat', [], 0],
  ['its subsidy with one that was joined in time', ['open', 'join'], 100_000],
  ['nothing when it was joined too late', ['open', '3d', 'join'], 0],
  ['its subsidy when the late joining was paid for', ['open', '3d', 'pay'], 100_000],
  ['nothing when the account was opened afterwards', ['30d', 'open', 'join'], 0],
])('a month that was met brings %s', async (_, steps, cents) => {
  await open(invited)
  await meetMonth(invited)
  const had = await paid(invited)
  for (const step of steps) {
    if (step === 'open') await openWeChat(invited)
    else if (step === 'join') await backend.operate(`POST partners/${invited.phone}/join`)
    else if (step === 'pay') await backend.operate(`POST partners/${invited.phone}/join`, { fee: 298 })
    else await backend.operate('POST clock', { advance: step })
  }
  setClock('2027-04-15 10:00:00')
  expect((await paid(invited)) - had).toBe(cents + commission)
})

test('whoever isn’t paid any subsidy as things stand reads what it takes', async () => {
  // Gives the reason why no subsidy would be paid, and whether a card says the same. Without a
  // reason, the card must hold the sentence on payment in the following month instead. The
  // indicators' card is put away in between, so each call also moves the clock by a minute.
  const lack = async () => {
    const { result } = await backend.call(invited, 'GET /indicator_statistics/query_today_pending_targets', {
      staff_id: '',
    })
    await putAway(invited, '指标已经下达')
    const told = await backend.cards(invited, '看看今天可以完成哪几项')
    return [result.lacks, told.some(({ task_content }) => task_content.includes(result.lacks ?? '满100分时次月发放'))]
  }
  expect(await lack()).toEqual(['开通合伙人后才发放补贴', false])
  await open(invited)
  const inMarch = '最晚3月31日开通企业微信，并在2天内加入，3月的补贴才会发放'
  expect(await lack()).toEqual([inMarch, true])
  const asked = async () => (await cards(invited)).filter(({ title }) => title === '开通企业微信')
  expect(await asked()).toMatchObject([{ task_state: 0 }])
  // The month and its subsidy are over, and the next one asks again.
  setClock('2027-04-01 10:00:00')
  expect(await asked()).toMatchObject([{ task_state: 0 }, { task_state: 2 }])
  await openWeChat(invited)
  expect(await lack()).toEqual(['4月3日10:00前加入企业微信，补贴才会发放', true])
  await backend.operate('POST clock', { advance: '3d' })
  expect(await lack()).toEqual([expect.stringContaining('已收回'), true])
  await backend.operate(`POST partners/${invited.phone}/join`, { fee: 298 })
  expect(await lack()).toEqual([undefined, true])
  await backend.operate('POST clock', { advance: '90d' })
  expect((await lack())[0]).toBe('合伙人权益已到期，续期后才发放补贴')
})

test('a month that ended just after the account was opened waits until it is known who has joined', async () => {
  await open(invited)
  await meetMonth(invited)
  setClock('2027-03-31 20:00:00')
  // An account that ended with the month goes on as well.
  db.update('partners', invited.staffId, { end_time: monthSpan().to })
  await openWeChat(invited)
  const had = await paid(invited)
  expect(await cards(invited, '前没有加入')).toMatchObject([{ title: '请在2天内加入企业微信', task_state: 0 }])
  setClock('2027-04-01 10:00:00')
  // Commission doesn't wait for the joining, but the subsidy does: the two days for it run until 2
  // April at 20:00, so on the 1st it is still open whether the month counts.
  expect(await paid(invited)).toBe(had + commission)
  expect(await backend.openCards(invited)).not.toContain('合伙人权益已到期')
  // Whoever has gone there by the card has joined.
  const [card] = await backend.cards(invited, '前没有加入')
  await backend.call(invited, 'POST /task_processing_center/updateById', { ids: [card!.id] })
  expect(await paid(invited)).toBe(had + commission + 100_000)
})

test('deals that are given up before a month is settled bring nothing', async () => {
  await open(invited)
  setClock('2027-03-31 20:00:00')
  await meetMonth(invited)
  await openWeChat(invited)
  const had = await paid(invited)
  setClock('2027-04-01 10:00:00')
  await paid(invited)
  // Both orders go back while the subsidy still waits for the joining on the next line. Afterwards
  // neither the 3000 cents of commission nor the 100,000 of subsidy may remain, so the wallet ends
  // where it began.
  for (const at of [0, 1]) await backend.operate(`POST shop/202703${invited.phone}${at}/refunded`, {})
  await backend.operate(`POST partners/${invited.phone}/join`)
  expect((await paid(invited)) - had).toBe(0)
})

test('an account is extended by the first subsidy that stays', async () => {
  await open(invited)
  await openWeChat(invited)
  await backend.operate(`POST partners/${invited.phone}/join`)
  setClock('2027-03-30 10:00:00')
  await meetMonth(invited)
  setClock('2027-04-01 10:00:00')
  expect(await cards(invited, '延长到5月10日')).toMatchObject([{ title: '3月保底补贴4月16日到账' }])
  // With one order sent back, March's subsidy falls away before it arrives on 16 April. April's is
  // then the first that stays, and carries the account to 10 June. May is met as well but adds no
  // third card, as a later subsidy doesn't extend the account again.
  await backend.operate(`POST shop/202703${invited.phone}0/refunded`, {})
  await meetMonth(invited)
  setClock('2027-05-01 10:00:00')
  expect(await cards(invited, '延长到6月10日')).toMatchObject([{ title: '4月保底补贴已到账' }])
  await meetMonth(invited)
  setClock('2027-06-01 10:00:00')
  expect(await cards(invited, '延长到')).toHaveLength(2)
})

test('a month that was paid stays so when one of its customers turns out to be the partner, and others send goods back', async () => {
  await open(invited)
  await openWeChat(invited)
  await backend.operate(`POST partners/${invited.phone}/join`)
  setClock('2027-03-30 10:00:00')
  await meetMonth(invited)
  const more = { customer: '13600000001', goods: '赣南脐橙 5斤装', through: invited.phone }
  await backend.operate('POST shop/more/paid', more)
  setClock('2027-04-01 10:00:00')
  await paid(invited)
  // The number is that of the tenth customer from meetMonth, who now proves to be the partner. The
  // order sent back next belongs to somebody outside those ten. Neither may take away the subsidy
  // already given.
  noteReturn(createUser({ phone: `1372703${invited.phone.slice(-2)}09` }), invited.id)
  await backend.operate('POST shop/more/refunded', {})
  expect(subsidies(invited)).toBe(100_000)
})

test('what a leader earns by sales waits until the goods can’t be sent back, and goes with them', async () => {
  await backend.operate(`POST partners/${supervisor.phone}/level`, { level: 3 })
  await openWeChat(supervisor)
  await meetMonth(supervisor)
  const sell = (order: string, through: string) =>
    backend.operate(`POST shop/${order}/paid`, {
      customer: `1360000000${order}`,
      goods: '赣南脐橙 5斤装',
      amount: 2000,
      through,
    })
  setClock('2027-03-31 20:00:00')
  await sell('1', neighbours.suqing)
  await sell('2', neighbours.mayuanhang)
  await paid(supervisor)
  setClock('2027-04-01 10:00:00')
  await paid(supervisor)
  const waiting = () => holdings('wallet', supervisor.id).frozen
  const sums = async () => {
    const march = { staff_id: '', year_month: '2027-03' }
    const { result } = await backend.call(supervisor, 'GET /indicator_statistics/query_guaranteed_subsidy', march)
    return [result.total_subsidy, result.departmental_performance_subsidy]
  }
  // 15 percent of the two sales of 2000 yuan are 600.00, which wait as 60,000 cents. After one
  // return 300.00 of them are left, while the other 1200.00 of the total stays as it was.
  expect([waiting(), await sums()]).toEqual([60_000, ['1800.00', '600.00']])
  await backend.operate('POST shop/2/refunded', {})
  expect([waiting(), await sums()]).toEqual([30_000, ['1500.00', '300.00']])
  expect(await cards(supervisor, '已扣除')).toMatchObject([{ title: '3月部门业绩补贴有变动' }])
  const had = holdings('wallet', supervisor.id).available
  setClock('2027-04-16 10:00:00')
  await paid(supervisor)
  expect([waiting(), holdings('wallet', supervisor.id).available - had]).toEqual([0, 30_000])
})

test('a leader is paid for all members but the one whom another leader was paid for already', async () => {
  await backend.operate(`POST partners/${supervisor.phone}/level`, { level: 3 })
  await openWeChat(supervisor)
  await meetMonth(supervisor)
  for (const through of [neighbours.suqing, neighbours.mayuanhang]) {
    const order = { customer: `136${through.slice(3)}`, goods: '赣南脐橙 5斤装', amount: 2000, through }
    await backend.operate(`POST shop/${through}/paid`, order)
  }
  const { staffId } = needUser(neighbours.suqing)
  // Each part for this member is booked in advance to another user, under the key that belongs to
  // member and month. The 100 cents don't matter; the taken key is what keeps the supervisor from
  // being paid for the same member again.
  for (const { keyOf } of Object.values(memberParts))
    earn({ key: keyOf(staffId, monthSpan()), cents: 100, user: invited.id, by: 'subsidy' })
  setClock('2027-04-01 10:00:00')
  await paid(supervisor)
  // 100,000 cents for the supervisor's own month, and 30,000 for the other member's sale: 15
  // percent of 2000 yuan.
  expect(subsidies(supervisor)).toBe(130_000)
})

// Each row gives when the former leader's account ends, which of the two leaders joins late and is
// therefore settled last (0 the former, 1 the next), and what both get. 100,000 is for a leader's
// own month, 20,000 for what the member meets on 9 March, and 30,000 for the member's sale on 14
// March, which goes to whoever leads them on that day.
test.each([
  ['first', '2027-03-12 23:59:59', 1, [120_000, 130_000]],
  ['last', '2027-03-12 23:59:59', 0, [120_000, 130_000]],
  ['after the member has left on the 1st', '2027-03-31 23:59:59', 0, [150_000, 100_000]],
])(
  'what a member has met counts for one leader each, where the former one is settled %s',
  async (_, end, joinsLate, sums) => {
    const [former, next, member] = [supervisor, needUser(neighbours.hejing), needUser(neighbours.mayuanhang)]
    const leaders = [former, next].map((leader) => ({ ...former, ...leader }))
    for (const { phone } of leaders) await backend.operate(`POST partners/${phone}/level`, { level: 3 })
    for (const who of [...leaders, { ...former, ...member }]) await meetMonth(who)
    db.update('partners', former.staffId, { end_time: end, paid_time: '2027-02-01 00:00:00' })
    // Brings nothing: no partner in this month.
    db.update('partners', needUser(neighbours.suqing).staffId, { end_time: '2027-02-28 23:59:59' })
    const late = leaders[joinsLate]!
    // Without entitled_from this leader hasn't joined yet, and an account made on 31 March can
    // still be joined on 1 April. That holds their settlement open until the join near the end.
    db.update('enterprise_accounts', late.staffId, { entitled_from: null, create_time: '2027-03-31 10:00:00' })

    async function leave() {
      const { id } = db.one<{ id: string }>('SELECT id FROM divisions WHERE leader_id = ?', next.staffId)!
      const sent = { team_group_id: id, worker_user_id: '', worker_user_avatar: '', worker_user_name: '' }
      const more = { worker_user_level: '1', join_status: '1' } as const
      await backend.call(member, 'POST /tarvoPartner/public/join_team_group', { ...sent, ...more })
      await backend.operate(`POST divisions/${member.phone}/accept`)
    }
    const order = { customer: '13600000001', goods: '赣南脐橙 5斤装', amount: 2000, through: member.phone }
    const acts = {
      [after('1s', end)]: leave,
      '2027-03-14 10:00:00': () => backend.operate('POST shop/1/paid', order),
    }
    // The moments sort as text in order of time. The member leaves on 13 March, before the sale,
    // in the first two cases, and on 1 April, after it, in the third.
    for (const moment of Object.keys(acts).toSorted()) {
      setClock(moment)
      await acts[moment]!()
    }
    setClock('2027-04-01 10:00:00')
    // The former leader is asked first, then the late one joins and is asked. When both are the
    // same person, the next leader sends no request here, yet their sum has to be right too.
    await paid(former)
    await backend.operate(`POST partners/${late.phone}/join`)
    await paid(late)
    expect(leaders.map(subsidies)).toEqual(sums)
  },
)

test('what was earned is paid before customers are let go, also when nobody looks for long', async () => {
  await open(invited)
  await openWeChat(invited)
  await backend.operate(`POST partners/${invited.phone}/join`)
  await meetMonth(invited)
  const had = await paid(invited)
  // More than a year goes by without a request from the partner, and then twenty days pass one by
  // one. March's money has to be there even so, although the account has expired meanwhile.
  await backend.operate('POST clock', { advance: '400d' })
  for (let left = 20; left; left--) letDayPass()
  expect((await paid(invited)) - had).toBe(100_000 + commission)
  expect(await account(invited)).toMatchObject({ activation_status: 'EXPIRED' })
  // The month is read as it was settled, though none of its customers are left.
  const march = { staff_id: '', year_month: '2027-03' }
  const { result: sums } = await backend.call(invited, 'GET /indicator_statistics/query_guaranteed_subsidy', march)
  expect(sums).toMatchObject({ total_subsidy: '1000.00' })
  const kind = { ...march, subsidyt_type: 'customer_subsidy' } as const
  const { result } = await backend.call(invited, 'GET /indicator_statistics/query_guaranteed_subsidy_details', kind)
  expect(result.subsidy_info.have_obtained).toBe('1000.00')
  expect((result.indicator_info as { completion_rate: number }[]).map((row) => row.completion_rate >= 100)).toEqual(
    indicators.map(() => true),
  )
})

test('a contact brings what the way by which they came is worth', async () => {
  const who = { user_id: supervisor.staffId }
  // The span starts now, so contacts from before are left out, and the comparison at the end holds
  // just the three made here.
  const span = { start_date_time: after('0s'), stop_date_time: monthSpan().to }
  await backend.call(supervisor, 'POST /tarvoPartner/public/batchClaimHighSeasCustomer', who)
  const wish = { page: 1, limit: 1, qel_service_customer_id: '', sort_field: 'time', sort_order: 'desc' } as const
  const [assigned] = (await backend.call(supervisor, 'POST /qelapi/circle/publicSeaV2', wish)).data.list
  await backend.operate(`POST invitations/${supervisor.phone}`)
  const newest = { expert_id: '', pageNo: 1, pageSize: 1, month: '' }
  const [invitee] = (await backend.call(supervisor, 'GET /tarvoPartner/public/getNewCircleFriends', newest)).result
    .records
  // The first is a plain phone number and the others are ids; the same route takes both. They
  // bring 0.50, 3.00 and 5.00 yuan, and the one without a name is listed by the masked number.
  const contacts = { scanned: '13700000001', assigned: assigned!.customer_id, invited: invitee!.id }
  for (const customer of Object.values(contacts)) {
    const told = await backend.operate('POST customers/contact', { customer, through: supervisor.phone })
    expect(told).toHaveProperty('customer')
  }
  const { records } = (
    await backend.call(supervisor, 'POST /tarvoPartner/public/query_customer_subsidy_records_by_partner', {
      ...span,
      pageNo: 1,
      pageSize: 9,
      staff_id: supervisor.staffId,
      subsidy_dimension_id: 'wechat',
      keyword: '',
    })
  ).result
  expect(Object.fromEntries(records.map((row) => [row.customer_name, row.subsidy_amount]))).toEqual({
    '137****0001': '0.50',
    [assigned!.nickname]: '3.00',
    [invitee!.name]: '5.00',
  })
})

test('each month a partner is led to its indicators once, and each week to what is open', async () => {
  const left = async () => (await cards(invited, '今天可以完成哪几项')).map(({ task_state }) => task_state)
  const asked = async (who: Person) => (await cards(who, '指标已经下达')).map(({ task_state }) => task_state)
  expect(await asked(invited)).toEqual([])
  await open(invited)
  await backend.operate('POST clock', { advance: '1m' })
  expect(await cards(invited, '指标已经下达')).toEqual([
    { title: '确认指标', task_state: 0, button_path: '/pages/tabBar/mineIndex' },
  ])
  expect(await left()).toEqual([])
  await putAway(invited, '指标已经下达')
  // The weekly card is missing while the monthly one is open, and there a day after that was put
  // away. Six days later it is still the same one, and after one more day a new one stands before
  // it.
  await backend.operate('POST clock', { advance: '1d' })
  expect([await asked(invited), await left()]).toEqual([[1], [0]])
  await putAway(invited, '今天可以完成哪几项')
  await backend.operate('POST clock', { advance: '6d' })
  expect(await left()).toEqual([1])
  await backend.operate('POST clock', { advance: '1d' })
  expect(await left()).toEqual([0, 1])
  setClock(`${monthAfter(thisMonth())}-01 08:00:00`)
  expect((await asked(invited)).toSorted()).toEqual([0, 1])
})

test('a missed month is told of, and promises nothing any more', async () => {
  // Kept from the start, so that March is still the month asked for when the clock stands in
  // April.
  const month = thisMonth()
  const amounts = async () => {
    const wish = { staff_id: supervisor.staffId, year_month: month, subsidyt_type: 'customer_subsidy' } as const
    const { result } = await backend.call(
      supervisor,
      'GET /indicator_statistics/query_guaranteed_subsidy_details',
      wish,
    )
    const list = { start_date_time: result.start_date_time, stop_date_time: result.stop_date_time }
    const customers = await backend.call(supervisor, 'POST /tarvoPartner/public/query_worker_customer_subsidy_detail', {
      ...list,
      staff_id: supervisor.staffId,
      search_criteria: '',
    })
    const rows = result.indicator_info as { amount_obtained: string }[]
    return [rows.map((row) => row.amount_obtained), customers.result.map((row) => row.completed)].map((all) =>
      all.some((amount) => Number(amount) > 0),
    )
  }
  expect(await amounts()).toEqual([true, true])
  setClock(`${monthAfter(month)}-01 08:00:00`)
  expect(await amounts()).toEqual([false, false])
  expect(await cards(supervisor, '未满100分')).toMatchObject([{ title: '3月指标未完成，没有补贴', task_state: 0 }])
})

test('an ended partnership says so, and lets go of its customers after thirty days', async () => {
  await open(invited)
  const customers = async () => {
    const wish = { expert_id: '', pageNo: 1, pageSize: 1 }
    return (await backend.call(invited, 'GET /tarvoPartner/public/getNewCircleFriends', { ...wish, month: '' })).result
      .total
  }
  // Opened on 9 March, the account ends on 9 May: 55 days lead to 3 May, within the ten days of
  // the first card, and 7 more to 10 May, when it is over.
  await backend.operate('POST clock', { advance: '55d' })
  expect(await cards(invited, '联系您的专属HR延长')).toMatchObject([{ title: '合伙人权益5月9日到期' }])
  await backend.operate('POST clock', { advance: '7d' })
  const claim = { user_id: invited.staffId }
  const refusal = await backend.call(invited, 'POST /tarvoPartner/public/batchClaimHighSeasCustomer', claim)
  expect(refusal.message).toBe('您的合伙人权益已到期，续期后可认领客户。')
  const month = { staff_id: invited.staffId, year_month: '', subsidyt_type: 'customer_subsidy' } as const
  const subsidy = await backend.call(invited, 'GET /indicator_statistics/query_guaranteed_subsidy_details', month)
  expect(subsidy.result.subsidy_info.unattained).toBe('0.00')
  expect(await cards(invited, '为您保留到')).toMatchObject([
    { title: '合伙人权益已到期', button_path: '/pages_mine/activateBenefits/activateBenefits' },
  ])
  // This is 7 June, one day before the customers go, so the title now names the day and all 30 are
  // still there. Two days later, on 9 June, none is left.
  await backend.operate('POST clock', { advance: '28d' })
  expect(await cards(invited, '为您保留到')).toMatchObject([{ title: '您的客户只保留到6月8日' }])
  expect(await customers()).toBe(30)
  await backend.operate('POST clock', { advance: '2d' })
  expect(await customers()).toBe(0)
  expect(await cards(invited, '回到了公海')).toMatchObject([{ title: '您的客户已回到公海' }])
})
