/*
 * The tests drive one running backend through its endpoints as different people, through operator
 * routes as the staff, and through a clock they move themselves. They share its database and build
 * on one another: grants, book entries, samples left and the date carry over from test to test, so
 * order matters. Where an endpoint can't show or cause something, they reach into the ledger, the
 * database or the closing of an account directly. Many steps are done twice on purpose, to show
 * that a repeated request neither pays nor charges again.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { cooperation, expertSources, type ExpertForm } from '../../../contract/distribution/experts'
import { joined } from '../../../contract/distribution/profiles'
import { linkStates } from '../../../contract/distribution/links'
import { sampleStates, sampleWays, sampleWorkStates } from '../../../contract/distribution/samples'
import { payTypes } from '../../../contract/money'
import { yuan } from '../../core/cents'
import { db } from '../../core/database'
import { holdings } from '../../core/ledger'
import { sampleIds } from '../../seeds/influencerSquare'
import { closeAccount, newIntention, people, setClock, startBackend } from '../../testing'
import { useSample } from './agents'

const { partner, newcomer, merchant } = people
type Person = typeof partner
let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

/** For lists that have rows. */
const first = <Row>(rows: Row[]) => rows as [Row, Row]

const page = { pageNo: 1, pageSize: 50 }
/**
 * `more` comes last, so a test can add a filter such as `is_collaborated` or replace one of the
 * defaults.
 */
const squareOf = async (who: Person, more = {}) => {
  const asked = { ...page, content: '', platform: '抖音', content_type: '', type: 0, ...more }
  return (await backend.call(who, 'GET /distribution/all/experts', asked)).result.records
}
/**
 * Type 1 gives the running cooperations and type 2 the ended ones. Several tests take the first
 * row for the entry made last.
 */
const bookOf = async (who: Person, type = 1, content = '') =>
  (await backend.call(who, 'GET /distribution/query/page', { ...page, content, product_id: '', type })).result.records
const join = (who: Person, id: string, source: number | '' = '') =>
  backend.call(who, 'POST /distribution/join/talent', { id, source })
/**
 * The two numbers work differently: joins replace the daily quota, samples are added to what is
 * left. Even 0 and 0 has an effect, because the row it creates makes the user an agent.
 */
const grant = (who: Person, joins: number, samples: number) =>
  backend.operate(`POST influencers/agents/${who.phone}`, { joins, samples })
const samplesLeft = async (who: Person) =>
  (await backend.call(who, 'GET /user/getStaff')).result.free_work_sample_sending_frequency

/**
 * The form is complete but has no UID. Two calls with the defaults mean the same influencer, since
 * account and platform are equal, so tests that need another one must change the account.
 */
const form = (more: Partial<ExpertForm>): ExpertForm => ({
  platform: 1,
  uid: '',
  talent_nickname: '小满的朋友',
  daren_account: 'friend',
  expert_phone_number: '',
  celebrity_wechat: '',
  starting_date_cooperation: '2026-01-01',
  recipient_name: '朋友',
  delivery_phone_number: '13900000099',
  province: '河南省',
  city: '郑州市',
  region: '金水区',
  detailed_address: '花园路9号',
  address: '',
  ...more,
})

test('who joins an influencer learns the contacts, within the quota, and loses them without a UID', async () => {
  // Both must still be free: the first is joined, and the second shows where the quota ends.
  const [one, two] = first(await squareOf(newcomer, { is_collaborated: 0 }))
  expect((await join(newcomer, one.id)).message).toContain('请联系客服')
  // With a single join a day, the repeated call below would be refused if it counted as a second
  // one. That it succeeds shows that the same influencer is charged once.
  await grant(newcomer, 1, 0)
  for (const _try of ['first', 'after a lost answer'])
    expect(await join(newcomer, one.id)).toMatchObject({ code: 200, message: joined })
  expect((await join(newcomer, two.id)).message).toContain('次数已经使用完毕')
  expect((await join(partner, one.id)).message).toContain('已被其他商务添加')

  // The same question is asked by the one who joined and by another agent. Both learn that the
  // influencer is taken, but the contacts are blank for the other.
  const read = async (who: Person) =>
    (await backend.call(who, 'GET /distribution/allExperts/details', { id: one.id, type: '', source: 3 })).result
  expect(await read(newcomer)).toMatchObject({
    collaboration_status: 1,
    expert_phone_number: expect.stringMatching(/^139/),
  })
  expect(await read(partner)).toMatchObject({
    collaboration_status: 1,
    expert_phone_number: '',
    celebrity_wechat: '',
    source: expertSources.square,
  })

  // Whoever has been looked at is marked so for everybody.
  const seen = async () => (await squareOf(merchant, { is_view: 1 })).map(({ id }) => id)
  // Having been listed in the square above doesn't count as being looked at. The mark comes when
  // the partner opens the details, and the merchant, who did nothing, then sees it.
  expect(await seen()).not.toContain(two.id)
  await backend.call(partner, 'GET /distribution/allExperts/details', { id: two.id, type: 1, source: '' })
  expect(await seen()).toContain(two.id)

  const [entry] = await bookOf(newcomer)
  expect(entry).toMatchObject({ source: expertSources.square, uid: '' })
  // A number noted in the agent's own entry takes the place of the one the square gave, and the
  // details show it from then on.
  const noted = { ...entry!, expert_phone_number: '13700000001' }
  expect((await backend.call(newcomer, 'POST /distribution/modify', noted)).success).toBe(true)
  expect(await read(newcomer)).toMatchObject({ expert_phone_number: '13700000001' })
  const warnings = async () => (await backend.cards(newcomer, '达人UID')).map((card) => card.complete_status)
  expect(await warnings()).toEqual([0])
  // Nine days are enough to pass the release date. The entry leaves the book, the influencer is
  // free in the square again, and a second card stands beside the first.
  await backend.operate('POST clock', { advance: '9d' })
  // Nor does the entry go without a word.
  expect(await warnings()).toEqual([0, 1])
  expect(await bookOf(newcomer)).toEqual([])
  expect((await squareOf(newcomer, { is_collaborated: 0 })).map(({ id }) => id)).toContain(one.id)
})

