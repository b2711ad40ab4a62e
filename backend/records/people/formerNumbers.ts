import { now } from '../../core/clock'
import { db } from '../../core/database'
import { schema } from '../../core/schema'
import { fingerprint } from '../../core/secrets'
import { ban, bansOf } from './bans'
import { whenClosing } from './closing'
import { blockAgain } from './relations'
import { hasLeft, whenRegistered } from './users'

/**
 * Which accounts have given up a number. Whoever closes one and comes back is nobody new: else they would be paid again
 * and again for what is paid once, and be rid of what was decided against them.
 */
schema('formerNumbers', [
  `CREATE TABLE former_numbers (
    phone_mark TEXT NOT NULL,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    PRIMARY KEY (phone_mark, user_id)
  ) STRICT, WITHOUT ROWID`,
])

export const giveUpNumber = ({ id, phone }: { id: string; phone: string }) =>
  void db.run('INSERT OR IGNORE INTO former_numbers VALUES (?, ?)', fingerprint(phone), id)
whenClosing(giveUpNumber)

export const accountsBefore = (phone: string) =>
  db
    .all<{ id: string }>('SELECT user_id AS id FROM former_numbers WHERE phone_mark = ?', fingerprint(phone))
    .map(({ id }) => id)

/** An account with those that were closed before under its number, for what a person may do only so often. */
export function accountsInTurn(id: string) {
  const user = db.one<{ phone: string }>('SELECT phone FROM users WHERE id = ?', id)
  return [id, ...(user ? accountsBefore(user.phone).filter(hasLeft) : [])]
}

whenRegistered(({ id, phone }) => {
  const before = accountsBefore(phone)
  db.run(
    `UPDATE staff SET is_it_a_new_user = 0 WHERE id = (SELECT staff_id FROM users WHERE id = ?) AND EXISTS (
       SELECT 1 FROM users JOIN staff AS known ON known.id = staff_id
       WHERE users.id IN (SELECT value FROM json_each(?)) AND known.is_it_a_new_user = 0)`,
    id,
    JSON.stringify(before),
  )
  // An account that has only moved to another number bears its own.
  for (const left of before.filter(hasLeft)) {
    for (const { barred_from, ...details } of bansOf(left, now())) ban(id, barred_from, details)
    blockAgain(left, id)
  }
})
