/*
 * Exercises the customer endpoints as different people would call them: the grouped list and its
 * search, visits, the customers of those one leads, sealed numbers, tags, addresses and invited
 * friends. Each test gets its own backend from beforeEach, and small helpers send a full request
 * and hand back only what is compared. Most tests lean on the seeded customers zhangli and
 * liqiang, who belong to `partner`; `talent` and `newcomer` are callers without a right to them.
 * Within a test the order of calls matters, as later expectations count on what earlier calls have
 * saved.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import { customerSigns as signs, type CustomerGroups, type CustomerRow } from '../../../contract/customers/customers'
import type { PageResult } from '../../../contract/envelope'
import { joinStates } from '../../../contract/partners/divisions'
import { after } from '../../core/clock'
import { db } from '../../core/database'
import { customerIds } from '../../seeds/customers'
import { advanceClock, msOf, people, startBackend } from '../../testing'
import { openPartnerAccount } from '../partners/accounts'

const { partner, newcomer, talent, invited } = people
let backend: Awaited<ReturnType<typeof startBackend>>
beforeEach(async () => void (backend = await startBackend()))
afterEach(() => backend.stop())

const page = { pageNo: 1, pageSize: 50 }
const { zhangli, liqiang } = customerIds

/**
 * An empty `moment` counts all starred and worthless customers, since a sign_time is greater than
 * ''. A real one narrows only asteriskCount and valuelessCount to signs set after it. Sending
 * `asterisk` at all, even empty, makes the endpoint answer with groups instead of a bare page.
 */
const groups = async (moment = '') => {
  const wish = { expert_id: partner.staffId, claiming: moment, asterisk: moment, valueless: moment, vip: '0', ...page }
  return (await backend.call(partner, 'GET /tarvoPartner/public/getCircleCustomerList', wish)).result as CustomerGroups
}
/**
 * Leaves out `asterisk` and `valueless`, so the answer is the page itself, without counts around
 * it. Names come in the order of the list, last joined first.
 */
const search = async (wish: object) => {
  const sent = { expert_id: partner.staffId, ...page, ...wish }
  const found = (await backend.call(partner, 'GET /tarvoPartner/public/getCircleCustomerList', sent)).result
  return (found as PageResult<CustomerRow>).records.map(({ name }) => name)
}
const details = async (who: typeof partner, id: string) =>
  backend.call(who, 'GET /tarvoPartner/public/erpcustomer/customerInformationDetails', { id })
/**
 * `sent` is spread last, so a test can override the defaults. Unless it does, the visit marks
 * zhangli as worthless.
 */
const visit = (who: typeof partner, sent: object) =>
  backend.call(who, 'POST /tarvoPartner/public/addVisitRecord', {
    servicer_id: who.staffId,
    customer_id: zhangli,
    tarvo_id: '',
    customer_type: signs.worthless,
    next_visit_time: '',
    content: '想换口味',
    platform_servicer_id: '',
    imageList: '',
    ...sent,
  })
/**
 * Eight hours are added before the UTC date is cut out, which gives the calendar day of UTC+8: at
 * 17:00 UTC on 10 March, inDays(0) is 11 March.
 */
const inDays = (days: number) => new Date(Date.now() + days * 86_400_000 + 8 * 3_600_000).toISOString().slice(0, 10)

test('a saved visit sets the next date and the sign, and the groups count anew', async () => {
  const before = await groups()
  const now = (await backend.operate('POST clock', { advance: '1m' })).now as string
  // A sign counts as new only if its sign_time is strictly later than `now`, so the visit must not
  // fall on that same moment.
  advanceClock(msOf('1m'))
  // No date, a past one, one too far ahead and a day that February does not have: each is refused
  // with 400.
  for (const next_visit_time of ['', inDays(-2), inDays(120), '2027-02-31']) {
    expect(await visit(partner, { next_visit_time })).toMatchObject({ success: false, code: 400 })
  }
  expect(await visit(partner, { next_visit_time: inDays(7) })).toMatchObject({ success: true })
  const { result } = await details(partner, zhangli)
  expect(result).toMatchObject({ sign: signs.worthless, next_visit_time: inDays(7), HFnum: 5 })
  // zhangli was starred, so one customer moves from that group to the other. Since `now` nobody
  // got a star and one became worthless, hence 0 and 1.
  expect(await groups(now)).toMatchObject({
    starMark: before.starMark - 1,
    worthless: before.worthless + 1,
    asteriskCount: 0,
    valuelessCount: 1,
  })
  const range = { startDate: inDays(-1), endDate: inDays(1), id: zhangli, ...page }
  const visits = await backend.call(partner, 'GET /tarvoPartner/public/erpcustomer/returnVisit', range)
  // One record only: the four refused visits have left nothing behind.
  expect(visits.result.records.map(({ content }) => content)).toEqual(['想换口味'])
})