test('nobody takes influencers of the square by typing their accounts', async () => {
  const [one, two] = first(await squareOf(people.talent, { is_collaborated: 0 }))
  const add = (daren_account: string) =>
    backend.call(people.talent, 'POST /distribution/add/talent', form({ daren_account }))
  // The reason for a refusal can be asked for in advance. It must be the very message that sending
  // the form would bring, and empty once nothing stands in the way.
  const lack = async () => (await backend.call(people.talent, 'GET /distribution/add/talent/lack')).result
  // Nobody fills in the form to learn it.
  expect((await add('somebody else')).message).toBe(await lack())
  expect(await lack()).toContain('请联系客服')
  // A grant of 0 joins is enough to add influencers from outside the square. An account that
  // stands in the square is still refused, because taking it costs a join and there is none.
  await grant(people.talent, 0, 0)
  expect(await lack()).toBe('')
  expect((await add('somebody else')).success).toBe(true)
  expect((await add(one.daren_account)).message).toContain('请联系客服')
  const [entry] = await bookOf(people.talent)
  const rename = (daren_account: string) =>
    backend.call(people.talent, 'POST /distribution/modify', { ...entry!, daren_account })
  // The one join pays for the first renaming to the square's account. Going away and back again
  // costs nothing more, yet the quota is used up, as the attempts with the second influencer show.
  await grant(people.talent, 1, 0)
  // The influencer's contacts are known from then on, whatever the entry becomes.
  for (const account of [one.daren_account, 'somebody else', one.daren_account])
    expect((await rename(account)).success).toBe(true)
  // Nor does an influencer stand in the book twice.
  expect((await add('a third')).success).toBe(true)
  expect((await rename('a third')).message).toContain('已在【我的达人】中')
  // Renaming an entry and joining from the square draw on the same quota, so neither way gets
  // round the other.
  expect((await rename(two.daren_account)).message).toContain('次数已经使用完毕')
  expect((await join(people.talent, two.id)).message).toContain('次数已经使用完毕')
})

test('a UID stands in one running cooperation only, and none is lost again', async () => {
  // For the newcomer this also sets the daily joins from 1 back to 0; typing in an influencer from
  // outside the square needs none.
  for (const agent of [newcomer, merchant]) await grant(agent, 0, 0)
  const add = (who: Person, more: Partial<ExpertForm>) => backend.call(who, 'POST /distribution/add/talent', form(more))
  expect((await add(newcomer, { uid: '777', talent_nickname: '小满 的朋友' })).success).toBe(true)
  expect((await add(merchant, { uid: '777' })).message).toContain('已在合作中')
  // The form has dropped the blank.
  const [{ id }] = first(await bookOf(newcomer, 1, '小满 的'))
  // The entry's id is the newcomer's, whoever calls. That is why the merchant's attempt has to
  // fail although the form itself is in order.
  const modify = (who: Person, more: object) =>
    backend.call(who, 'POST /distribution/modify', { ...form({ uid: '777' }), id, ...more })
  expect((await modify(merchant, {})).success).toBe(false)
  expect((await modify(newcomer, { uid: '' })).message).toContain('不能清空')
  // Ending the cooperation sets the UID free without deleting the entry: it moves to the ended
  // ones, and the merchant, refused a moment ago, can now use the same UID.
  expect((await modify(newcomer, { collaboration_status: cooperation.ended })).success).toBe(true)
  expect(await bookOf(newcomer, 2)).toMatchObject([{ id, collaboration_status: cooperation.ended }])
  expect((await add(merchant, { uid: '777' })).success).toBe(true)
  // A lost answer, and another tap.
  expect((await add(merchant, { uid: '' })).message).toContain('已在【我的达人】中')
  // There the account is the UID.
  await add(merchant, { platform: 4, daren_account: 'kuai', uid: 'other' })
  // The form sent `other` as the UID, but on this platform the account `kuai` is stored in its
  // place.
  expect((await bookOf(merchant))[0]).toMatchObject({ uid: 'kuai' })
})

