import { messageKinds } from '../../../contract/messages'
import {
  hoursToAdmit,
  joinStates,
  type JoinState,
  type TeamGroup,
  type TeamGroupText,
} from '../../../contract/partners/divisions'
import { partnerLevels } from '../../../contract/partners/accounts'
import { before, now, type Duration } from '../../core/clock'
import { db } from '../../core/database'
import { whenDue } from '../../core/passing'
import { schema } from '../../core/schema'
import { notifyUser } from '../messages/notifications'
import { levelReached } from './accounts'

/** Partners who work together under one of them. Staff ids name the people. */
schema('divisions', [
  `CREATE TABLE divisions (
    id TEXT PRIMARY KEY,
    team_id TEXT NOT NULL UNIQUE,
    leader_id TEXT NOT NULL UNIQUE REFERENCES staff (id) ON DELETE CASCADE,
    team_name TEXT NOT NULL,
    team_avatar TEXT NOT NULL,
    team_introduction TEXT NOT NULL,
    supervisor_wechat TEXT NOT NULL,
    wechat_qr_code TEXT NOT NULL,
    team_wechat_group TEXT NOT NULL,
    create_time TEXT NOT NULL
  ) STRICT;
  CREATE TABLE division_members (
    id TEXT PRIMARY KEY,
    division_id TEXT NOT NULL REFERENCES divisions (id) ON DELETE CASCADE,
    staff_id TEXT NOT NULL UNIQUE REFERENCES staff (id) ON DELETE CASCADE,
    join_status INTEGER NOT NULL,
    apply_time TEXT NOT NULL,
    join_time TEXT
  ) STRICT;
  CREATE INDEX division_members_of ON division_members (division_id, join_status);
  CREATE INDEX division_applications ON division_members (join_status, apply_time)`,
  // The clock gives those away who were not accepted, to whoever has the fewest.
  `ALTER TABLE divisions ADD COLUMN members INTEGER NOT NULL DEFAULT 0;
  CREATE INDEX divisions_by_size ON divisions (members, id)`,
])

export interface Division extends TeamGroupText {
  id: string
  members: number
  team_id: string
  leader_id: string
  create_time: string
}

interface Membership {
  id: string
  division_id: string
  staff_id: string
  join_status: JoinState
}

interface Who {
  staffId: string
}

export const divisionOf = (leader: Who) =>
  db.one<Division>('SELECT * FROM divisions WHERE leader_id = ?', leader.staffId)
export const membershipOf = (member: Who) =>
  db.one<Membership>('SELECT * FROM division_members WHERE staff_id = ?', member.staffId)

/** The staff ids of those who belong to a division, or who had joined it by a moment. */
export const membersOf = (divisionId: string, by = '9999') =>
  db
    .all<{ staff_id: string }>(
      "SELECT staff_id FROM division_members WHERE division_id = ? AND join_status = ? AND coalesce(join_time, '') <= ?",
      divisionId,
      joinStates.joined,
      by,
    )
    .map(({ staff_id }) => staff_id)

/** The staff ids of those who work under somebody. */
export function teamOf(leader: Who, by?: string) {
  const division = divisionOf(leader)
  return division ? membersOf(division.id, by) : []
}

export function isInTeamOf(leader: Who, staffId: string) {
  const membership = membershipOf({ staffId })
  return membership?.join_status === joinStates.joined && membership.division_id === divisionOf(leader)?.id
}

/** A division is of its leader's level. */
export function shownDivision({
  create_time: _created,
  members: _members,
  leader_id,
  ...division
}: Division): TeamGroup {
  const leader = db.one<{ name: string }>('SELECT name FROM staff WHERE id = ?', leader_id)
  return {
    ...division,
    team_level: Math.max(partnerLevels.supervisor, levelReached({ staffId: leader_id })),
    fk_basic_staff_id: leader_id,
    fk_basic_staff_id_name: leader?.name ?? '',
  }
}

/** Counted anew, so that no road can leave it wrong. */
const countMembers = (divisionId: string) =>
  db.update('divisions', divisionId, { members: membersOf(divisionId).length })

export function admit({ id, division_id }: Pick<Membership, 'id' | 'division_id'>, join_time: string) {
  db.update('division_members', id, { division_id, join_status: joinStates.joined, join_time })
  countMembers(division_id)
}

/** Where somebody belongs now takes the place of where they belonged before. */
const newsCard = { kind: 'division', profile_picture: '/static/images/pages_circle/division_01.png' }

/** Whoever has asked to join hears where they belong now, which can be another division. */
export function tellAdmitted({ staff_id, division_id }: Pick<Membership, 'staff_id' | 'division_id'>) {
  const { division, user } = db.one<{ division: string; user: string }>(
    `SELECT team_name AS division, users.id AS user FROM division_members JOIN divisions ON divisions.id = division_id
     JOIN users ON users.staff_id = division_members.staff_id WHERE division_members.staff_id = ?`,
    staff_id,
  )!
  const isOther = membershipOf({ staffId: staff_id })!.division_id !== division_id
  notifyUser(user, {
    kind: messageKinds.user,
    title: `您已加入“${division}”`,
    content: isOther
      ? `您申请的部门没有在${hoursToAdmit}小时内回复，系统为您安排了这个部门。在“我的-我加入的部门”里可以看到主管和成员。`
      : '主管通过了您的申请。在“我的-我加入的部门”里可以看到主管和成员。',
    door: ['去看看', 'division-myTeam'],
    card: newsCard,
  })
}

export function leaveDivision(who: Who) {
  const membership = membershipOf(who)
  db.run('DELETE FROM division_members WHERE staff_id = ?', who.staffId)
  if (membership) countMembers(membership.division_id)
}

/** A division ends with its leader's account; its members, and who has asked to be one, can join another one. */
export function leaveDivisions(who: Who) {
  leaveDivision(who)
  const division = divisionOf(who)
  if (!division) return
  const left = db.all<{ id: string }>(
    'SELECT users.id FROM division_members JOIN users USING (staff_id) WHERE division_id = ?',
    division.id,
  )
  db.remove('divisions', division.id)
  for (const { id } of left)
    notifyUser(id, {
      kind: messageKinds.user,
      title: `“${division.team_name}”已解散`,
      content: '部门的主管已注销账号。您可以申请加入其他部门。',
      door: ['查找部门', 'searchDivision'],
      card: newsCard,
    })
}

export const patience: Duration = `${hoursToAdmit}h`

/**
 * Who has asked for long, and where else there is a place. All divisions have members >= 0: so the index is asked, and
 * gives the smallest first. Who leads one can have lost their account since. With no other division left, the one that
 * was chosen can still accept.
 */
const other = `(SELECT divisions.id FROM divisions CROSS JOIN partners ON partners.id = leader_id AND end_time > ?
  WHERE members >= 0 AND divisions.id <> division_id AND leader_id <> staff_id
  ORDER BY members, divisions.id LIMIT 1 /* reads few: the smallest */)`
const isLate = `join_status = ${joinStates.applied} AND apply_time <= ? AND ${other} IS NOT NULL`

whenDue(
  'division_members',
  {
    own: 'staff_id = (SELECT staff_id FROM users WHERE users.id = ?)',
    due: () => [isLate, before(patience), now()],
  },
  ({ id }) => {
    const waiting = db.one<Membership & { other: string }>(
      `SELECT *, ${other} AS other FROM division_members WHERE id = ?`,
      now(),
      id,
    )!
    admit({ id, division_id: waiting.other }, now())
    tellAdmitted(waiting)
  },
)
