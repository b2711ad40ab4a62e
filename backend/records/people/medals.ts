/*
 * Keeps the icons that users are honoured with and serves them by user and side. Operators add
 * medals through award, and the endpoints read them back through medalsOf. A talent's icons are
 * also kept as one joined text in that person's staff row, which award rewrites after each insert.
 */
import type { Medal } from '../../../contract/people/relations'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { operator } from '../../core/operator'
import { needed, text } from '../../core/read'
import { schema } from '../../core/schema'
import { needUser } from './users'

/** What the platform honours people with, as talents and as merchants. Everybody sees them beside the name. */
schema('medals', [
  `CREATE TABLE medals (
    id TEXT PRIMARY KEY,
    side TEXT NOT NULL CHECK (side IN ('talent', 'merchant')),
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    icon TEXT NOT NULL,
    UNIQUE (side, user_id, icon)
  ) STRICT`,
])

type Side = 'talent' | 'merchant'

export const medalsOf = (side: Side, userId: string) =>
  db.all<Medal>('SELECT id, icon FROM medals WHERE side = ? AND user_id = ? ORDER BY id', side, userId)

export function award(side: Side, user_id: string, icon: string) {
  // The UNIQUE constraint turns a repeated award into nothing, so the first row keeps its id.
  db.run('INSERT OR IGNORE INTO medals VALUES (?, ?, ?, ?)', newId(), side, user_id, icon)
  if (side === 'merchant') return
  // Read after the insert, so the new icon is included. The text is rebuilt from the whole list
  // instead of appended to, so repeating an award adds no second copy: icons a and b give "a,b"
  // however often b is awarded.
  const common_badges = medalsOf('talent', user_id)
    .map((medal) => medal.icon)
    .join()
  db.run(
    'UPDATE staff SET common_badges = ? WHERE id = (SELECT staff_id FROM users WHERE id = ?)',
    common_badges,
    user_id,
  )
}

endpoint('GET /medal/merchantQueryMedal', { for: 'user' }, (_, sent) => medalsOf('merchant', text(sent.merchant_id)))
endpoint('GET /medal/userQueryMedal', { for: 'user' }, (_, sent) => medalsOf('talent', text(sent.user_id)))
endpoint('POST /mine/user/statistics/data', { for: 'user' }, ({ id }) => ({
  userMedalsList: medalsOf('talent', id).map(({ icon }) => ({ icon })),
}))

operator(
  'POST medals/PHONE',
  'Honours somebody: {"icon": "/static/images/pages_mine/gold_medal.png"}, with "merchant": true as a merchant.',
  (sent) => {
    const user = needUser(sent.PHONE)
    award(sent.merchant ? 'merchant' : 'talent', user.id, needed(sent.icon, 'Give the "icon".'))
  },
)
