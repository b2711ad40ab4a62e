import { expect, test } from 'vitest'
import { talentStates } from '../../../contract/boss/teams'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { newId } from '../../core/ids'
import { people, startBackend, upgrade } from '../../testing'
import { foundTeam, joinedAnywhere } from '../boss/teams'
import { addToBook } from '../distribution/experts'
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
  expect(joinedAnywhere(member.id)).toBeDefined()
  expect(() => addToBook(member, influencer)).toThrow('已在合作中')

  const after = await upgrade(before, 'formerClosings')
  expect(joinedAnywhere(member.id)).toBeUndefined()
  expect(addToBook(member, influencer)).toMatchObject({ uid: 'held' })
  await after.stop()
})
