import { attempts } from '../../core/attempts'
import type { Duration } from '../../core/clock'
import { db } from '../../core/database'
import { askingAddress } from '../../core/rates'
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

/** Who guesses at the secrets of an account: its number, and a phone of its owner or the address of a stranger. */
interface Guesser {
  number: string
  who: string
  isKnown: boolean
}

export function guesser(number: string, phone: string): Guesser {
  const known = db.one(
    'SELECT 1 FROM known_phones JOIN users ON users.id = user_id WHERE users.phone = ? AND phone_hash = ?',
    number,
    hashOf(phone),
  )
  return { number, who: `${number} ${known ? phone : `from ${askingAddress()}`}`, isKnown: !!known }
}

/** Whoever has many addresses would find any code by trying. */
const strangersTogether = 10

/**
 * Counts what each of them does, so that nobody keeps the owner out by guessing: not on the phones on which the owner has
 * signed in, and not on a new one either, unless they ask from the same address.
 */
export function guesses(most: number, within: Duration) {
  const each = attempts(most, within)
  const together = attempts(most * strangersTogether, within)
  return {
    spent: ({ who, number, isKnown }: Guesser) => each.spent(who) || (!isKnown && together.spent(number)),
    fail({ who, number, isKnown }: Guesser) {
      each.fail(who)
      if (!isKnown) together.fail(number)
    },
    forget({ who, number }: Guesser) {
      each.forget(who)
      together.forget(number)
    },
  }
}