test('staff give a UID to the agent who works with the influencer', async () => {
  // Both agents send the same form, so the UID is claimed by two people for one influencer, and
  // the second has to turn to the staff.
  const add = (who: Person) =>
    backend.call(who, 'POST /distribution/add/talent', form({ platform: 3, uid: 'public', daren_account: 'famous' }))
  expect((await add(newcomer)).success).toBe(true)
  expect(await add(partner)).toMatchObject({ code: 400, message: expect.stringContaining('请联系客服核实') })
  // The decision names the UID, its platform and the agent who shall have it. Afterwards the
  // partner has the entry without sending the form again, while the newcomer's is ended and one
  // open card tells of it.
  const give = () => backend.operate('POST influencers/uids/public', { platform: 3, agent: partner.phone })
  expect(await give()).not.toHaveProperty('error')
  // The second call finds nothing left to hand over and must say so, not end the partner's new
  // cooperation.
  expect(await give()).toHaveProperty('error')
  expect((await bookOf(partner))[0]).toMatchObject({ uid: 'public', daren_account: 'famous' })
  expect((await bookOf(newcomer, 2))[0]).toMatchObject({ uid: 'public', collaboration_status: cooperation.ended })
  expect(await backend.openCards(newcomer, '请联系客服')).toHaveLength(1)
})

test('a search brings influencers whom nobody knew, and their contacts to the one who joins them', async () => {
  const wanted = { platform: '抖音', platform_number: 'nobody_yet' }
  // An unknown number gives null and no error. The search that is recorded next is what the staff
  // answer, by the same number.
  const search = () => backend.call(partner, 'GET /expert/search/byNum', wanted)
  expect((await search()).result).toBeNull()
  await backend.call(partner, 'POST /expert/search/record', wanted)
  const history = () => backend.call(partner, 'GET /expert/search/history', { ...page, search: '' })
  // Nobody is left waiting for minutes that never end, and who is found later is still told.
  await backend.operate('POST clock', { advance: '20m' })
  expect((await history()).result.records[0]).toMatchObject({ state: 3, expert_info: null })
  // The staff's answer replaces the state reached by waiting, 3, with 2. The 12,000 followers are
  // shown as 1.2w, counted in units of ten thousand.
  await backend.operate('POST influencers/searches/nobody_yet/found', { name: '新面孔', fans: 12_000 })
  const { result } = await history()
  expect(result.records[0]).toMatchObject({
    state: 2,
    expert_info: { talent_nickname: '新面孔', fan_base: '1.2w', source: expertSources.search },
  })
  expect((await join(partner, result.records[0]!.expert_info!.id, expertSources.search)).success).toBe(true)
  // The influencer is known by now, but without a phone number. This second request is answered
  // with the number alone, which then appears in the search, on a card and in the partner's book
  // entry.
  await backend.call(partner, 'POST /expert/search/record', { ...wanted, state: 4 })
  await backend.operate('POST influencers/searches/nobody_yet/found', { phone: '13912345678' })
  expect((await search()).result).toMatchObject({ expert_phone_number: '13912345678' })
  expect(await backend.openCards(partner)).toContain('已找到达人的联系方式')
  expect((await bookOf(partner))[0]).toMatchObject({
    source: expertSources.search,
    starting_date_plus_days: '',
    expert_phone_number: '13912345678',
  })
})

/**
 * Gives the influencers who can receive a sample of these goods. The first one is used for orders,
 * so whoever asks must have a fitting entry in the book.
 */
const receiverOf = async (who: Person, product_id: string) =>
  (await backend.call(who, 'GET /distribution/sample/getTalentList', { ...page, search: '', product_id, platform: '' }))
    .result.records
/**
 * An empty status means orders in whatever state. The newest stands first, and the tests rely on
 * that to find the order they have just made.
 */
const ordersOf = async (who: Person, orderStatus: number | '' = '') => {
  const asked = { ...page, search: '', orderStatus, startTime: '', endTime: '' }
  return (await backend.call(who, 'GET /distribution/sample/getSampleOrderList', asked)).result.records
}

/** Asks for a free sample of tea, for which a video is owed. */
const askForSample = async (who: Person, more = {}) =>
  backend.call(who, 'POST /distribution/free/sample', {
    intention_key: newIntention(),
    talent_id: (await receiverOf(who, sampleIds.tea))[0]!.id,
    product_id: sampleIds.tea,
    platform: '',
    work_sample_type: sampleWays.video,
    authorized_image: '/files/upFiles/chat.png',
    ...more,
  })
/**
 * Takes a free sample through the staff's three steps in their order. Once it has been received,
 * the order is completed and carries the id of the work in which the video is owed.
 */
async function deliver({ order_no }: { order_no: string }) {
  for (const step of ['approve', 'ship', 'receive'])
    await backend.operate(`POST influencers/samples/${order_no}/${step}`)
}

