import { before, now } from '../../core/clock'
import { db } from '../../core/database'
import { schema } from '../../core/schema'
import { fingerprint } from '../../core/secrets'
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
// Nobody knows when the earlier ones were given up.
schema('2026-12-24 16:10 formerNumbers', [
  `ALTER TABLE former_numbers ADD COLUMN given_up_time TEXT NOT NULL DEFAULT '';
  UPDATE former_numbers SET given_up_time = datetime('now', '+8 hours')`,
])

/** What else somebody was known by tells who comes back, too. */
export const giveUp = (print: string, id: string) =>
  void db.run('INSERT OR REPLACE INTO former_numbers VALUES (?, ?, ?)', print, id, now())
export const giveUpNumber = ({ id, phone }: { id: string; phone: string }) => giveUp(fingerprint(phone), id)
whenClosing(giveUpNumber)

/** In the order in which they gave it up. */
export const accountsThatGaveUp = (print: string, since = '') =>
  db
    .all<{ id: string }>(
      'SELECT user_id AS id FROM former_numbers WHERE phone_mark = ? AND given_up_time >= ? ORDER BY given_up_time, user_id',
      print,
      since,
    )
    .map(({ id }) => id)
export const accountsBefore = (phone: string, since?: string) => accountsThatGaveUp(fingerprint(phone), since)

/** Later the carrier may have given the number to somebody else, who isn't to blame for anything. */
export const stillTheirs = () => before('90d')

/** An account with those that were closed before under its number, for what a person may do only so often. */
export function accountsInTurn(id: string, since?: string) {
  const user = db.one<{ phone: string }>('SELECT phone FROM users WHERE id = ?', id)
  return [id, ...(user ? accountsBefore(user.phone, since).filter(hasLeft) : [])]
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

const onOnePerson: ((userId: string) => void)[] = []
/** For what nobody has with themselves: this account and another one are known as one person's. */
export const whenOnePerson = (happens: (userId: string) => void) => void onOnePerson.push(happens)

/** Whoever was behind the one account is behind the other, too. */
export function noteReturn(formerId: string, userId: string) {
  db.run('INSERT OR IGNORE INTO returned VALUES (?, ?)', formerId, userId)
  onOnePerson.forEach((happens) => happens(userId))
}

/** Somebody is known again: whoever was behind these accounts is behind this one now. */
export function comeBack(userId: string, formers: string[]) {
  for (const former of withEarlier([userId, ...formers]).filter((one) => one !== userId && hasLeft(one))) {
    noteReturn(former, userId)
    onReturn.forEach((happens) => happens(userId, former))
  }
}

whenBack((userId, former) => blockAgain(former, userId))

whenRegistered(({ id, phone }) => {
  db.run(
    `UPDATE staff SET is_it_a_new_user = 0 WHERE id = (SELECT staff_id FROM users WHERE id = ?) AND EXISTS (
       SELECT 1 FROM users JOIN staff AS known ON known.id = staff_id
       WHERE users.id IN (SELECT value FROM json_each(?)) AND known.is_it_a_new_user = 0)`,
    id,
    JSON.stringify(accountsBefore(phone)),
  )
  const formers = accountsBefore(phone, stillTheirs())
  // An account that has only moved to another number bears its own, and what was its owner's before. Accounts
  // that gave up the number after it don't stay with it, or whoever registers now would be free of their bans.
  const borne = formers.flatMap((former, at) =>
    hasLeft(former) ? [] : withEarlier([former]).filter((one) => formers.indexOf(one) <= at),
  )
  comeBack(
    id,
    formers.filter((former) => !borne.includes(former)),
  )
})
