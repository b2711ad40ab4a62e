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
import type { Span } from './months'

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
schema('2026-12-25 13:18 divisions', [
  // Who has left which division, and until when they count for its leader: no longer than this one was a partner.
  `CREATE TABLE division_leavers (
    id TEXT PRIMARY KEY,
    staff_id TEXT NOT NULL REFERENCES staff (id) ON DELETE CASCADE,
    division_id TEXT NOT NULL REFERENCES divisions (id) ON DELETE CASCADE,
    join_time TEXT NOT NULL,
    until TEXT NOT NULL
  ) STRICT;
  CREATE INDEX division_leavers_by_member ON division_leavers (staff_id, until);
  CREATE INDEX division_leavers_of ON division_leavers (division_id, until)`,
  // Whoever was given a division may choose another one.
  'ALTER TABLE division_members ADD COLUMN is_given INTEGER NOT NULL DEFAULT 0',
])
schema('2026-12-25 13:19 divisionMembers', [
  `UPDATE division_members SET is_given = 1 WHERE join_status = 3 AND join_time >= datetime(apply_time, '+24 hours')`,
  // Of two partners who led each other, the one who joined first stays.
  `INSERT INTO division_leavers
     SELECT later.id, later.staff_id, later.division_id, coalesce(later.join_time, ''),
       min(datetime('now', '+8 hours'), partners.end_time)
     FROM division_members AS later JOIN divisions AS joined ON joined.id = later.division_id
     JOIN partners ON partners.id = joined.leader_id
     JOIN divisions AS own ON own.leader_id = later.staff_id
     JOIN division_members AS earlier ON earlier.division_id = own.id AND earlier.staff_id = joined.leader_id
     WHERE later.join_status = 3 AND earlier.join_status = 3
       AND (coalesce(later.join_time, ''), later.id) > (coalesce(earlier.join_time, ''), earlier.id);
  DELETE FROM division_members WHERE id IN (SELECT id FROM division_leavers);
  UPDATE divisions SET members =
    (SELECT count(*) FROM division_members WHERE division_id = divisions.id AND join_status = 3)`,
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
  /** The system chose the division. */
  is_given: number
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

/** What a member has reached goes on counting for the leader whom they leave for another one. */
export const noteLeaving = ({ id }: Membership) =>
  void db.run(
    `INSERT INTO division_leavers
     SELECT division_members.id, staff_id, division_id, coalesce(join_time, ''), min(?, end_time)
     FROM division_members JOIN divisions ON divisions.id = division_id JOIN partners ON partners.id = leader_id
     WHERE division_members.id = ?`,
    now(),
    id,
  )

/** A leader whom a member has left. */
interface Leaving {
  id: string
  staffId: string
  member: string
  division_id: string
  until: string
}

/** Who has left a division in a month or after it, by the division or by one of them; the first first. */
export const leavingsOf = (column: 'staff_id' | 'division_id', whose: string, { from, to }: Span) =>
  db.all<Leaving>(
    `SELECT users.id, leader_id AS staffId, division_leavers.staff_id AS member, division_id, min(until, ?) AS until
     FROM division_leavers JOIN divisions ON divisions.id = division_id JOIN users ON users.staff_id = leader_id
     WHERE division_leavers.${column} = ? AND until >= ? AND join_time <= ? ORDER BY division_leavers.until`,
    to,
    whose,
    from,
    to,
  )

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
    AND NOT EXISTS (SELECT 1 FROM division_members AS led JOIN divisions AS own ON own.id = led.division_id
      WHERE led.staff_id = divisions.leader_id AND led.join_status = ${joinStates.joined}
        AND own.leader_id = division_members.staff_id)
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
    db.update('division_members', id, { is_given: 1 })
    tellAdmitted(waiting)
  },
)
