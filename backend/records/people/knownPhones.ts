import { db } from '../../core/database'
import { schema } from '../../core/schema'
import { hashOf } from '../../core/secrets'

/** On which phones a user has signed in before. Only the app on that phone knows its id. */
schema('knownPhones', [
  `CREATE TABLE known_phones (
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    phone_hash TEXT NOT NULL,
    PRIMARY KEY (user_id, phone_hash)
  ) STRICT`,
])

const mostPhones = 200

export const rememberPhone = (userId: string, phone: string) =>
  db.run(
    `INSERT OR IGNORE INTO known_phones SELECT ?, ?
     WHERE (SELECT count(*) FROM known_phones WHERE user_id = ?) < ${mostPhones}`,
    userId,
    hashOf(phone),
    userId,
  )

/**
 * By whom wrong guesses at an account are counted. All strangers share one count; the owner's own phone has another,
 * so nobody locks the owner out by guessing.
 */
export function guesser(number: string, phone: string) {
  const known = db.one(
    'SELECT 1 FROM known_phones JOIN users ON users.id = user_id WHERE users.phone = ? AND phone_hash = ?',
    number,
    hashOf(phone),
  )
  return known ? `${number} ${phone}` : number
}
