/*
 * Starts one backend for all tests here and moves its clock by hand to follow a membership from
 * its conditions to its end, the samples that come with it, and the monthly bonus. What one test
 * writes is still there for the next, as just the clock is reset in between. The tests therefore
 * use phone numbers of their own or years that lie apart. Expected amounts follow from the sales
 * made in each test, so changing a sale means working them out again.
 */
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { yuan } from '../../core/cents'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { closeAccount, people, resetClock, setClock, startBackend } from '../../testing'
import { lossesOf } from '../people/closing'
import { callerById, createUser, phoneOfNobody, userByPhone } from '../people/users'
import { extendMembership } from './membership'

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterEach(resetClock)
afterAll(() => backend.stop())

const { talent, newcomer } = people
const paged = { pageNo: 1, pageSize: 50 }

test('a membership brings a store whose orders pay its owner, and cards that lead there until it ends', async () => {
  // The 30 days that are paid for below count from this moment and so end on 1 April at 10:00,
  // which the later clock settings are built around.
  setClock('2031-03-02 10:00:00')
  expect((await backend.call(talent, 'GET /wxdistribution/getStoreInfo', { id: '' })).result).toBeNull()
  const [offer] = await backend.cards(talent, '成为BOSS')
  expect(offer!.task_content).toContain('再完成1项条件就能开通')
  // Fulfils the last condition directly, without an upload. Without this row membershipPay would
  // refuse, because no membership runs yet.
  db.insert('friend_reviews', { user_id: talent.id, url: 'friends.png', create_time: now() })
  const order = await backend.call(talent, 'POST /boss/member/membershipPay', {
    product_name: 'BOSS会员',
    payment_amount: '99',
    configure_identification: '1',
    grade: 1,
    payType: 2,
  })
  // The membership is extended by the callback of the payment, so the store and the flags below
  // appear only after this line.
  expect(await backend.pay(order.result)).toBe('paid')
  expect((await backend.call(talent, 'GET /user/getStaff')).result).toMatchObject({
    wx_distribution_flag: 1,
    is_talent_investment_flag: 1,
    user_level: 0,
  })
  expect((await backend.call(talent, 'GET /wxdistribution/getStoreInfo', { id: '' })).result).toMatchObject({
    store_name: '林晓的小店',
  })
  setClock('2031-03-03 10:00:00')
  expect(await backend.openCards(talent)).toEqual(
    expect.arrayContaining(['您的BOSS会员权益', '您的小程序店铺', '您的达人分销中心']),
  )
  const joins = async () => (await backend.call(talent, 'GET /distribution/getNum')).result
  expect(await joins()).toBe(5)

  /** Pay for work that was held back comes in besides. */
  const earned = () =>
    db.one<{ cents: number }>(
      "SELECT coalesce(sum(money), 0) AS cents FROM bills WHERE owner_id = ? AND movement IN ('earn by orders', 'earn by reward')",
      talent.id,
    )!.cents
  // Taken before the sale, since the check further down compares the difference and not the total.
  const had = earned()
  const sold = { customer: '13912340088', goods: '赣南脐橙 5斤装', amount: '100', through: talent.phone }
  await backend.operate('POST shop/M1/paid', sold)
  const stores = (await backend.call(newcomer, 'GET /boss/page/shop/revenue/ranking', paged)).result.records
  // An order of 100 yuan brings its seller 1.50, which is 1.5 percent. The bonuses in the last
  // test rest on the same rate.
  expect(stores).toMatchObject([{ store_name: '林晓的小店', balance: '1.50', store_browser_count: 1 }])

  // A week before the end, and so within the 14 days in which the card asks for renewal.
  setClock('2031-03-25 10:00:00')
  expect(await backend.cards(talent)).toContainEqual(
    expect.objectContaining({ title: 'BOSS会员4月1日到期', button_path: '/pages_boss/bossRenew' }),
  )
  // One hour before the end the card still names the day, and the 150 cents of the sale have
  // reached the bills.
  setClock('2031-04-01 09:00:00')
  expect(await backend.openCards(talent)).toContain('BOSS会员4月1日到期')
  expect(earned() - had).toBe(150)
  // One hour after the end the card changes its title and the one with the benefits is gone, but
  // the store stays.
  setClock('2031-04-01 11:00:00')
  const after = await backend.openCards(talent)
  expect(after).toEqual(expect.arrayContaining(['BOSS会员已到期', '您的小程序店铺']))
  expect(after).not.toContain('您的BOSS会员权益')
  const over = (await backend.cards(talent)).filter(({ title }) => title === 'BOSS会员已到期')
  await backend.call(talent, 'POST /task_processing_center/updateById', { ids: over.map(({ id }) => id) })
  expect(await backend.openCards(talent)).not.toContain('BOSS会员已到期')
  expect(await joins()).toBe(0)
})

test('samples come with somebody’s first membership, not with another account', () => {
  const phone = '13900000970'
  // Creates an account only if nobody has the phone, so a second call renews the same one.
  const join = () => {
    if (!userByPhone(phone)) createUser({ phone })
    const { id, staff_id: staffId } = userByPhone(phone)!
    extendMembership({ id, staffId }, 30)
    const samples = 'SELECT free_work_sample_sending_frequency AS count FROM staff WHERE id = ?'
    return { id, staffId, phone, samples: db.one<{ count: number }>(samples, staffId)!.count }
  }
  const first = join()
  // The renewal leaves the count at 3, because the first call has already set an expiration date.
  expect([first.samples, join().samples]).toEqual([3, 3])
  closeAccount(first)
  // Frees the phone, so that the next join creates a new account instead of finding the closed
  // one.
  db.update('users', first.id, { phone: phoneOfNobody(first.id) })
  expect(join().samples).toBe(0)
})

