/*
 * Tests how customers move between the pool and partners: offers that run out, claims and their
 * daily limit, and who ends up with whom. Each test gets a newly started backend with its sample
 * people and moves time on with the operator's clock. Small helpers call the endpoints as a
 * partner would, while internal functions and direct writes set up what no request could. The
 * sample data matters, as names and counts from it are expected.
 */
import { afterEach, beforeEach, expect, test } from 'vitest'
import type { PoolOrder } from '../../../contract/customers/activity'
import { contactStep, stepStates } from '../../../contract/customers/customers'
import { callerOf, openSession } from '../../core/caller'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { closeAccount, people, startBackend, upgrade } from '../../testing'
import { openPartnerAccount } from '../partners/accounts'
import { takeInvitees } from '../partners/invitees'
import { noteReturn } from '../people/formerNumbers'
import { changeNumber, createUser, phoneOfNobody } from '../people/users'
import { customerComes } from './arrivals'
import { customerDid } from './doings'
import { assign as offer } from './pool'

const { partner, talent } = people
let backend: Awaited<ReturnType<typeof startBackend>>
// The void keeps the backend from becoming the hook's return value.
beforeEach(async () => void (backend = await startBackend()))
// Reads the variable only when the test is over, so it stops the backend that an upgrade has put
// in place.
afterEach(() => backend.stop())

/**
 * Both ids are needed: a customer's partner_id holds the `id`, while the endpoints here are sent
 * the `staffId`.
 */
type Person = Pick<typeof partner, 'id' | 'staffId'>
const pool = async (who: Person, sort_field: PoolOrder = 'time', sort_order: 'asc' | 'desc' = 'desc') =>
  (
    await backend.call(who, 'POST /qelapi/circle/publicSeaV2', {
      page: 1,
      limit: 50,
      qel_service_customer_id: who.staffId,
      sort_field,
      sort_order,
    })
  ).data.list
const assign = (who: Person) =>
  backend.call(who, 'POST /tarvoPartner/public/batchClaimHighSeasCustomer', { user_id: who.staffId })
const claim = (who: Person, customer_id: string) =>
  backend.call(who, 'POST /tarvoPartner/public/claimHighSeasCustomer', {
    customer_id,
    user_id: who.staffId,
    tq_user_id: '',
  })
const left = async (who: Person) =>
  (await backend.call(who, 'POST /tarvoPartner/public/queryTodayRemainingClaimCount', { user_id: who.staffId })).result
    .remaining_claim_count

/** The cards that ask a partner to claim somebody: the only way to do so. */
const asked = (who: Person) => backend.cards(who, '等您认领')
/**
 * Cards with complete_status 1 are left out, so this counts only the ones still open.
 */
const timesAsked = async (who: Person) => (await asked(who)).filter((card) => card.complete_status !== 1).length

const names = (rows: { nickname: string }[]) => rows.map(({ nickname }) => nickname)

// The three orders expected all differ, so a pool that ignored the field or the direction would
// fail.
test('the pool is sorted by what is asked for', async () => {
  expect(names(await pool(partner, 'order_amount'))).toEqual(['邓超群', '秦岚', '蒋欣'])
  expect(names(await pool(partner, 'credit_score', 'asc'))).toEqual(['邓超群', '蒋欣', '秦岚'])
  expect(names(await pool(partner))).toEqual(['秦岚', '邓超群', '蒋欣'])
})

test('a customer is assigned for a time, claimed and kept, or goes back to the pool', async () => {
  // The first is claimed and the second left alone, to compare what becomes of each.
  const [first, second] = await pool(partner)
  const before = await left(partner)
  expect(await claim(partner, first!.id)).toMatchObject({ success: true })
  // Claiming the same customer again fails, and the next line shows that it doesn't use up a
  // second claim.
  expect(await claim(partner, first!.id)).toMatchObject({ success: false, code: 400 })
  expect(await left(partner)).toBe(before - 1)
  await backend.operate('POST clock', { advance: '21h' })
  // Empty for two reasons: the first customer was claimed, and the offers of the others have run
  // out.
  expect(await pool(partner)).toEqual([])
  // With the offer, the partner also loses the view of the customer's details.
  const gone = await backend.call(partner, 'GET /tarvoPartner/public/erpcustomer/customerInformationDetails', {
    id: second!.id,
  })
  expect(gone.success).toBe(false)
  const { data } = await assign(partner)
  expect(data.count).toBe(5)
  expect(await pool(partner)).toHaveLength(5)
  // What they have is enough for now.
  expect((await assign(partner)).data.count).toBe(0)
  const kept = await backend.call(partner, 'GET /tarvoPartner/public/erpcustomer/customerInformationDetails', {
    id: first!.id,
  })
  expect(kept.result).toMatchObject({ clue_sources_name: '认领' })
})

