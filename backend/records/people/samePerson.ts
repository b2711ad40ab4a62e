import { db } from '../../core/database'
import './formerNumbers'

/**
 * The accounts behind which stands surely one person, this one among them and those that were closed too. Whoever shares
 * only a name and an identity number isn't meant: others may know these.
 */
export const accountsOfPerson = (userId: string) =>
  db
    .all<{ id: string }>(
      `WITH RECURSIVE person (id) AS (
         SELECT ? UNION SELECT former_id FROM returned JOIN person ON user_id = person.id
         UNION SELECT user_id FROM returned JOIN person ON former_id = person.id
       ) SELECT id FROM person`,
      userId,
    )
    .map(({ id }) => id)

/** For whoever must not decide about themselves. */
export const isSamePerson = (one: string, other: string) => one === other || accountsOfPerson(one).includes(other)