test('the first ten members of a month get its bonus once, when nothing can be sent back any more, and never more than they have earned', async () => {
  setClock('2032-05-31 12:00:00')
  // Thirteen sellers, so that some are left over beyond the ten places even when one is excluded
  // and one drops out.
  const sellers = Array.from({ length: 13 }, (_, at) => {
    const phone = `139000010${`${at}`.padStart(2, '0')}`
    return { phone, id: createUser({ phone, realname: `店主${at}` }) }
  })
  for (const [at, { phone, id }] of sellers.entries()) {
    const { staffId } = db.one<{ staffId: string }>('SELECT staff_id AS staffId FROM users WHERE id = ?', id)!
    // The best one of all becomes a member after the sale, and the second best one was until then.
    if (at > 0) extendMembership({ id, staffId }, 30)
    if (at === 1) db.update('staff', staffId, { boss_membership_expiration_date: '2032-05-31 20:00:00' })
    // The third one's runs out after the month, and is bought anew.
    if (at === 2) db.update('staff', staffId, { boss_membership_expiration_date: '2032-06-02 20:00:00' })
    // Sales fall by 100 yuan from one seller to the next, which fixes their order. The third sells
    // for 90000 and takes first place, with commissions far above the bonus.
    const amount = at === 2 ? '90000' : `${2000 - at * 100}`
    await backend.operate(`POST shop/B${at}/paid`, {
      customer: '13912340099',
      goods: '赣南脐橙 5斤装',
      amount,
      through: phone,
    })
  }
  // The rank is -1 for whoever has no place.
  const placeOf = async (at: number) =>
    (await backend.call(sellers[at]!, 'GET /boss/page/commissionRanking', paged)).result.currUserInfo.rank
  const bonuses = () =>
    sellers.map(({ id }) =>
      db
        .all<{ money: number }>("SELECT money FROM bills WHERE owner_id = ? AND movement = 'earn by reward'", id)
        .map(({ money }) => money / 100),
    )
  setClock('2032-05-31 23:59:59')
  extendMembership({ id: sellers[0]!.id, staffId: userByPhone(sellers[0]!.phone)!.staff_id }, 30)
  // The seller who joined after the sale has no place. The other twelve are ranked, the one with
  // 90000 first, so index 10 is tenth and index 11 just misses.
  expect(await Promise.all([0, 1, 2, 10, 11].map(placeOf))).toEqual([-1, 2, 1, 10, -1])
  setClock('2032-06-01 00:00:00')
  expect(await placeOf(2)).toBe(-1)
  expect(bonuses()).toEqual(sellers.map(() => []))
  // Somebody who sells nothing makes a request at the given moment, which gives the backend
  // occasion to pay what is due.
  const look = async (moment: string) => {
    setClock(moment)
    await backend.call(newcomer, 'GET /user/getStaff')
  }
  setClock('2032-06-05 12:00:00')
  extendMembership({ id: sellers[2]!.id, staffId: userByPhone(sellers[2]!.phone)!.staff_id }, 30)
  // The last second before the bonus is due: nobody may have it yet.
  await look('2032-06-15 23:59:59')
  expect(bonuses()).toEqual(sellers.map(() => []))
  // Commissions can be given up, but not unseen what else they bring.
  const tenth = sellers[10]!
  await backend.call(tenth, 'GET /sys/sms', { mobile: tenth.phone, smsmode: 2 })
  const { code } = await backend.operate(`GET sms/${tenth.phone}`)
  await backend.call(tenth, 'GET /sys/user/validationCode', { smscode: `${code}` })
  const cents = lossesOf(callerById(tenth.id)!).reduce((sum, loss) => sum + loss.cents, 0)
  expect(cents).toBeGreaterThan(0)
  // The two calls run one after the other. The full loss is given up in the second, and still both
  // answers must name the bonus.
  const [asked, closed] = [
    await backend.call(tenth, 'GET /user/logout/record'),
    await backend.call(tenth, 'DELETE /sys/user/cancellation', { given_up: yuan(cents) }),
  ]
  for (const { message } of [asked, closed]) expect(message).toContain('额外奖金还未发放')
  await backend.operate('POST shop/B3/refunded', {})
  // Goes past the due day, on to the next, back before the sales and forward again. However the
  // clock moves, each bonus may be booked once.
  for (const moment of ['2032-06-16 00:00:00', '2032-06-17 00:00:00', '2032-05-30 00:00:00', '2032-06-18 00:00:00'])
    await look(moment)
  // The refunded seller at index 3 gets nothing, so index 11 moves up to tenth place. Bonuses stop
  // at the commissions earned: sales of 1900 bring 28.50 and sales of 900 bring 13.50, while the
  // first place gets its full 200.
  expect(bonuses()).toEqual([
    [],
    [28.5],
    [200],
    [],
    ...[24, 22.5, 21, 19.5, 18, 16.5, 15, 13.5].map((sum) => [sum]),
    [],
  ])
})
