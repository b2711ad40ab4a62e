/*
 * Drives requests for talents through a started backend and checks the outcome both in the tables
 * and through the endpoints. Both tests start and stop a backend of their own, so no state passes
 * from one to the other. Membership dates are written straight into the staff table, since they
 * decide whose request or invitation counts.
 */
import { expect, test } from 'vitest'
import { talentStates as states } from '../../../contract/boss/teams'
import { db } from '../../core/database'
import { people, startBackend, upgrade } from '../../testing'
import { createUser } from '../people/users'
import { allowToSell } from './talents'
import { foundTeam, joinedAnywhere } from './teams'

test('whoever joins a team is asked for by no other one, and its leader hears of it', async () => {
  let backend = await startBackend()
  const phone = '13900000091'
  const talent = createUser({ phone, realname: '小组员', staff: {} })
  const [first, second] = [people.supervisor, people.partner]
  const entryOf = ({ id }: { id: string }) =>
    db.one<{ id: string; state: number }>(
      'SELECT id, state FROM boss_talents WHERE leader_id = ? AND talent_id = ?',
      id,
      talent,
    )!
  // The text searched for is common to the notice that endOtherRequests sends and the one that the
  // schema step inserts, so both are counted.
  const told = async () => {
    const news = { sms_code: 'yhxx', receiver: second.staffId, page: 1, page_size: 20 }
    const { records } = (await backend.call(second, 'POST /sms/type', news)).result
    return records.filter(({ content }) => content.includes('（139****0091）已加入其他团队')).length
  }

  // Both requests go through: being asked for is no obstacle, having joined a running member's
  // team is.
  for (const leader of [first, second]) {
    db.update('staff', leader.staffId, { boss_membership_expiration_date: '2040-01-01 00:00:00' })
    foundTeam(leader.id)
    allowToSell(talent, leader.id)
    const asked = await backend.call(leader, 'POST /boss/talent/square/add/team', { id: entryOf(leader).id })
    expect(asked.success).toBe(true)
  }
  await backend.operate(`POST talents/${phone}/accept`, {})
  expect(joinedAnywhere(talent)).toMatchObject({ leader_id: first.id })
  expect([entryOf(second).state, await told()]).toEqual([states.free, 1])

  // As an earlier version has left it.
  db.update('boss_talents', entryOf(second).id, { state: states.asked })
  // The step finds an entry still asked for whose talent has joined elsewhere, frees it and
  // inserts a notice: the second, after the one sent on joining.
  backend = await upgrade(backend, '2026-12-24 16:27 bossTalents')
  expect([entryOf(second).state, await told()]).toEqual([states.free, 2])
  await backend.stop()
})

test('nobody takes over whom another member has invited', async () => {
  const backend = await startBackend()
  const [inviter, other] = [people.supervisor, people.partner]
  const phone = '13900000092'
  createUser({ phone, realname: '小组员', staff: { director_id: inviter.staffId, real_name: '小组员' } })
  // Moving the date between 2040 and 2020 turns a membership on or off. The inviter's is looked at
  // when the request is made and again when it is decided.
  const memberUntil = ({ staffId }: { staffId: string }, boss_membership_expiration_date: string) =>
    db.update('staff', staffId, { boss_membership_expiration_date })
  memberUntil(other, '2040-01-01 00:00:00')
  foundTeam(other.id)
  const add = () => backend.call(other, 'POST /boss/talent/square/add/square', { phone, name: '小组员' })
  const isFound = async () => {
    const asked = { pageNo: 1, pageSize: 20, name: '小组员' }
    return (await backend.call(other, 'GET /boss/talent/square/find/talent/square', asked)).result.records.length > 0
  }

  memberUntil(inviter, '2040-01-01 00:00:00')
  expect(await add()).toMatchObject({ code: 400, message: expect.stringContaining('其他BOSS会员邀请') })
  memberUntil(inviter, '2020-01-01 00:00:00')
  expect((await add()).success).toBe(true)
  // As an earlier version has let them ask.
  memberUntil(inviter, '2040-01-01 00:00:00')
  // The inviter is a member again, so even this approval ends as a rejection, and the request is
  // removed.
  await backend.operate(`POST talents/${phone}/accept`, {})
  expect(await isFound()).toBe(false)
  memberUntil(inviter, '2020-01-01 00:00:00')
  // Possible because the rejected request has left boss_requests; one still waiting there would be
  // refused as a repetition.
  await add()
  await backend.operate(`POST talents/${phone}/accept`, {})
  expect(await isFound()).toBe(true)
  await backend.stop()
})
