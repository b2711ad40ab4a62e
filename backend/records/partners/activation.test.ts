/*
 * Runs the ways to a partner account through the backend's endpoints and operator commands: by
 * invitations, by extension and by purchase. The tests share one backend and one clock, which
 * moves forward from test to test, so their order matters.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { db } from '../../core/database'
import { advanceClock, msOf, people, setClock, startBackend } from '../../testing'
import { giveUpNumber } from '../people/formerNumbers'
import { createUser, phoneOfNobody, userByPhone } from '../people/users'
import { isPartner, partnerLevel } from './accounts'

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

const { almost, invited } = people
const open = (who: typeof almost) =>
  backend.call(who, 'POST /qel_project/public/open_partnership_account', {
    staff_id: who.staffId,
    characteristic: 'INVITATION_ACTIVATE',
  })

test('thirty invitations open the account, and open it once', async () => {
  const progress = await backend.call(almost, 'POST /qelapi/partner/queryInviteProgress', {
    partner_id: invited.staffId,
  })
  expect(progress.data).toEqual({ invite_count: 29, target_count: 30 })
  // With 29 of 30 invited the handler finds 30 - 29 = 1 missing and refuses before it writes
  // anything.
  expect((await open(almost)).message).toContain('还差1位')
  await backend.operate(`POST invitations/${almost.phone}`)
  expect((await open(almost)).code).toBe(200)
  expect((await open(almost)).message).toContain('已经开通')
  expect(partnerLevel(almost)).toBe(1)
  // All who were invited count from now on, and none of them twice.
  const customers = () => db.one('SELECT count(*) AS count FROM customers WHERE partner_id = ?', almost.id)
  expect(customers()).toEqual({ count: 30 })
  await backend.operate(`POST invitations/${almost.phone}`)
  expect(customers()).toEqual({ count: 31 })

  setClock('2027-02-24 23:59:00')
  expect(isPartner(almost)).toBe(true)
  setClock('2027-02-25 00:00:00')
  expect(isPartner(almost)).toBe(false)
  // The expired row is still there, so the handler refuses before it counts invitations. Extending
  // works, and its ten days run from now because the old end has passed.
  expect((await open(almost)).message).toContain('已到期')
  await backend.operate(`POST partners/${almost.phone}/extend`, { days: 10 })
  expect(isPartner(almost)).toBe(true)
})

test('the same people open no second account, whether they leave or are invited anew', async () => {
  const phones = Array.from({ length: 30 }, (_, at) => `1350000${`${at}`.padStart(4, '0')}`)
  const join = (inviter: typeof almost) =>
    phones.forEach((phone) => createUser({ phone, staff: { director_id: inviter.staffId } }))
  join(people.talent)
  expect((await open(people.talent)).code).toBe(200)
  for (const phone of phones) {
    const { id } = userByPhone(phone)!
    // The number is given up while the user still holds it; the placeholder then frees it, so that
    // createUser can register the same thirty numbers again below.
    giveUpNumber({ id, phone })
    db.update('users', id, { phone: phoneOfNobody(id) })
  }
  advanceClock(msOf('100d'))
  join(people.agent)
  // Registering anew copies each former account's helper record to the new user id. It names the
  // first inviter, so the count for the second one leaves out all thirty: 30 - 0 = 30 missing.
  expect((await open(people.agent)).message).toContain('还差30位')
})

test('what a user buys opens the account for as long as it says', async () => {
  setClock('2027-06-30 10:00:00')
  const { goods } = (await backend.call(people.newcomer, 'POST /qelapi/goods/vipGoods')).data
  const { goods_id } = goods.find(({ category_name }) => category_name === '6个月')!
  await backend.operate(`POST partners/${people.newcomer.phone}/buy`, { goods: goods_id })
  // What is bought later comes on top.
  await backend.operate(`POST partners/${people.newcomer.phone}/buy`, {
    goods: goods.find((one) => one.category_name === '2个月')!.goods_name,
  })
  // Two months after 30 December February has no such day.
  setClock('2028-03-01 23:59:00')
  // The first purchase runs six months from 30 June to 30 December, and the second adds two months
  // to that end, not to today. February 2028 has 29 days, so the 30th rolls over to 1 March, and
  // the account lasts through that day although it was bought at ten in the morning.
  expect(isPartner(people.newcomer)).toBe(true)
  setClock('2028-03-02 00:00:00')
  expect(isPartner(people.newcomer)).toBe(false)
})