test('samples are bought at the price of the day, and go back for it until they are used', async () => {
  const who = newcomer
  const before = await samplesLeft(who)
  const { result: offers } = await backend.call(who, 'GET /workSample/buyer/FrequencyPrice')
  const [one, five] = first(offers)
  // The price is sent along by the buyer, so that it can be compared with the one on offer. By
  // default the pack of five is ordered for the newcomer; a later call names both another person
  // and another pack.
  const order = (payment_amount: string, by = who, { name } = five) =>
    backend.call(by, 'POST /workSample/pay/payForFrequency', {
      intention_key: newIntention(),
      payType: payTypes.alipay,
      name,
      payment_amount,
    })
  expect((await order('0.01')).success).toBe(false)
  const { result: payment } = await order(five.config_value)
  // Ordering alone adds nothing. The notice of payment is then sent twice and accepted twice, yet
  // the count rises by 5 once.
  expect(await samplesLeft(who)).toBe(before)
  expect([await backend.pay(payment), await backend.pay(payment)]).toEqual(['paid', 'paid'])
  expect(await samplesLeft(who)).toBe(before + 5)

  const unused = async () => (await backend.call(who, 'GET /workSample/buyer/unused')).result
  const { id, payment_amount } = (await unused())!
  const giveBack = async (by: Person) => (await backend.call(by, 'POST /workSample/pay/refund', { id })).success
  // Sets the count directly in the table, which spares the test from sending real samples to use
  // some up.
  const use = (count: number) =>
    db.run('UPDATE staff SET free_work_sample_sending_frequency = ? WHERE id = ?', count, who.staffId)
  // With 4 left, a pack of five can't be given back whole, so it is no longer offered for return
  // and the refund fails. A stranger can't return it either.
  use(4)
  expect([await unused(), await giveBack(who), await giveBack(partner)]).toEqual([null, false, false])
  // With the five restored, the first return succeeds and takes them off again. The second fails,
  // so the money goes back once.
  use(before + 5)
  expect([await giveBack(who), await giveBack(who), await samplesLeft(who)]).toEqual([true, false, before])
  const refunds = async () => (await backend.operate('GET refunds')) as unknown as { cents: number; reason: string }[]
  const cents = Number(payment_amount) * 100
  expect((await refunds())[0]).toMatchObject({ cents, reason: '您已申请退款。' })

  const leaving = people.almost
  // Of packs that no longer fit together, the dearest goes back.
  for (const pack of [five, one]) await backend.pay((await order(pack.config_value, leaving, pack)).result)
  // Six samples were bought in two packs and one is now used, so both packs can't be returned
  // whole. Closing the account pays back the price of the pack of five.
  useSample(leaving)
  closeAccount(leaving)
  expect((await refunds())[0]).toMatchObject({ cents, reason: '您的账号已注销。' })
})

test('a sample costs one of those that were granted, and comes back with the video or with nothing', async () => {
  const who = merchant
  expect((await receiverOf(who, sampleIds.tea))[0]!.address).toBe('花园路9号')
  const request = (more = {}) => askForSample(who, more)
  // The earlier grants gave the merchant no samples, so even a proper request is refused at first.
  expect((await request()).message).toContain('寄样次数不足')
  await grant(who, 0, 2)
  // Three refusals follow: a missing picture, goods that are sent for sales and not for a video,
  // and goods of another platform. None may cost a sample, or the two requests after them would
  // not both succeed.
  expect((await request({ authorized_image: '' })).message).toBe('请上传图片后再寄样')
  expect((await request({ product_id: sampleIds.soap })).message).toContain('仅支持出单寄样')
  expect((await request({ product_id: sampleIds.towel })).message).toContain('不在同一平台')
  // Two samples were granted. The two calls with the same key both report success but take one
  // together, the next request takes the other, and 0 are left.
  const intention_key = newIntention()
  expect([(await request({ intention_key })).success, (await request({ intention_key })).success]).toEqual([true, true])
  expect((await request()).success).toBe(true)
  expect(await samplesLeft(who)).toBe(0)

  const [second, kept] = first(await ordersOf(who))
  const cancel = () => backend.call(who, 'POST /distribution/cancel/order', { id: second.id })
  // The first cancelling brings the sample back, so 1 is left. The second fails and must not bring
  // another.
  expect([(await cancel()).success, (await cancel()).success, await samplesLeft(who)]).toEqual([true, false, 1])
  await deliver(kept)
  const [{ sample_sending_work_id: id, ...order }] = first(await ordersOf(who, sampleStates.completed))
  expect(order).toMatchObject({
    sample_work_status: sampleWorkStates.open,
    latest_logistics_trajectory: expect.stringContaining('签收'),
  })

  const handIn = () =>
    backend.call(who, 'POST /workSample/work/feedback', {
      id,
      chat_screenshot: '',
      product_video: '/files/upFiles/a.mp4',
      platform_account: '',
      product_name: '',
      platform: 1,
    })
  // While the first video waits for the staff, a second can't be handed in.
  expect([(await handIn()).success, (await handIn()).success]).toEqual([true, false])
  await backend.operate(`POST influencers/videos/${id}/return`, { reason: '请补拍包装' })
  // After 11 days an open work would have failed, as the next test shows. One that was returned
  // for changes has no such end, so the agent can still hand it in.
  await backend.operate('POST clock', { advance: '11d' })
  expect((await handIn()).success).toBe(true)
  // The wallet is read just before the settlement, so that the difference is the pay for the video
  // alone: 2000 cents, or 20.00. The sample comes back as well, from 1 to 2, and settling again is
  // an error.
  const had = holdings('wallet', who.id).available
  await backend.operate(`POST influencers/videos/${id}/settle`)
  expect(await backend.operate(`POST influencers/videos/${id}/settle`)).toHaveProperty('error')
  expect([await samplesLeft(who), holdings('wallet', who.id).available - had]).toEqual([2, 20_00])
  const { result: work } = await backend.call(who, 'GET /workSample/queryWorkById', { id })
  // The video was handed in with an empty account; the work shows the one from the influencer's
  // entry.
  expect(work).toMatchObject({
    status: sampleWorkStates.settled,
    actual_settlement_amount: '20.00',
    platform_account: 'friend',
  })
})