test('whoever is given customers is led to them until each is claimed or gone', async () => {
  const other = callerOf(openSession(createUser({ phone: '13900000078', realname: '新合伙人' })))!
  // The end lies far ahead, so that moving the clock can't end the account.
  openPartnerAccount(other, '2099-01-01 00:00:00')
  expect(await timesAsked(other)).toBe(0)
  await assign(other)
  expect(await timesAsked(other)).toBe(1)
  const [first, ...others] = await pool(other)
  await claim(other, first!.id)
  // Five were offered. With one claimed and four to go, there is still just the one card.
  expect([others.length, await timesAsked(other)]).toEqual([4, 1])
  await backend.operate('POST clock', { advance: '25h' })
  expect(await timesAsked(other)).toBe(0)
  // Four of them went back unclaimed.
  expect(await asked(other)).toMatchObject([{ task_state: 2 }])
  await assign(other)
  expect(await timesAsked(other)).toBe(1)
  for (const { id } of await pool(other)) await claim(other, id)
  // The newer card comes first, done because all were claimed; the older one keeps the state it
  // got when its offers ran out.
  expect((await asked(other)).map(({ task_state }) => task_state)).toEqual([1, 2])
})

test('only a partner claims, only so many a day, and only whom nobody else has', async () => {
  const [offered] = await pool(partner)
  // The talent is no partner, so both claiming and asking for customers are refused.
  expect([await claim(talent, offered!.id), await assign(talent)]).toMatchObject([{ code: 400 }, { code: 400 }])
  const other = callerOf(openSession(createUser({ phone: '13900000077', realname: '另一位' })))!
  openPartnerAccount(other, '2099-01-01 00:00:00')
  // Being offered to one partner is enough to keep a customer from the others.
  expect(await claim(other, offered!.id)).toMatchObject({ message: '该客户已被其他合伙人认领。' })
  for (let most = await left(partner); most > 0; most--) {
    const [next] = await pool(partner)
    if (next) await claim(partner, next.id)
    else {
      await assign(partner)
      // A round that only fetches new customers claims nobody, so this makes up for the loop's
      // countdown: with 3 left it goes to 4 and back to 3.
      most++
    }
  }
  // This customer was the first in the pool and so already claimed in the loop, yet the answer is
  // about the limit.
  expect(await claim(partner, offered!.id)).toMatchObject({ message: '今天认领的次数已用完，请明天再试。' })
  await backend.operate('POST clock', { advance: '24h' })
  expect(await left(partner)).toBe(10)
})

const partnerOf = (id: string) =>
  db.one<{ partner: string | null }>('SELECT partner_id AS partner FROM customers WHERE id = ?', id)!.partner

test('nobody looks after themselves, by whichever account or number', async () => {
  const second = { id: createUser({ phone: '13900000076' }), phone: '13900000076' }
  // Three numbers: the partner's own, that of a second account, and one that nobody has yet. At
  // first only the partner's own is recognised.
  const [own, another, neighbour] = [partner.phone, second.phone, '13900000075'].map((phone) =>
    customerComes({ phone, by: partner.id }),
  ) as [string, string, string]
  expect([own, another, neighbour].map(partnerOf)).toEqual([null, partner.id, partner.id])
  // Ties the second account to the partner as the same person, so the customer with its number is
  // taken from them.
  noteReturn(second.id, partner.id)
  expect(partnerOf(another)).toBe(null)
  // The second account moves to the third number, and with it that customer becomes the partner
  // themselves.
  changeNumber(second.id, '13900000075')
  expect(partnerOf(neighbour)).toBe(null)

  expect(await claim(partner, another)).toMatchObject({ code: 400 })
  // Empties the partner's pool, so that the next request hands out five others, among whom none of
  // the three may be.
  for (const { id } of await pool(partner)) await claim(partner, id)
  expect((await assign(partner)).data.count).toBe(5)
  expect([own, another, neighbour].map(partnerOf)).toEqual([null, null, null])

  // Writes directly what the rules above prevent, to give the upgrade something to put right.
  db.update('customers', own, { partner_id: partner.id, standing: 'kept' })
  // The upgrade returns another backend, which has to replace the old one for the hook that stops
  // it.
  backend = await upgrade(backend, '2026-12-25 13:10 ownCustomers')
  expect(partnerOf(own)).toBe(null)
})