// Names match by a part, numbers only whole, because a number is looked up by its fingerprint:
// '1392026' finds nobody although 13920260001 begins with it. '%' is escaped and looked for as a
// character; as a wildcard it would return the starred customers.
test.each([
  ['a name', { name: '张' }, ['张丽']],
  ['a whole number', { phone: '13920260001' }, ['张丽']],
  ['a part of a number', { phone: '1392026' }, []],
  ['a sign that the name means nothing for', { sign: signs.starred, name: '%' }, []],
  ['a sign', { sign: signs.worthless }, ['吴磊', '王建国']],
])('a partner finds customers by %s', async (_what, wish, names) => {
  expect(await search(wish)).toEqual(names)
})

test('customers are listed for their partner and whoever leads them', async () => {
  // A `subordinate` of 2 keeps only customers whom another customer has brought, 3 keeps all. A
  // refused call has no result, so `?.total` gives undefined, which differs from the 0 of an empty
  // list.
  const list = async (who: typeof partner, id: string, subordinate = 3) =>
    (await backend.call(who, 'GET /tarvoPartner/public/getSubordinateCustomer', { ...page, id, subordinate })).result
      ?.total
  const all = await list(partner, partner.id)
  expect([await list(partner, partner.staffId), await list(partner, partner.id, 2)]).toEqual([all, 3])
  expect(await list(talent, partner.id)).toBeUndefined()

  const division = {
    team_name: '一队',
    team_avatar: '',
    team_introduction: '',
    supervisor_wechat: '',
    wechat_qr_code: '',
    team_wechat_group: '',
  }
  db.insert('divisions', { id: '1', team_id: '1', leader_id: talent.staffId, create_time: '', ...division })
  db.insert('division_members', {
    id: '1',
    division_id: '1',
    staff_id: partner.staffId,
    join_status: joinStates.joined,
    apply_time: '',
  })
  // Leading the team is not enough: ownOrLed accepts the team and then asks for the leader's own
  // open partner account. With it, the same call returns the partner's full total.
  expect(await list(talent, partner.id)).toBeUndefined()
  openPartnerAccount(talent, after('60d'))
  expect(await list(talent, partner.id)).toBe(all)
})

test('a number is opened for its own customer and partner alone', async () => {
  const decrypt = async (who: typeof partner, phone: string, dataId: string) => {
    const sent = { phone, dataId, showName: 'phone', fieldName: 'phone_star', code: 'VISYVKHA' }
    return (await backend.call(who, 'GET /tarvoPartner/public/erpcustomer/phone/decrypt', sent)).result
  }
  // `phone` is the sealed number and `phone_star` the masked one: 13920260001 keeps its first
  // three and last four digits.
  const { phone, phone_star } = (await details(partner, zhangli)).result
  expect(phone_star).toBe('139****0001')
  expect(await decrypt(partner, phone, zhangli)).toBe('13920260001')
  // A sealed number opens only together with its own customer and partner: paired with liqiang,
  // sent by talent, or left empty, it gives null.
  expect([
    await decrypt(partner, phone, liqiang),
    await decrypt(talent, phone, zhangli),
    await decrypt(partner, '', zhangli),
  ]).toEqual([null, null, null])
  expect(await details(newcomer, zhangli)).toMatchObject({ success: false, result: null })
})

