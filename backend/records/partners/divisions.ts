import { db } from '../../core/database'
import { schema } from '../../core/schema'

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
])

/** 1: has asked to join and waits; 3: belongs to it. */
export const joinStates = { applied: 1, joined: 3 } as const

/** The staff ids of those who work under somebody. */
export const teamOf = (leader: { staffId: string }) =>
  db
    .all<{ staff_id: string }>(
      `SELECT staff_id FROM divisions JOIN division_members ON division_id = divisions.id
       WHERE leader_id = ? AND join_status = ${joinStates.joined}`,
      leader.staffId,
    )
    .map(({ staff_id }) => staff_id)

export const isInTeamOf = (leader: { staffId: string }, staffId: string) => teamOf(leader).includes(staffId)