test('a video that is never handed in has failed when its time is over, and its agent hears what is lost', async () => {
  await grant(merchant, 0, 1)
  await askForSample(merchant)
  await deliver(first(await ordersOf(merchant))[0])
  const states = []
  // The steps add up: after 9 days the work is still open, after 11 it has failed. No one acts in
  // between, the passing time alone changes what the list shows.
  for (const advance of ['9d', '2d']) {
    await backend.operate('POST clock', { advance })
    states.push(first(await ordersOf(merchant))[0].sample_work_status)
  }
  expect(states).toEqual([sampleWorkStates.open, sampleWorkStates.failed])
  const [card] = await backend.cards(merchant, '没有按时上传')
  expect(card!.task_content).toContain('20.00元收入，这次免费寄样次数')
})

test('a sample that is paid for begins with the provider’s notice', async () => {
  const [receiver] = await receiverOf(merchant, sampleIds.tea)
  const buy = (payment_amount: string) =>
    backend.call(merchant, 'POST /distribution/sample/pay', {
      intention_key: newIntention(),
      talent_id: receiver!.id,
      product_id: sampleIds.tea,
      platform: 1,
      payment_method: 1,
      total_amount: payment_amount,
      payment_amount,
      work_sample_type: sampleWays.video,
    })
  // The price is 88.00 on that day. A buyer who sends another amount is told that it has changed,
  // and nothing is charged.
  expect((await buy('1.00')).message).toContain('价格已更新')
  const before = (await ordersOf(merchant)).length
  // What the app would hand to the payment provider is read here, to play the provider's part.
  // Until its notice has been posted, the list of orders is as long as before.
  const { notify, amount } = JSON.parse((await buy('88.00')).result.pay) as { notify: string; amount: string }
  expect(await ordersOf(merchant)).toHaveLength(before)
  await fetch(backend.url + notify, { method: 'POST', body: JSON.stringify({ amount }) })
  const [order] = first(await ordersOf(merchant))
  expect(order).toMatchObject({ order_status: sampleStates.paid, payment_amount: '88.00', payment_method: 1 })

  // It has used up no free one, so its video brings none.
  const free = await samplesLeft(merchant)
  // There is no approval here as there is for a free sample: the paid order goes straight on to
  // shipping.
  for (const step of ['ship', 'receive']) await backend.operate(`POST influencers/samples/${order.order_no}/${step}`)
  const [{ sample_sending_work_id: id }] = first(await ordersOf(merchant))
  const video = {
    id,
    chat_screenshot: '',
    product_video: '/files/upFiles/a.mp4',
    platform_account: '',
    product_name: '',
    platform: 1,
  }
  expect((await backend.call(merchant, 'POST /workSample/work/feedback', video)).success).toBe(true)
  expect(await backend.operate(`POST influencers/videos/${id}/settle`)).not.toHaveProperty('error')
  expect(await samplesLeft(merchant)).toBe(free)
})

