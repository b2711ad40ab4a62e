/*
 * Checks that an upgrade cleans up after accounts that were closed before closing did so itself.
 * Each test starts a backend, writes the rows such an account would have left, runs `upgrade` with
 * the names of the steps to apply, and looks at the same data again. An account counts as closed
 * here when its phone is `phoneOfNobody` of its own id. Every state is asserted before the upgrade
 * as well, so that a change can only come from there.
 */
import { expect, test } from 'vitest'
import { talentStates } from '../../../contract/boss/teams'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { newId } from '../../core/ids'
import { people, startBackend, upgrade } from '../../testing'
import { foundTeam, joinedAnywhere } from '../boss/teams'
import { customerComes } from '../customers/arrivals'
import { ordered } from '../customers/shopOrders'
import { addToBook } from '../distribution/experts'
import { bindByWork } from './media'
import { createUser, phoneOfNobody, userByPhone } from './users'

test('what accounts that closed in an earlier version still held is free again', async () => {
  const member = people.newcomer
  const influencer = {
    platform: 1,
    daren_account: 'held',
    uid: 'held',
    talent_nickname: '小满',
    starting_date_cooperation: '2026-01-01',
  }
  const before = await startBackend()
  const id = newId()
  // Closed from the beginning. The team and the expert below are then given to it directly, as
  // leftovers that still bind others.
  createUser({ id, phone: phoneOfNobody(id) })
  foundTeam(id)
  db.insert('boss_talents', {
    id: newId(),
    leader_id: id,
    talent_id: member.id,
    state: talentStates.joined,
    join_team_time: now(),
  })
  addToBook({ id, staffId: userByPhone(phoneOfNobody(id))!.staff_id }, influencer)
  // The leftovers do get in the way: the member belongs to the closed account's team, and the
  // influencer can't be added by anybody else.
  expect(joinedAnywhere(member.id)).toBeDefined()
  expect(() => addToBook(member, influencer)).toThrow('已在合作中')

  const after = await upgrade(before, 'formerClosings')
  expect(joinedAnywhere(member.id)).toBeUndefined()
  expect(addToBook(member, influencer)).toMatchObject({ uid: 'held' })
  await after.stop()
})

test('what people had told about themselves goes with accounts that have closed, and only with these', async () => {
  const before = await startBackend()
  // Two accounts with the same data, of which only the second is closed later. The first shows
  // that the upgrade spares those still in use.
  const both = ['13900000071', '13900000072'].map((phone) => {
    const id = createUser({ phone, staff: { gender: '1', region: '杭州' } })
    return { id, staffId: userByPhone(phone)!.staff_id, phone, customer: customerComes({ phone, name: '小满' }) }
  })
  const [stays, leaves] = both as [(typeof both)[0], (typeof both)[0]]
  // A customer in her own right, who is only linked to the closing account further down. Her name
  // must survive.
  const buyer = customerComes({ phone: '13900000073', name: '小雪' })
  ordered({ number: 'T1', customer: buyer, goods: { id: '1', name: '橙子', image: '', cents: 100 } })
  const address = { name: '小满', province: '', city: '', district: '', address: '' }
  for (const { id, customer } of both) {
    const own = { id, create_time: now() }
    db.insert('posts', { ...own, user_id: id, kind: 'post', pictures: '[]' })
    db.insert('help_requests', { ...own, userid: id, type_help: '', age: '', help_express: '', contact_number: '' })
    db.insert('deliveries', { ...own, user_id: id, resume_id: '', merchant_id: people.merchant.id, content: '{}' })
    bindByWork(id, 1)
    db.insert('customer_addresses', { id, customer_id: customer, receiver_phone: '', ...address })
  }
  // Only the phone changes, so everything the account had told is still there when the upgrade
  // runs.
  db.update('users', leaves.id, { phone: phoneOfNobody(leaves.id) })
  db.update('customers', buyer, { platform_customer_id: leaves.id })

  // Five answers to whether rows are left, then what the staff record and the customer record
  // still say. The order must match the lists expected below.
  const left = ({ id, staffId, customer }: (typeof both)[0]) => [
    ...['posts', 'deliveries', 'media_accounts'].map(
      (table) => !!db.one(`SELECT 1 FROM ${table} WHERE user_id = ?`, id),
    ),
    !!db.one('SELECT 1 FROM help_requests WHERE userid = ?', id),
    !!db.one('SELECT 1 FROM customer_addresses WHERE customer_id = ?', customer),
    db.one('SELECT gender, region FROM staff WHERE id = ?', staffId),
    db.one("SELECT name, phone > '' AS hasPhone FROM customers WHERE id = ?", customer),
  ]
  const all = [true, true, true, true, true, { gender: '1', region: '杭州' }, { name: '小满', hasPhone: 1 }]
  expect([left(stays), left(leaves)]).toEqual([all, all])
  db.layOut('DROP INDEX deliveries_of_user')
  const after = await upgrade(
    before,
    '2026-12-25 12:36 formerClosings',
    '2026-12-25 12:34 deliveries',
    '2026-12-25 12:35 customers',
  )
  expect(left(stays)).toEqual(all)
  const nothing = { gender: null, region: null }
  // The staff and customer rows themselves remain and are only blanked. `hasPhone` 0 means an
  // empty phone; for a null one the comparison would give null.
  expect(left(leaves)).toEqual([false, false, false, false, false, nothing, { name: '已注销用户', hasPhone: 0 }])
  expect(db.one('SELECT name FROM customers WHERE id = ?', buyer)).toEqual({ name: '小雪' })

  // Whoever comes back is the same customer.
  createUser({ phone: leaves.phone, realname: '满满' })
  // The number is free to register again, as the closed account no longer has it. The customer is
  // found under the old id although the upgrade emptied the phone there.
  expect(customerComes({ phone: leaves.phone })).toBe(leaves.customer)
  expect(left(leaves).at(-1)).toEqual({ name: '满满', hasPhone: 1 })
  await after.stop()
})