test('tags are kept by their ids, with names from the catalogue', async () => {
  const { result: offered } = await backend.call(partner, 'GET /tarvoPartner/public/assetsAnalysis/getCustomerLabel', {
    companyOfficeId: '',
  })
  // `customer_tags` carries a name that fits none of the ids, so the names read back below can
  // only come from the catalogue.
  const save = (tagsIds: string) =>
    backend.call(partner, 'POST /tarvoPartner/public/assetsAnalysis/updateCustomerLabel', {
      id: zhangli,
      customer_tags: '别的名字',
      tagsIds,
    })
  const { tagsList } = (await details(partner, zhangli)).result
  const sleep = offered.find(({ name }) => name === '睡眠')!
  // The ids sent replace the whole set, so those already there have to go along with the new one.
  await save([...tagsList, sleep.id].join(','))
  expect((await details(partner, zhangli)).result.customer_tags).toBe('老客户,肠道,看重品质,晚上方便,睡眠')
  // An id that the catalogue lacks is refused, while an empty list is valid and takes away every
  // tag, 老客户 included.
  expect(await save('1780000000000000001')).toMatchObject({ success: false })
  await save('')
  expect((await details(partner, zhangli)).result).toMatchObject({ customer_tags: '', tagsList: [] })
})

test('addresses go with their customer, and a new number replaces the old one', async () => {
  const list = async (who = partner) =>
    (await backend.call(who, 'GET /tarvoPartner/public/application/list', { code: 'KHDZ', customer_id: liqiang }))
      .result
  const place = { name: '李强', province: '上海市', city: '上海市', district: '浦东新区', address: '世纪大道1号' }
  const add = (who: typeof partner, fields: object) =>
    backend.call(who, 'POST /tarvoPartner/public/application/add', {
      code: 'KHDZ',
      fields: { customer_id: liqiang, ...place, ...fields },
    } as never)
  // Each call has one fault: talent sends a good number but has no claim to liqiang, and the
  // partner may add but 12345 is no phone number.
  expect(await add(talent, { receiver_phone: '13920260002' })).toMatchObject({ success: false })
  expect(await add(partner, { receiver_phone: '12345' })).toMatchObject({ success: false })
  const pasted = { analyzing_information: '李强，上海市浦东新区世纪大道1号' }
  await add(partner, { receiver_phone: '13920260002', ...pasted })
  await add(partner, { receiver_phone: '13920260099', address: '张江路2号' })
  // The latest comes first. The first address saved became the default by itself, and the second
  // did not take that over.
  const [second, first] = await list()
  expect([first, second]).toMatchObject([{ is_default_address: 1, ...pasted }, { is_default_address: 0 }])
  expect(await list(talent)).toEqual([])

  // The edit sends the new number in full as `phone_star`, and it must come back as
  // receiver_phone.
  const fields = { id: second!.id, ...place, phone_star: '13920260077' }
  await backend.call(partner, 'POST /tarvoPartner/public/application/edit', { code: 'KHDZ', fields } as never)
  await backend.call(partner, 'GET /tarvoPartner/public/erpcustomer/updateDefaultAddress', {
    id: second!.id,
    customer_id: liqiang,
  })
  // Making the second address the default takes the mark from the first, so one default remains.
  expect(await list()).toMatchObject([
    { receiver_phone: '13920260077', is_default_address: 1 },
    { is_default_address: 0 },
  ])
})

test('whom somebody has invited are shown as friends until the partner account makes them customers', async () => {
  const shown = async () => {
    // Of 30 friends, page 2 with 20 a page holds 10. The empty `asterisk` asks for the grouped
    // shape, so the page sits under `list`.
    const wish = {
      expert_id: invited.staffId,
      claiming: '',
      asterisk: '',
      valueless: '',
      vip: '1',
      pageNo: 2,
      pageSize: 20,
    }
    const { result } = await backend.call(invited, 'GET /tarvoPartner/public/getCircleCustomerList', wish)
    const { total, records } = (result as CustomerGroups).list
    return [total, records.length, records[0]?.clue_sources_name]
  }
  expect(await shown()).toEqual([30, 10, '邀请'])
  await backend.call(invited, 'POST /qel_project/public/open_partnership_account', {
    staff_id: invited.staffId,
    characteristic: 'INVITATION_ACTIVATE',
  })
  // Until now `friends` added the invited people to the list. With the account the endpoint reads
  // only stored customers, and the total, page and source must come out the same.
  expect(await shown()).toEqual([30, 10, '邀请'])
})
