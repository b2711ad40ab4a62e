/*
 * Checks what a partner reads about the doings, risks, orders and money of their customers, and
 * that somebody else's partner reads none of it. The tests share one backend and its clock, which
 * they move forward themselves, so times add up within a test and carry over to the next. Most
 * steps go through the backend's calls; a few write a history entry or read a row directly.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { db } from '../../core/database'
import { customerIds } from '../../seeds/customers'
import { people, startBackend } from '../../testing'
import { tellHistory } from './history'

const { partner, talent } = people
let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

const staff = { qel_service_customer_id: partner.staffId }
const page = { page: 1, limit: 50 }
/**
 * Customers have two ids: their own, and the one they have as users of the platform. Some lists go
 * by the first and others by the second, though both call it `user_id`.
 */
const userOf = async (id: string) =>
  (await backend.call(partner, 'GET /tarvoPartner/public/getCircleCustomerInfo', { id })).result.platform_customer_id

test('news of a customer are marked until the partner has read them', async () => {
  // Despite its name, `is_read` is true as long as something is unread.
  const hasNews = async () => (await backend.call(partner, 'POST /qelapi/circle/feedIsRead', staff)).data.is_read
  const feed = async () => (await backend.call(partner, 'POST /qelapi/circle/feedList', { ...page, ...staff })).data
  expect(await hasNews()).toBe(true)
  // Reading the feed is what marks the news as read, so it has to happen between the two
  // questions.
  const before = await feed()
  expect(await hasNews()).toBe(false)

  // Puts the new entry clearly after the moment of reading, or it might count as read.
  await backend.operate('POST clock', { advance: '1h' })
  // Written directly, as this adds exactly one entry to the feed and the total can be compared.
  tellHistory(customerIds.liqiang, 'activity', { type: 'order', flag: '', goods_name: '茶', goods_image: '' })
  expect(await hasNews()).toBe(true)
  const after = await feed()
  expect(after.list[0]).toMatchObject({ customer_id: customerIds.liqiang, nickname: '李强', goods_name: '茶' })
  expect(after.total).toBe(before.total + 1)
})

test('what a customer does is told to their partner alone, by the id that each list goes by', async () => {
  const id = customerIds.zhangli
  const user_id = await userOf(id)
  // The feed goes by the customer's own id, tracks and clues by that of the platform. For a
  // stranger the feed may have no data at all, while the other two answer empty lists.
  const lists = async (who: typeof partner) => {
    const { data: feed } = await backend.call(who, 'POST /qelapi/circle/userFeedList', { ...page, user_id: id })
    const { data: tracks } = await backend.call(who, 'POST /qelapi/risk/BrowseLogList', { ...page, user_id })
    const { data: clues } = await backend.call(who, 'POST /qelapi/clue/userClue', { user_id })
    return [feed?.total ?? 0, tracks.total, clues.list.length]
  }
  // More than one in each, so the zeros for the talent below can't come from empty lists.
  expect((await lists(partner)).every((count) => count > 1)).toBe(true)
  expect(await lists(talent)).toEqual([0, 0, 0])
})

test('the risk pages tell why somebody is on a list, and what their friends do', async () => {
  const sent = { expert_id: partner.staffId, pageNo: 1, pageSize: 1, name: '王建国' }
  const { result } = await backend.call(partner, 'GET /tarvoPartner/public/getNewCircleFriends', sent)
  const user_id = await userOf(result.records[0]!.id)
  const fraud = await backend.call(partner, 'POST /qelapi/risk/userFraudDetail', { user_id })
  expect(fraud.data).toMatchObject({
    level: 'black',
    credit_score: 35,
    violation_list: [{ no: 1, code_label: 'A1' }, { no: 2 }],
  })
  const invited = await backend.call(partner, 'POST /qelapi/risk/inviteUserActivityList', {
    user_id,
    page: 1,
    limit: 5,
  })
  // Active and inactive friends together make up the total: 3 and 4 are 7.
  expect(invited.data).toMatchObject({ total: 7, invite_count: 7, active_count: 3, inactive_count: 4 })
  const assets = await backend.call(partner, 'POST /qelapi/statistics/userAssetSummary', { user_id })
  expect(assets.data).toMatchObject({ red_packet_total_amount: '156.00', red_packet_balance_amount: '36.00' })
  // A stranger gets no data rather than a customer with a good score.
  expect((await backend.call(talent, 'POST /qelapi/risk/userFraudDetail', { user_id })).data).toBeNull()
  expect((await backend.call(partner, 'POST /qelapi/risk/punishmentRules', {})).data.sections).toHaveLength(3)
})

