import { randomBytes } from 'node:crypto'
import type { RoleId } from '../../contract/people/roles'
import { before, now, type Duration } from './clock'
import { db } from './database'
import { schema } from './schema'
import { hashOf } from './secrets'

/** Who sends a request, as their token says. Ids of users inside a request are never believed. */
export interface Caller {
  id: string
  staffId: string
  phone: string
  roles: readonly RoleId[]
  /** The end of a ban that still holds. */
  bannedUntil?: string
  /** Which of the user's sessions asks. */
  session?: string
}

schema('sessions', [
  `CREATE TABLE sessions (
    token_hash TEXT PRIMARY KEY,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    create_time TEXT NOT NULL
  ) STRICT;
  CREATE INDEX sessions_of_user ON sessions (user_id)`,
  'ALTER TABLE sessions ADD COLUMN used_time TEXT',
])

/** A phone that was lost or sold doesn't stay signed in for ever. */
const longestDisuse: Duration = '90d'

/** Who knows a user by id; the accounts' own module says so. */
let findCaller: (userId: string) => Caller | undefined = () => undefined
export const findCallersWith = (find: typeof findCaller) => void (findCaller = find)

/**
 * A new session. Its token is a random text that only the phone keeps: here lies its hash, so whoever
 * reads the database can't act for anybody. It travels in the header "X-Access-Token".
 */
export function openSession(userId: string) {
  const token = randomBytes(32).toString('hex')
  db.insert('sessions', { token_hash: hashOf(token), user_id: userId, create_time: now() })
  return token
}

export function callerOf(token: string): Caller | undefined {
  if (!token) return
  const hash = hashOf(token)
  const session = db.one<{ user_id: string; used: string }>(
    'SELECT user_id, coalesce(used_time, create_time) AS used FROM sessions WHERE token_hash = ?',
    hash,
  )
  if (!session || session.used < before(longestDisuse)) return
  // To the day is exact enough, and most requests write nothing.
  if (session.used < before('1d')) db.run('UPDATE sessions SET used_time = ? WHERE token_hash = ?', now(), hash)
  const caller = findCaller(session.user_id)
  return caller && { ...caller, session: hash }
}

export const endSession = (token: string) => db.run('DELETE FROM sessions WHERE token_hash = ?', hashOf(token))

/** After a new password, a new phone number or the end of an account; `kept` is the session that goes on. */
export const endSessionsOf = (userId: string, kept = '') =>
  db.run('DELETE FROM sessions WHERE user_id = ? AND token_hash <> ?', userId, kept)