test('sales stand in their period, by influencer and by goods, and in the bill of their month', async () => {
  setClock('2030-12-20 10:00:00')
  const [receiver] = await receiverOf(merchant, sampleIds.coffee)
  const product_id = sampleIds.coffee
  // The two shares are the agent's own and the influencer's, and their sum is limited: 10 and
  // 14.01 make 24.01 and are refused, while 10 and 14 reach 24 exactly and pass, even when one is
  // sent as text.
  const share = (mine: number | string, theirs: number | string) =>
    backend.call(merchant, 'POST /distribution/associated/goods', {
      product_id,
      expert_id: receiver!.id,
      platform: 1,
      investment_commission_percentage: mine,
      expert_commission: theirs,
    })
  expect((await share(10, 14.01)).message).toContain('不可超过24%')
  expect((await share(-1, 5)).success).toBe(false)
  expect((await share('10', 14)).result).toBe(true)
  const linksOf = async () =>
    (await backend.call(merchant, 'GET /distribution/expert/link', { ...page, content: '', product_id, platform: 1 }))
      .result.records
  const [link] = await linksOf()
  const sale = (link: string, order: string) =>
    backend.operate(`POST influencers/links/${link}/sale`, { order, amount: '100.00', count: 2 })
  // A link earns nothing before the staff have approved it, so this sale is turned away and must
  // not show up in the sums below.
  expect(await sale(link!.id, 'early')).toHaveProperty('error')
  await backend.operate(`POST influencers/links/${link!.id}/approve`)
  await sale(link!.id, 'A1')

  // The old share holds until staff have accepted the new one.
  const edit = { ...link!, investment_commission_percentage: 5 }
  // The change makes a new link that waits for approval, while the old one goes on. So A2 still
  // earns 10 percent, as A1 did.
  expect((await backend.call(merchant, 'POST /distribution/edit/scale', edit)).success).toBe(true)
  await sale(link!.id, 'A2')
  const [next] = await linksOf()
  expect(next).toMatchObject({ is_ratio_effective: linkStates.review, investment_commission_percentage: 5 })
  await backend.operate(`POST influencers/links/${next!.id}/approve`)
  expect(await linksOf()).toMatchObject([{ id: next!.id, expert_link: expect.stringContaining('https://') }])
  // Once the new link is in force, the old id takes no more sales. A3 therefore goes to the new
  // one, at 5 percent.
  expect(await sale(link!.id, 'late')).toHaveProperty('error')
  await sale(next!.id, 'A3')
  await backend.operate('POST influencers/sales/A3/refund', { amount: '40', count: 1 })
  // What staff haven't looked at yet can still be taken back.
  const asBefore = { ...next!, investment_commission_percentage: 5 }
  const change = (investment_commission_percentage: number) =>
    backend.call(merchant, 'POST /distribution/edit/scale', { ...asBefore, investment_commission_percentage })
  // The share in force is 5, so asking for 5 changes nothing and fails. Asking for 6 opens a
  // request, and asking for 5 again withdraws it, after which the list shows the link in force.
  expect([(await change(5)).success, (await change(6)).success, (await change(5)).success]).toEqual([false, true, true])
  expect(await linksOf()).toMatchObject([{ id: next!.id, is_ratio_effective: linkStates.inForce }])
  await change(6)
  const history = await backend.call(merchant, 'GET /distribution/history/scale', {
    ...page,
    product_id,
    expert_id: receiver!.id,
  })
  // Two shares have been in force: the present one has no end yet, the first one has. The 6 that
  // still waits isn't part of the history.
  expect(history.result.records.map(({ proportional_expiration_time: end }) => !!end)).toEqual([false, true])

  const period = { startDate: '2030-12-16', endDate: '2030-12-31', platform: 1 }
  const read = async () => ({
    all: (await backend.call(merchant, 'GET /distribution/analysis', period)).result,
    people: (
      await backend.call(merchant, 'GET /distribution/orderExpert', { ...page, ...period, search: '', collProduct: '' })
    ).result.records,
    goods: (await backend.call(merchant, 'GET /distribution/orderProducts', { ...page, ...period, search: '' })).result
      .records,
  })
  // Three sales of 100.00 make 300.00, and 260.00 after the refund of 40.00. The commission is
  // 10.00 for A1, 10.00 for A2 and 5 percent of the remaining 60.00 for A3, so 3.00, which makes
  // 23.00.
  expect(await read()).toMatchObject({
    all: { products: 1, experts: 1, sales: '300.00' },
    people: [
      {
        sum_product_sales: '300.00',
        sum_amount: '260.00',
        sum_refund_num: 1,
        sum_refund_amount: '40.00',
        sum_settled: '23.00',
      },
    ],
    goods: [{ experts: 1, product_sales: '300.00', sum_settleds: '23.00', details: [{ product_sales: '300.00' }] }],
  })

  const settlement = async () => (await backend.call(merchant, 'GET /distribution/statistics/settlementData')).result
  // One hour before payday the commission of the second half of December is still pending. A
  // second after midnight on the 16th it has been paid, and the next payday is 1 February.
  setClock('2031-01-15 23:00:00')
  expect(await settlement()).toMatchObject({
    pending_settlement_commission: '23.00',
    estimatedStart: '2030-12-16',
    nextAccount: '2031-01-16',
  })
  // Read before the clock passes payday, so that the difference below is exactly what this payday
  // brought.
  const had = holdings('wallet', merchant.id).available
  setClock('2031-01-16 00:00:01')
  expect(await settlement()).toMatchObject({
    monthly_settled_income: '23.00',
    settledEnd: '2030-12-31',
    nextAccount: '2031-02-01',
  })
  expect(holdings('wallet', merchant.id).available - had).toBe(23_00)
  const asked = { ...page, month: '2031-01', time: '2031-01', code: 'WDSZMX', underway: 1 } as const
  const { result: bills } = await backend.call(merchant, 'GET /task/capital/disBillPage', asked)
  expect(bills.records).toMatchObject([{ amount: '23.00' }])
  const detail = await backend.call(merchant, 'GET /task/capital/disBillDetails', { id: bills.records[0]!.id })
  // The bill's own amount is the commission of 23.00; the remark holds the period and the 260.00
  // of sales left after refunds.
  expect(JSON.parse(detail.result.remark)).toEqual({
    settlementStartTime: '2030-12-16',
    settlementEndTime: '2030-12-31',
    actual_amount: '260.00',
  })
  expect((await backend.call(partner, 'GET /task/capital/disBillDetails', { id: bills.records[0]!.id })).success).toBe(
    false,
  )
  expect(await backend.operate('POST influencers/sales/A1/refund')).toEqual({
    error: 'Its commission has been paid already.',
  })

  // Nobody has played the staff, and the last change holds all the same.
  const [last] = await linksOf()
  // The request for 6 percent was never approved by the operator, but time has passed, and it is
  // now in force under an id of its own.
  expect(last).toMatchObject({ is_ratio_effective: linkStates.inForce, investment_commission_percentage: 6 })
  expect(last!.id).not.toBe(next!.id)

  // When the cooperation ends, so does what was shared: a link that earns nothing isn't handed out.
  await backend.call(merchant, 'POST /distribution/modify', {
    id: receiver!.id,
    collaboration_status: cooperation.ended,
  })
  expect(await linksOf()).toEqual([])
  // Ending the cooperation empties the list of links, but the goods once shared with this
  // influencer can still be looked up, with the day on which the share ended.
  const carried = await backend.call(merchant, 'GET /distribution/goods/list', {
    ...page,
    expert_id: receiver!.id,
    type: 2,
  })
  expect(carried.result.records).toMatchObject([
    { id: last!.id, proportional_expiration_time: expect.stringMatching(/^2031-01-16/) },
  ])
})