test('nobody is on a list without a reason, and time leads off it', async () => {
  const customer = '13912345071'
  const { customer: id } = await backend.operate('POST customers/look', { customer, goods: '赣南脐橙 5斤装' })
  const judge = (score: number, because = '') => backend.operate('POST risk/judge', { customer, score, because })
  // Moves the clock on by `advance`, lets the backend answer a call at the new time and then reads
  // the row itself. The answer of that call doesn't matter. Spans add up: 29 days and then 1 day
  // are 30 since the judgement.
  const standing = async (advance: string) => {
    await backend.operate('POST clock', { advance })
    await backend.call(partner, 'POST /qelapi/risk/punishmentRules', {})
    return Object.values(db.one('SELECT credit_score, risk_level FROM customers WHERE id = ?', id as string)!)
  }
  // A score of 60 without a reason is an error, and the next line shows that it changed nothing.
  expect(await judge(60)).toHaveProperty('error')
  expect(await standing('1s')).toEqual([100, ''])
  await judge(55, '频繁更换设备')
  // Still gray at 55 after 29 days; the 30th day brings 60 and leads off the list.
  expect(await standing('29d')).toEqual([55, 'gray'])
  expect(await standing('1d')).toEqual([60, ''])
  expect(await standing('15d')).toEqual([70, ''])
  await judge(20, '虚假助力')
  // The black list is left later than the gray one: after 80 days the score is 60 again, yet the
  // customer stays on it. With 14 more days, 94 in all, they are at 70 and off it.
  expect(await standing('80d')).toEqual([60, 'black'])
  expect(await standing('14d')).toEqual([70, ''])
  expect(await standing('70d')).toEqual([100, ''])
})

test('orders, levels and recharges are read page by page, and an old payment link is replaced', async () => {
  const sent = { id: customerIds.zhangli, pageNo: 1, pageSize: 2 }
  const orders = await backend.call(partner, 'GET /tarvoPartner/public/erpcustomer/customerOrder', {
    ...sent,
    receiver_phone_encrypt: '',
  })
  // Three orders at two a page, so the first page holds two records.
  expect(orders.result).toMatchObject({
    total: 3,
    records: [{ receivable_amount: '298.00', deposit_1: '298.00', order_link: '' }, {}],
  })
  const link = async (who: typeof partner, id: string) =>
    (await backend.call(who, 'GET /tarvoPartner/public/tqhf/createUrl', { id })).result
  // Makes an order that still waits for payment. It is the newest, so it comes first on the page
  // read next.
  await backend.operate('POST shop/T1/ordered', { customer: '张丽', goods: '赣南脐橙 5斤装' })
  const [waiting] = (
    await backend.call(partner, 'GET /tarvoPartner/public/erpcustomer/customerOrder', {
      ...sent,
      receiver_phone_encrypt: '',
    })
  ).result.records
  // Taken from the page read before the new order came in; this one has been shipped, so it gets
  // no link.
  const { id } = orders.result.records[0]!
  expect(await backend.call(partner, 'GET /tarvoPartner/public/tqhf/createUrl', { id })).toMatchObject({
    message: '订单已发货，不能再付款。',
  })
  expect([await link(talent, waiting!.id), (await link(partner, waiting!.id)).order_link]).toEqual([
    null,
    expect.stringMatching(/^https:/),
  ])
  expect(
    (await backend.call(partner, 'GET /tarvoPartner/public/assetsAnalysis/getLevelDetails', sent)).result.total,
  ).toBe(2)
  const money = await backend.call(partner, 'GET /tarvoPartner/public/assetsAnalysis/getRechargeDepositDetails', sent)
  // The newest comes first. A balance of 200.00 after 100.00 means that 100.00 was there before.
  expect(money.result.records).toMatchObject([
    { amount: '100.00', after_balance: '200.00' },
    { operation_type: 'recharge' },
  ])
})

test('red packets are paid out in their order, free goods wait for friends, and whoever buys is new no more', async () => {
  const customer = '13912345009'
  const did = (what: string, more = {}) => backend.operate(`POST customers/${what}`, { customer, ...more })
  const { customer: id } = await did('redPacket', { through: partner.phone, amount: '5' })
  // Without a step of the clock both packets could bear the same time, and their order is what
  // this test is about.
  await backend.operate('POST clock', { advance: '1m' })
  await did('redPacket', { amount: '3' })
  // Of 5 and 3, 6 are withdrawn: the older packet is paid out in full and the remaining 1 comes
  // off the newer, which leaves 2.00 open.
  await did('withdraw', { amount: '6' })
  await backend.operate('POST clock', { advance: '1m' })
  const goods = '纯棉中筒袜 5双装'
  await did('askFriends', { goods, friends: 2 })

  const user_id = await userOf(id as string)
  const clues = async () => (await backend.call(partner, 'POST /qelapi/clue/userClue', { user_id })).data.list
  // Newest first. Five friends are needed, so 2 who helped leave 3 missing.
  expect(await clues()).toMatchObject([
    { join_status: 'help', help_num: 2, left_hel_num: 3, help_status: 0 },
    { amount: '2.00', withdrawal_status: 0 },
    { amount: '5.00', withdrawal_status: 1 },
  ])
  await did('win', { goods })
  // Winning replaces the entry for the same goods instead of adding one, and nobody is missing any
  // more.
  expect((await clues())[0]).toMatchObject({ join_status: 'unclaimed', left_hel_num: 0, help_status: 1 })

  const tags = async () =>
    (
      await backend.call(partner, 'GET /tarvoPartner/public/erpcustomer/customerInformationDetails', {
        id: id as string,
      })
    ).result.customer_tags
  // The whole text is compared, so this is their one tag. Asking friends and winning didn't change
  // it; the paid order below does, and the new tag takes the place of the old.
  expect(await tags()).toBe('新客户')
  await backend.operate('POST shop/T2/paid', { customer, goods })
  expect(await tags()).toBe('老客户')
})
