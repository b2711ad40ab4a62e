import { now } from '../../core/clock'
import { db } from '../../core/database'
import { newId } from '../../core/ids'
import { isServedToOthers } from '../../core/operator'
import { refuse } from '../../core/refuse'
import { schema } from '../../core/schema'

/** What staff bar users from, and for how long. A ban that is over stays here: the user's next one is judged by it. */
schema('bans', [
  `CREATE TABLE bans (
    id TEXT PRIMARY KEY,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    barred_from TEXT NOT NULL CHECK (barred_from IN ('signing in', 'publishing')),
    start_time_sealing TEXT NOT NULL,
    end_time_sealing TEXT NOT NULL,
    reason_for_suspension TEXT NOT NULL,
    sealing_operation_name TEXT NOT NULL,
    sealing_operation_time TEXT NOT NULL
  ) STRICT;
  CREATE INDEX bans_of_user ON bans (user_id, barred_from, end_time_sealing)`,
  // Nobody's account is ever removed, and a new file has no users yet at this point.
  `CREATE TABLE all_bans (
    id TEXT PRIMARY KEY,
    user_id TEXT NOT NULL,
    barred_from TEXT NOT NULL CHECK (barred_from IN ('signing in', 'publishing', 'withdrawing')),
    start_time_sealing TEXT NOT NULL,
    end_time_sealing TEXT NOT NULL,
    reason_for_suspension TEXT NOT NULL,
    sealing_operation_name TEXT NOT NULL,
    sealing_operation_time TEXT NOT NULL
  ) STRICT;
  INSERT INTO all_bans SELECT * FROM bans;
  DROP TABLE bans;
  ALTER TABLE all_bans RENAME TO bans;
  CREATE INDEX bans_of_user ON bans (user_id, barred_from, end_time_sealing)`,
])

/** Nobody who is barred from signing in can do anything; others are barred from one thing only. */
export type BarredFrom = 'signing in' | 'publishing' | 'withdrawing'

export interface Ban {
  /** At once, unless it names a moment. */
  start_time_sealing?: string
  end_time_sealing: string
  reason_for_suspension: string
  /** Who banned the account. */
  sealing_operation_name: string
}

/** Bans add up: a shorter one never ends a longer one. */
export const ban = (user_id: string, barred_from: BarredFrom, details: Ban) =>
  db.insert('bans', {
    id: newId(),
    user_id,
    barred_from,
    start_time_sealing: now(),
    sealing_operation_time: now(),
    ...details,
  })

/** Ends those that hold, and those that would begin later. */
export const unban = (userId: string, from: BarredFrom) =>
  db.run(
    'UPDATE bans SET end_time_sealing = ? WHERE user_id = ? AND barred_from = ? AND end_time_sealing > ?',
    now(),
    userId,
    from,
    now(),
  )

/** The end of the ban that holds now. */
export const bannedUntil = (userId: string, from: BarredFrom) =>
  db.one<{ end: string | null }>(
    `SELECT max(end_time_sealing) AS end FROM bans
     WHERE user_id = ? AND barred_from = ? AND end_time_sealing > ? AND start_time_sealing <= ?`,
    userId,
    from,
    now(),
    now(),
  )?.end ?? undefined

/** Whether somebody can't sign in, for a query that names them by a column; it wants `now()` twice. */
export const isShutOut = (column: string) =>
  `EXISTS (SELECT 1 FROM bans WHERE bans.user_id = ${column} AND barred_from = 'signing in'
     AND end_time_sealing > ? AND start_time_sealing <= ?)`

/** The ban that holds or is still to begin; of several the one that lasts longest. */
export const banOf = (userId: string, from: BarredFrom) =>
  db.one<Required<Ban> & { sealing_operation_time: string }>(
    `SELECT start_time_sealing, end_time_sealing, reason_for_suspension, sealing_operation_name, sealing_operation_time
     FROM bans WHERE user_id = ? AND barred_from = ? AND end_time_sealing > ? ORDER BY end_time_sealing DESC LIMIT 1`,
    userId,
    from,
    now(),
  )

/** Those that are not over at a moment. */
export const bansOf = (userId: string, moment: string) =>
  db.all<Required<Ban> & { barred_from: BarredFrom }>(
    `SELECT barred_from, start_time_sealing, end_time_sealing, reason_for_suspension, sealing_operation_name
     FROM bans WHERE user_id = ? AND end_time_sealing > ?`,
    userId,
    moment,
  )

export const noPayouts = '提现还没有开通，余额会为您保留。'

/** Asked before money leaves the app. */
export function needWithdrawing(userId: string, refusalCode?: number) {
  // Payouts are played, and nobody may read that money has arrived which never will.
  if (isServedToOthers()) refuse(noPayouts, refusalCode)
  const end = bannedUntil(userId, 'withdrawing')
  if (end) refuse(`您因违规被暂停提现，${end}恢复。`, refusalCode)
}
