/*
 * Stores a row for each reported step and gives operations today's counts of new users and steps.
 * The public endpoint writes through the exported insert function, and both counts share one
 * query.
 */
import { roles } from '../../../contract/people/roles'
import { now, today } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { text } from '../../core/read'
import { schema } from '../../core/schema'

/** Steps that users take, counted by their number. */
schema('usage', [
  'CREATE TABLE usage (type TEXT NOT NULL, user_id TEXT, create_time TEXT NOT NULL) STRICT',
  'CREATE INDEX usage_at ON usage (create_time)',
])

export const noteStep = (type: string, userId: string | null) =>
  db.insert('usage', { type, user_id: userId, create_time: now() })

// Callers who aren't signed in are stored with a null user, and types are cut to 20 characters.
endpoint('POST /global/public/buriedPoint/save', { for: 'everybody', most: 60 }, (caller, sent) => {
  noteStep(text(sent.type).slice(0, 20), caller?.id ?? null)
  return null
})

/**
 * The table name goes into the SQL itself, so its type admits just these two.
 */
const countToday = (table: 'users' | 'usage') =>
  db.one<{ count: number }>(
    `SELECT count(*) AS count FROM ${table} WHERE create_time >= ? -- reads all: of today`,
    today(),
  )!.count

endpoint('GET /operation/usage', { for: roles.operations }, () => ({
  newUsers: countToday('users'),
  taps: countToday('usage'),
}))
