/*
 * Keeps each talent's work level up to date and shows the rules behind it. Nights are judged when
 * a caller turns up: `letNightsPass` reads standing and career, lets `judge` decide night by
 * night, sends a message for each change and stores the outcome. The level itself lives in
 * `staff`, the dates it rests on in `level_standings`. The endpoint uses the same career and
 * standing to show which demands are met.
 */
import { messageKinds } from '../../../contract/messages'
import { disputeKinds } from '../../../contract/disputes/complaints'
import { targets } from '../../../contract/disputes/results'
import { mediaPlatforms } from '../../../contract/people/media'
import { levelRules as kinds, type LevelRule } from '../../../contract/people/memberships'
import { payFree } from '../../../contract/tasks/takes'
import type { Caller } from '../../core/caller'
import { after, now, today } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { asTimePasses } from '../../core/passing'
import { whole } from '../../core/read'
import { schema } from '../../core/schema'
import { notifyUser } from '../messages/notifications'
import { hasDoneFirstSteps } from '../messages/processingCards'
import { letTakesPass } from '../tasks/takeTime'
import { withdrawn } from '../tasks/takes'
import { demandsOf, downgrades, judge, penalties, rights, type Career, type Standing } from './levelRules'
import { hasMedia } from './media'

/** How each night judges a talent's work level. Nights that somebody has missed are made up for when they come back. */
schema('levels', [
  `CREATE TABLE level_standings (
    staff_id TEXT PRIMARY KEY REFERENCES staff (id) ON DELETE CASCADE,
    judged_day TEXT NOT NULL,
    since TEXT NOT NULL,
    counts_from TEXT NOT NULL
  ) STRICT, WITHOUT ROWID`,
  // Whoever was here before is judged from now on, not for nights long past.
  `INSERT OR IGNORE INTO level_standings
     SELECT id, strftime('%Y-%m-%d', 'now', '+8 hours'), datetime('now', '+8 hours'), '' FROM staff`,
])

/**
 * Each query has to name its column `moment`.
 */
const moments = (sql: string, ...values: string[]) =>
  db.all<{ moment: string }>(sql, ...values).map(({ moment }) => moment)

/**
 * Finished work is dated by the end of its freeze if it has one, so a freeze that ends tomorrow
 * doesn't count tonight. Work given up is dated by its acceptance, not by the day of giving up: if
 * it was accepted before the present level was reached, it isn't held against them. Work withdrawn
 * before acceptance doesn't appear.
 */
const careerOf = (caller: Caller): Career => ({
  hasWeChat: hasMedia(caller, mediaPlatforms.wechat),
  hasDoneFirstSteps: hasDoneFirstSteps(caller),
  finished: moments(
    `SELECT coalesce(freeze_end_time, settle_time, create_time) AS moment FROM takes
     WHERE user_id = ? AND status IN (${payFree.join()})`,
    caller.id,
  ),
  paid: moments(
    `SELECT settlements.create_time AS moment FROM takes JOIN settlements ON take_id = takes.id WHERE user_id = ?`,
    caller.id,
  ),
  givenUp: moments(
    `SELECT accept_time AS moment FROM takes WHERE user_id = ? AND status = ${withdrawn} AND accept_time IS NOT NULL`,
    caller.id,
  ),
  // What an agent has proposed may never hold.
  punished: moments(
    `SELECT end_time AS moment FROM complaints
     WHERE complaint_id = ? AND end_time IS NOT NULL AND type = ${targets.merchant}
       AND delivery_type = ${disputeKinds.seniorComplaint} AND EXISTS (
       SELECT 1 FROM penalties WHERE order_id = complaints.id AND target_punishment = ${targets.user})`,
    caller.id,
  ),
})

type Judged = Standing & { judged_day: string }

/**
 * Whoever has no row in `level_standings` yet is judged from the day their `staff` row was made,
 * and all their work counts.
 */
function standingOf({ staffId }: Caller): Judged {
  const known = db.one<Judged>(
    `SELECT work_level AS level, coalesce(judged_day, substr(create_time, 1, 10)) AS judged_day,
       coalesce(since, create_time) AS since, coalesce(counts_from, '') AS counts_from
     FROM staff LEFT JOIN level_standings ON staff_id = staff.id WHERE staff.id = ?`,
    staffId,
  )
  return known!
}

/**
 * `time` is the night of the change, which may be long past. A reason marks a fall; without one
 * the level has risen.
 */
function tell({ id }: Caller, level: number, time: string, reason?: string) {
  notifyUser(id, {
    kind: messageKinds.user,
    title: reason ? '等级已降低' : '等级已提升',
    content: reason
      ? `因${reason}，您的种草等级降为L${level}。升级要求从现在起重新计算。`
      : `恭喜您升到L${level}！现在${rights[level]![0]}。`,
    door: ['查看等级', 'vipLevel', { level }],
    // Whoever was away for long hasn't read it yet.
    card: { kind: 'level', task_start_time: now() },
    time,
  })
}

/** What the nights since somebody was here last have made of their level. */
export function letNightsPass(caller: Caller) {
  let { judged_day: day, ...standing } = standingOf(caller)
  // Days as YYYY-MM-DD compare correctly as text. After the first call of a day the rest end here,
  // before the career is read.
  if (day >= today()) return
  // Pay that has become free meanwhile ends its work.
  letTakesPass(caller)
  // Read once for all nights, and after the takes have been brought up to date. `judge` leaves out
  // what came after the night in question, so later work can't count for an earlier one.
  const career = careerOf(caller)
  // Last judged on 1 June and back on 3 June: the midnights that begin 2 and 3 June are judged,
  // and `day` ends as today.
  while (day < today()) {
    day = after('1d', day).slice(0, 10)
    const night = `${day} 00:00:00`
    const changed = judge(standing, career, night)
    if (!changed) continue
    // The next night starts from the new level, so several nights away can bring several steps,
    // each with its own message.
    standing = changed
    tell(caller, changed.level, night, changed.reason)
  }
  db.update('staff', caller.staffId, { work_level: standing.level })
  // Written even if no night changed anything, or the same nights would be judged again at the
  // next call.
  db.run(
    'INSERT OR REPLACE INTO level_standings VALUES (?, ?, ?, ?)',
    caller.staffId,
    day,
    standing.since,
    standing.counts_from,
  )
}

asTimePasses((caller) => caller && letNightsPass(caller))

/**
 * A level without an entry in `rights` gives an empty list.
 */
const plain = (texts: readonly string[] = []): LevelRule[] =>
  texts.map((configuration_items) => ({ configuration_items }))

endpoint('GET /user/jobs/config', { for: 'user' }, (caller, sent): LevelRule[] => {
  const [level, kind] = [whole(sent.work_level), whole(sent.configuration_type)]
  if (kind === kinds.rights) return plain(rights[level])
  if (kind === kinds.penalties) return plain(penalties)
  if (kind === kinds.downgrades) return plain(downgrades.map(({ text }) => text))
  // Any other kind gets the demands. They are measured up to now and not up to last midnight, so
  // work finished today already shows as done while the level rises at night. Demands of levels
  // below the present one show as done, even if the work behind them has stopped counting.
  return demandsOf(level, careerOf(caller), standingOf(caller), now()).map(({ text, key, isMet }) => ({
    configuration_items: text,
    configure_identification: key,
    is_it_completed: isMet ? 1 : 0,
  }))
})
