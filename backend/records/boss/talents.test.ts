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
  const told = async () => {
    const news = { sms_code: 'yhxx', receiver: second.staffId, page: 1, page_size: 20 }
    const { records } = (await backend.call(second, 'POST /sms/type', news)).result
    return records.filter(({ content }) => content.includes('（139****0091）已加入其他团队')).length
  }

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
  backend = await upgrade(backend, '2026-12-24 16:27 bossTalents')
  expect([entryOf(second).state, await told()]).toEqual([states.free, 2])
  await backend.stop()
})
