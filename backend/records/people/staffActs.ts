import { now } from '../../core/clock'
import { db } from '../../core/database'
import { newId } from '../../core/ids'
import { operator } from '../../core/operator'
import { schema } from '../../core/schema'
import { needUser } from './users'

/** Who of the staff has given or taken what. Names are no proof: anybody can take a colleague's for a moment. */
schema('2026-12-24 16:40 staffActs', [
  `CREATE TABLE staff_acts (
    id TEXT PRIMARY KEY,
    done_by TEXT NOT NULL,
    user_id TEXT NOT NULL,
    act TEXT NOT NULL,
    details TEXT NOT NULL,
    create_time TEXT NOT NULL
  ) STRICT;
  CREATE INDEX staff_acts_about ON staff_acts (user_id)`,
])

/** Whoever runs the platform from this machine. */
export const theOperator = ''

export const noteAct = (
  done_by: string,
  user_id: string,
  act: 'ban' | 'unban' | 'rights' | 'operations',
  details: object,
) =>
  db.insert('staff_acts', { id: newId(), done_by, user_id, act, details: JSON.stringify(details), create_time: now() })

operator('GET staff-acts/PHONE', 'Who has banned a user, or given and taken their rights, and when.', ({ PHONE }) => ({
  acts: db
    .all<{ details: string }>(
      `SELECT staff_acts.create_time, act, details, phone AS by_phone, realname AS by_name
       FROM staff_acts LEFT JOIN users ON users.id = done_by WHERE user_id = ? ORDER BY staff_acts.id`,
      needUser(PHONE).id,
    )
    .map((act) => ({ ...act, details: JSON.parse(act.details) as object })),
}))
