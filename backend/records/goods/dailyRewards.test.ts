/*
 * Checks the daily red packet through the endpoints, with a clock that the tests set themselves.
 * The first test follows one partner across midnight and up to the end of the membership; the
 * second moves a phone number from one account to another within a day. Both write directly to the
 * shared database, so the second sets its own dates and puts the numbers back.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { db } from '../../core/database'
import { people, setClock, startBackend } from '../../testing'
import { openPartnerAccount } from '../partners/accounts'
import { giveUpNumber } from '../people/formerNumbers'
import { phoneOfNobody } from '../people/users'

const { partner, talent } = people

let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

const signIn = (who: typeof partner) => backend.call(who, 'GET /daily/tasks/receiveARedEnvelope', { id: '' })

test('a partner signs in once a day for a red packet, as long as the membership runs', async () => {
  setClock('2027-03-08 23:59:50')
  db.update('staff', partner.staffId, { boss_membership_expiration_date: '2027-03-10 12:00:00' })
  // The partner account outlasts the membership by far, so the refusal at the end can't come from
  // this date.
  db.update('partners', partner.staffId, { end_time: '2028-01-01 00:00:00' })
  // Two requests at once must give the same amount and leave a single bill.
  const answers = await Promise.all([signIn(partner), signIn(partner)])
  expect(answers[0].result).toBe(answers[1].result)
  const paid = db.all(
    "SELECT available FROM bills WHERE owner_id = ? AND movement = 'earn by redPacket' AND create_time > '2027-03-08'",
    partner.id,
  )
  // The answer is in yuan and the bill in cents. Rounding is needed because 1.15 * 100 falls just
  // short of 115 in floating point.
  expect(paid).toEqual([{ available: Math.round(Number(answers[0].result) * 100) }])

  // Only twenty seconds later, but a new day: the calendar date counts, not the hours passed.
  setClock('2027-03-09 00:00:10')
  const asked = () => backend.openCards(partner, '签到领红包')
  expect(await asked()).toHaveLength(1)
  expect((await signIn(partner)).success).toBe(true)
  expect(await asked()).toEqual([])
  const days = (await backend.call(partner, 'GET /daily/tasks/signInList', { yyyyMM: '2027-03' })).result
  expect(days.map(({ completion_date, state }) => [completion_date, state])).toEqual([
    ['2027-03-08', 2],
    ['2027-03-09', 2],
  ])

  // The sign-in is refused already half a minute before the stored expiry.
  setClock('2027-03-10 11:59:30')
  expect((await signIn(partner)).message).toContain('签到权限')
  expect((await signIn(talent)).success).toBe(false)
})

test('whoever closes their account and comes back gets no second red packet that day', async () => {
  setClock('2027-03-12 09:00:00')
  const end = '2028-01-01 00:00:00'
  for (const { staffId } of [partner, talent]) {
    openPartnerAccount({ staffId }, end)
    db.update('staff', staffId, { boss_membership_expiration_date: end })
  }
  expect((await signIn(partner)).success).toBe(true)
  giveUpNumber(partner)
  // The partner lets go of the number before the other account takes it, so no two users hold it
  // at once. Putting the numbers back below keeps to the same order: the talent first.
  db.update('users', partner.id, { phone: phoneOfNobody(partner.id) })
  db.update('users', talent.id, { phone: partner.phone })
  expect((await signIn(talent)).message).toContain('今天已经领取')
  setClock('2027-03-13 09:00:00')
  expect((await signIn(talent)).success).toBe(true)
  for (const { id, phone } of [talent, partner]) db.update('users', id, { phone })
})