test('a payday that a clock moved back brings again pays what was sold since', async () => {
  const link = db.one<{ id: string; user_id: string }>(
    `SELECT expert_links.id, expert_links.user_id FROM expert_links JOIN experts ON experts.id = expert_id
     WHERE is_ratio_effective = ${linkStates.inForce} AND collaboration_status = ${cooperation.running}`,
  )!
  // Sells on 5 March, moves to the payday of 1 April and gives the wallet's balance. Run three
  // times, it goes back in time and reaches the same payday again with one new sale.
  const payday = async (order: string, amount: string) => {
    setClock('2032-03-05 10:00:00')
    await backend.operate(`POST influencers/links/${link.id}/sale`, { order, amount })
    setClock('2032-04-01 10:00:00')
    // What is due to others is settled later than their own.
    expect((await backend.call({ id: link.user_id }, 'GET /user/getStaff')).success).toBe(true)
    return holdings('wallet', link.user_id).available
  }
  // The first round is the baseline: whatever else was due is paid in it. After that 100 and 300
  // are sold at the same share, so the second gain must be three times the first.
  const before = [await payday('B0', '0.01'), await payday('B1', '100'), await payday('B2', '300')] as const
  expect(before[2] - before[1]).toBe(3 * (before[1] - before[0]))
  // Without this, a payday that paid nothing at all would pass too, since three times 0 is 0.
  expect(before[1]).toBeGreaterThan(before[0])
})