test('whoever renews and claims a former contact again has the contact as before, and isn’t paid for it twice', async () => {
  const id = customerComes({ phone: '13900000074', by: partner.id })
  // Joins the time on the customer with the state of the contact step, as both must be reset and
  // restored together.
  const contact = () =>
    db.one(
      `SELECT wechat_pass_time AS since, completion_status AS status, completion_time AS done
       FROM customers JOIN customer_steps ON customer_id = customers.id
       WHERE customers.id = ? AND subsidy_dimension_id_name = ?`,
      id,
      contactStep,
    )
  customerDid(id, 'contact')
  const before = contact()
  const leaves = createUser({ phone: '13900000068' })
  const known = customerComes({ phone: '13900000068', name: '小满', by: partner.id })
  customerDid(known, 'contact')
  closeAccount(callerOf(openSession(leaves))!)
  // Gives the closed account's number up as well. The name still stays, since the partner has this
  // customer as a contact.
  db.update('users', leaves, { phone: phoneOfNobody(leaves) })
  const nameOf = () => db.one('SELECT name FROM customers WHERE id = ?', known)
  expect(nameOf()).toEqual({ name: '小满' })
  // Ends the partner's account at once; the 31 days that follow take it past the point where
  // customers are given back.
  db.update('partners', partner.staffId, { end_time: now() })
  await backend.operate('POST clock', { advance: '31d' })
  // The last month is settled before.
  for (let look = 2; look; look--) await left(partner)
  expect([partnerOf(id), contact()]).toEqual([null, { since: '', status: stepStates.open, done: null }])
  // The pool hands on nobody who has closed their account.
  expect(nameOf()).toEqual({ name: '已注销用户' })

  openPartnerAccount(partner, '2099-01-01 00:00:00')
  // Offers this very customer, where the endpoint would choose for itself whom to hand out.
  offer(callerOf(openSession(partner.id))!, id)
  expect(contact()).toMatchObject({ since: '' })
  customerDid(id, 'contact')
  // The old times are back, rather than the time of this second contact, so the step doesn't look
  // newly done.
  expect(contact()).toEqual(before)
})

test('whoever was in the pool becomes the customer of the partner who brings them, as somebody new would', async () => {
  const other = createUser({ phone: '13900000073' })
  openPartnerAccount(callerOf(openSession(other))!, '2099-01-01 00:00:00')
  // In the order of the names below: a friend to be invited, a visitor, one offered to another
  // partner, and one who was assigned before.
  const phones = ['13900000070', '13900000071', '13900000072', '13900000069']
  const [friend, visitor, offered, back] = phones.map((phone) => customerComes({ phone })) as [string, ...string[]]
  // The account has the partner as its director, which makes this customer one of those whom
  // takeInvitees brings over.
  createUser({ phone: phones[0]!, staff: { director_id: partner.staffId } })
  offer(callerOf(openSession(other))!, offered!)
  // Leaves the traces of an earlier assignment, a source and an account, though no partner has the
  // customer now.
  const wasOffered = { clue_sources_name: '分配', platform_customer_id: createUser({ phone: phones[3]! }) }
  db.update('customers', back!, wasOffered)
  // Puts an hour between these accounts and the moment of joining, so that what was done before
  // can be told from what came after.
  await backend.operate('POST clock', { advance: '1h' })

  takeInvitees(partner)
  for (const customer of phones.slice(1))
    expect(await backend.operate('POST customers/vote', { customer, through: partner.phone })).toHaveProperty(
      'customer',
    )
  // Counts the app as installed only if that step was completed no earlier than the customer
  // joined the partner.
  const standing = (id: string) =>
    db.one(
      `SELECT partner_id AS partner, clue_sources_name AS source, max(subsidy_cents) FILTER (WHERE subsidy_dimension_id_name = ?) AS cents,
         count(*) FILTER (WHERE subsidy_dimension_id_name = '下载TarvoAPP' AND completion_time >= joined_time) AS installed
       FROM customers JOIN customer_steps ON customer_id = customers.id WHERE customers.id = ?`,
      contactStep,
      id,
    )
  // Coming through the partner wins those who are free, at 50 cents for the contact, but not the
  // one offered to somebody else, who stays there at 300. The invited friend is worth 500.
  expect([friend, visitor!, offered!, back!].map(standing)).toEqual([
    { partner: partner.id, source: '邀请', cents: 500, installed: 1 },
    { partner: partner.id, source: '扫码', cents: 50, installed: 0 },
    { partner: other, source: '分配', cents: 300, installed: 0 },
    { partner: partner.id, source: '扫码', cents: 50, installed: 0 },
  ])
})
