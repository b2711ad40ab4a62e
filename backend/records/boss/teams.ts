import { talentStates as states, type TalentState } from '../../../contract/boss/teams'
import type { Caller } from '../../core/caller'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { newId } from '../../core/ids'
import { refuse } from '../../core/refuse'
import { schema } from '../../core/schema'

/** The teams of BOSS members. Buying the membership founds one, and it stays when the membership has run out. */
schema('bossTeams', [
  `CREATE TABLE boss_teams (
    id TEXT PRIMARY KEY,
    leader_id TEXT NOT NULL UNIQUE REFERENCES users (id) ON DELETE CASCADE,
    team_introduction TEXT NOT NULL DEFAULT '',
    create_time TEXT NOT NULL
  ) STRICT`,
])

export interface BossTeam {
  id: string
  leader_id: string
  team_introduction: string
  create_time: string
}

export const teamOf = (leaderId: string) => db.one<BossTeam>('SELECT * FROM boss_teams WHERE leader_id = ?', leaderId)

export function foundTeam(leader_id: string, team_introduction = '') {
  if (!teamOf(leader_id)) db.insert('boss_teams', { id: newId(), leader_id, team_introduction, create_time: now() })
  return teamOf(leader_id)!
}

/** Users whom a BOSS member has invited and who may sell goods: the member can take them into the team. */
schema('bossTalents', [
  `CREATE TABLE boss_talents (
    id TEXT PRIMARY KEY,
    leader_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    talent_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    state INTEGER NOT NULL DEFAULT 0,
    join_team_time TEXT,
    departure_time_from_team TEXT,
    UNIQUE (leader_id, talent_id)
  ) STRICT;
  CREATE INDEX boss_talents_by_talent ON boss_talents (talent_id, state);
  CREATE TABLE boss_requests (
    id TEXT PRIMARY KEY,
    leader_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    talent_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    create_time TEXT NOT NULL,
    UNIQUE (talent_id, leader_id)
  ) STRICT`,
  `ALTER TABLE boss_talents ADD COLUMN asked_time TEXT;
  UPDATE boss_talents SET asked_time = datetime('now', '+8 hours') WHERE state = 1;
  CREATE INDEX boss_talents_asked ON boss_talents (asked_time) WHERE state = 1;
  CREATE INDEX boss_requests_since ON boss_requests (create_time)`,
])

export interface BossTalent {
  id: string
  leader_id: string
  talent_id: string
  state: TalentState
  join_team_time: string | null
  departure_time_from_team: string | null
}

export const joinedAnywhere = (talentId: string, besides = '') =>
  db.one<BossTalent>(
    'SELECT * FROM boss_talents WHERE talent_id = ? AND state = ? AND leader_id <> ?',
    talentId,
    states.joined,
    besides,
  )

/** The team in which somebody was at a moment, whose leader earns by what they sold then. An order can be told of late. */
export const teamJoinedBy = (talentId: string, moment: string) =>
  db.one<BossTeam>(
    `SELECT boss_teams.* FROM boss_talents JOIN boss_teams ON boss_teams.leader_id = boss_talents.leader_id
     WHERE talent_id = ? AND join_team_time <= ? AND (state = ${states.joined} OR departure_time_from_team > ?)
     ORDER BY join_team_time DESC LIMIT 1`,
    talentId,
    moment,
    moment,
  )

/** Whoever closes their account leads no team, is in none, and isn't offered to any. What they have sold stays with it. */
export function leaveTeams(userId: string) {
  db.run('DELETE FROM boss_talents WHERE leader_id = ?', userId)
  db.run('DELETE FROM boss_teams WHERE leader_id = ?', userId)
  db.run(
    `UPDATE boss_talents SET state = ${states.removed}, departure_time_from_team = ? WHERE talent_id = ? AND state = ${states.joined}`,
    now(),
    userId,
  )
  db.run(`DELETE FROM boss_talents WHERE talent_id = ? AND state <> ${states.removed}`, userId)
  db.run(
    'UPDATE staff SET is_talent_investment_flag = 0, wx_distribution_flag = 0 WHERE id = (SELECT staff_id FROM users WHERE id = ?)',
    userId,
  )
  db.run('DELETE FROM boss_requests WHERE talent_id = ?', userId)
  db.run('DELETE FROM boss_requests WHERE leader_id = ? -- reads all: once, when an account closes', userId)
}

export const memberCount = (team: BossTeam) =>
  db.one<{ count: number }>(
    `SELECT count(*) AS count FROM boss_talents WHERE leader_id = ? AND state = ${states.joined}`,
    team.leader_id,
  )!.count

interface Leader {
  name: string
  photo: string
  end: string | null
}

export const membershipEnd = ({ staffId }: Pick<Caller, 'staffId'>) =>
  db.one<Leader>('SELECT name, photo, boss_membership_expiration_date AS end FROM staff WHERE id = ?', staffId)!

/** The times without a membership, before the first one and between two. */
schema('bossBreaks', [
  `CREATE TABLE boss_breaks (
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    from_time TEXT NOT NULL,
    to_time TEXT NOT NULL,
    PRIMARY KEY (user_id, to_time)
  ) STRICT, WITHOUT ROWID;
  INSERT INTO boss_breaks SELECT users.id, '', boss_membership_start_date
    FROM users JOIN staff ON staff.id = staff_id WHERE boss_membership_start_date IS NOT NULL`,
])

/** Whether a membership runs, or ran, at a moment; both are columns. */
export const wasBoss = (user: string, moment: string) =>
  `EXISTS (SELECT 1 FROM users AS boss JOIN staff ON staff.id = boss.staff_id
     WHERE boss.id = ${user} AND boss_membership_expiration_date > ${moment} AND NOT EXISTS (
       SELECT 1 FROM boss_breaks WHERE boss_breaks.user_id = boss.id AND from_time <= ${moment} AND to_time > ${moment}))`

/** The team of a former member stays. */
export const isBoss = (userId: string, moment = now()) =>
  !!db.one(
    `SELECT 1 FROM (SELECT ? AS id, ? AS moment) AS asked WHERE ${wasBoss('asked.id', 'asked.moment')}`,
    userId,
    moment,
  )

/** Refuses everybody whose membership has run out, or who never had one. */
export function needBoss(caller: Caller) {
  const { end } = membershipEnd(caller)
  if (!end || end <= now()) refuse('您的BOSS会员未开通或已到期，请先开通会员。')
  return teamOf(caller.id) ?? refuse('您还没有团队，请先开通BOSS会员。')
}