test('each lasting sale of an influencer brings back the price of one sample that was paid for', async () => {
  setClock('2033-03-05 10:00:00')
  const link = db.one<{ id: string; expert_id: string; product_id: string; platform: number }>(
    `SELECT expert_links.*, platform FROM expert_links JOIN experts ON experts.id = expert_id
     WHERE expert_links.user_id = ? AND is_ratio_effective = ${linkStates.inForce} AND collaboration_status = ${cooperation.running}`,
    partner.id,
  )!
  const { expert_id: talent_id, product_id, platform } = link
  const { guiding_selling_price: price } = (
    await backend.call(partner, 'GET /distribution/sample/sendSample', { id: product_id, platform: `${platform}` })
  ).result
  const sell = (order: string) =>
    backend.operate(`POST influencers/links/${link.id}/sale`, { order, amount: '0.02', count: 1 })
  // This sale comes a day before the samples are bought. If it counted, two prices would be
  // returned below, not one.
  await sell('before')
  setClock('2033-03-06 10:00:00')
  const buy = async () => {
    const order = await backend.call(partner, 'POST /distribution/sample/pay', {
      intention_key: newIntention(),
      work_sample_type: sampleWays.orders,
      payment_method: 2,
      total_amount: price,
      payment_amount: price,
      talent_id,
      product_id,
      platform,
    })
    expect(await backend.pay(order.result)).toBe('paid')
  }
  for (const _sample of [1, 2]) await buy()
  // Asking for the staff record comes first, since what is due may be settled by the caller's own
  // request. The bills are read after it, turned from cents into yuan like the price.
  const returned = async () => {
    const { result } = await backend.call(partner, 'GET /user/getStaff')
    expect(result.id).toBe(partner.staffId)
    const bills = "SELECT money FROM bills WHERE owner_id = ? AND movement = 'earn by cashBack'"
    return db.all<{ money: number }>(bills, partner.id).map(({ money }) => yuan(money))
  }
  const before = await returned()
  for (const order of ['sent back', 'sent back for less', 'kept for less']) await sell(order)
  // The order names contain blanks and stand in the path, so they have to be encoded.
  const refund = (order: string, sent = {}) =>
    backend.operate(`POST influencers/sales/${encodeURIComponent(order)}/refund`, sent)
  await refund('sent back')
  // The second sale has its one piece sent back and counts as undone, though just part of the
  // money was returned. The third gives back money but no piece, so it lasts and brings back the
  // price of one sample.
  await refund('sent back for less', { amount: '0.01', count: 1 })
  await refund('kept for less', { amount: '0.01' })
  // Up to the last second of March nothing is returned. On 1 April one price comes, and asking
  // again on the 2nd must not bring another.
  setClock('2033-03-31 23:59:59')
  expect(await returned()).toEqual(before)
  for (const day of ['01', '02']) {
    setClock(`2033-04-${day} 10:00:00`)
    expect(await returned()).toEqual([...before, price])
  }
  // The other one was sent before the cooperation began anew, with an entry of its own.
  const entry = db.one<Record<string, string>>('SELECT * FROM experts WHERE id = ?', talent_id)!
  // The running entry is copied as an ended one and the orders are moved to it, so sample and sale
  // now hang on different entries of the same influencer. The next sale still brings back the
  // second price.
  db.insert('experts', { ...entry, id: 'former', collaboration_status: cooperation.ended })
  db.run("UPDATE sample_orders SET expert_id = 'former' WHERE expert_id = ?", talent_id)
  await sell('another')
  setClock('2033-05-01 10:00:00')
  expect(await returned()).toEqual([...before, price, price])

  // What is sold out when it is to be sent comes back at once, and no sale brings it again.
  await buy()
  const [{ id, order_no }] = first(await ordersOf(partner, sampleStates.paid))
  const refuse = (sent = {}) => backend.operate(`POST influencers/samples/${order_no}/refuse`, sent)
  // A refusal needs a reason, which the buyer later reads as the remark. The first refusal with
  // one succeeds, the next is an error, so the price returns once.
  expect(await refuse()).toHaveProperty('error')
  expect([await refuse({ reason: '已售罄' }), await refuse({ reason: '已售罄' })]).toEqual([
    expect.not.objectContaining({ error: expect.anything() }),
    expect.objectContaining({ error: expect.anything() }),
  ])
  const all = [...before, price, price, price]
  expect(await returned()).toEqual(all)
  expect((await backend.call(partner, 'GET /distribution/sample/getOrderInfoById', { id })).result).toMatchObject({
    order_status: sampleStates.refused,
    remark: '已售罄',
  })
  // This sample was paid for, and the offer to pay is made for refused orders without a payment,
  // so no such card may appear.
  expect(await backend.openCards(partner, '自费寄样')).toEqual([])
  await sell('after it was sold out')
  setClock('2033-06-01 10:00:00')
  expect(await returned()).toEqual(all)
})

test('an agent who leaves waits for the pay of a video, and lets go of influencers and samples', async () => {
  const add = (who: Person) =>
    backend.call(who, 'POST /distribution/add/talent', form({ uid: '888', daren_account: 'free again' }))
  await grant(newcomer, 0, 2)
  expect((await add(newcomer)).success).toBe(true)
  // Two samples are under way when the agent wants to leave: the first is delivered and its video
  // handed in, the second is merely asked for.
  await askForSample(newcomer)
  await deliver(first(await ordersOf(newcomer))[0])
  const [{ sample_sending_work_id: id }] = first(await ordersOf(newcomer))
  const video = {
    id,
    chat_screenshot: '',
    product_video: '/files/upFiles/a.mp4',
    platform_account: '',
    product_name: '',
    platform: 1,
  }
  await backend.call(newcomer, 'POST /workSample/work/feedback', video)
  await askForSample(newcomer)
  // A video under review may still earn something, so the account can't be closed yet. After the
  // staff have failed it, closing goes through.
  expect(() => closeAccount(newcomer)).toThrow('带货视频还在审核')
  await backend.operate(`POST influencers/videos/${id}/fail`, { reason: '不清楚' })

  expect((await add(merchant)).message).toContain('已在合作中')
  closeAccount(newcomer)
  expect((await add(merchant)).success).toBe(true)
  // The newest stands first: the order that was never sent is cancelled by the closing, the
  // delivered one stays completed.
  expect((await ordersOf(newcomer)).map(({ order_status }) => order_status)).toEqual([
    sampleStates.cancelled,
    sampleStates.completed,
  ])
})

test('whoever pays for a sample after the cooperation has ended gets the money back', async () => {
  const [receiver] = await receiverOf(merchant, sampleIds.tea)
  // The payment is prepared while the cooperation still runs, and paid after it has ended.
  const { result } = await backend.call(merchant, 'POST /distribution/sample/pay', {
    intention_key: newIntention(),
    talent_id: receiver!.id,
    product_id: sampleIds.tea,
    platform: 1,
    payment_method: 1,
    total_amount: '88.00',
    payment_amount: '88.00',
    work_sample_type: sampleWays.video,
  })
  const before = (await ordersOf(merchant)).length
  const end = { ...form({}), id: receiver!.id, collaboration_status: cooperation.ended }
  expect((await backend.call(merchant, 'POST /distribution/modify', end)).success).toBe(true)
  // The money arrives all the same and can't be turned away, so it is paid back, and the list of
  // orders stays as long as it was.
  expect(await backend.pay(result)).toBe('refunded')
  expect(await ordersOf(merchant)).toHaveLength(before)
})
