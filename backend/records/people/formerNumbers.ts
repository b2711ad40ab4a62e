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
  `CREATE TABLE returned (
    former_id TEXT NOT NULL,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    PRIMARY KEY (former_id, user_id)
  ) STRICT, WITHOUT ROWID;
  CREATE INDEX returned_as ON returned (user_id)`,
])

/** Identity numbers, too, tell who comes back. */
export const giveUp = (print: string, id: string) =>
  void db.run('INSERT OR IGNORE INTO former_numbers VALUES (?, ?)', print, id)
export const giveUpNumber = ({ id, phone }: { id: string; phone: string }) => giveUp(fingerprint(phone), id)
whenClosing(giveUpNumber)

const accountsWith = (print: string) =>
  db.all<{ id: string }>('SELECT user_id AS id FROM former_numbers WHERE phone_mark = ?', print).map(({ id }) => id)
/** Those that were closed, and those that somebody has at the same time, as a talent or as a merchant. */
export const accountsWithIdentity = (print: string) => [
  ...accountsWith(print),
  ...db
    .all<{ id: string }>(
      `SELECT users.id FROM identities JOIN users ON users.staff_id = identities.staff_id WHERE number_print = ?
       UNION SELECT id FROM merchants WHERE id_number_print = ?`,
      print,
      print,
    )
    .map(({ id }) => id),
]
export const accountsBefore = (phone: string) => accountsWith(fingerprint(phone))

/** An account with those that were closed before under its number, for what a person may do only so often. */
export function accountsInTurn(id: string) {
  const user = db.one<{ phone: string }>('SELECT phone FROM users WHERE id = ?', id)
  return [id, ...(user ? accountsBefore(user.phone).filter(hasLeft) : [])]
}

type Returned = (userId: string, formerId: string) => void
const onReturn: Returned[] = []
/** For what was decided about somebody, or is owed by them: closing an account doesn't end it. */
export const whenBack = (happens: Returned) => void onReturn.push(happens)

/** Whoever comes back a second time is still behind the first account. */
const withEarlier = (ids: string[]) =>
  db
    .all<{ id: string }>(
      `WITH RECURSIVE earlier (id) AS (
         SELECT value FROM json_each(?) UNION SELECT former_id FROM returned JOIN earlier ON user_id = earlier.id
       ) SELECT id FROM earlier`,
      JSON.stringify(ids),
    )
    .map(({ id }) => id)

/** Somebody is known again, by a number of theirs: whoever was behind these accounts is behind this one now. */
export function comeBack(userId: string, formers: string[]) {
  for (const former of withEarlier([userId, ...formers]).filter((one) => one !== userId && hasLeft(one))) {
    db.run('INSERT OR IGNORE INTO returned VALUES (?, ?)', former, userId)
    onReturn.forEach((happens) => happens(userId, former))
  }
}

/** The account that a person has now; nothing while they are gone. */
export const accountNow = (userId: string) =>
  hasLeft(userId)
    ? db
        .all<{ id: string }>('SELECT user_id AS id FROM returned WHERE former_id = ? ORDER BY id DESC', userId)
        .find(({ id }) => !hasLeft(id))?.id
    : userId

whenBack((userId, former) => {
  // Those that staff have ended since then don't come again either.
  const known = bansOf(userId, '')
  for (const { barred_from, ...details } of bansOf(former, now())) {
    const isSame = (one: (typeof known)[number]) =>
      one.barred_from === barred_from && one.start_time_sealing === details.start_time_sealing
    if (!known.some(isSame)) ban(userId, barred_from, details)
  }
  blockAgain(former, userId)
})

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
  comeBack(id, before)
})
