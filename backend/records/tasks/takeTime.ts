import type { Caller } from '../../core/caller'
import { after, now } from '../../core/clock'
import { db } from '../../core/database'
import { alone } from '../../core/passing'
import { takes } from './takeLife'
import type { Take } from './takes'

/** One take's trouble must not stop everybody. */
function tryToPass({ id }: Take) {
  if (!alone(() => takes.pass(id, 'run out'))) db.update('takes', id, { due_time: after('1h') })
}

/** Takes of others that one request brings up to date: nobody waits while thousands end together. */
const atOnce = 20

const due = (of: string, ...values: string[]) =>
  db.all<Take>(
    `SELECT * FROM takes WHERE ${of} due_time <= ? ORDER BY due_time LIMIT ?`,
    ...values,
    now(),
    values.length ? 1000 : atOnce,
  )

/** What time alone has done to the caller's own work, to work for them, and to anybody's. */
export function letTakesPass(caller?: Caller) {
  if (caller) {
    due('user_id = ? AND', caller.id).forEach(tryToPass)
    due('merchant_id = ? AND', caller.id).forEach(tryToPass)
  }
  due('').forEach(tryToPass)
}
