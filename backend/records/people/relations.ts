import {
  relationChanges as changes,
  relationStates as states,
  type RelationChange,
  type RelationState,
} from '../../../contract/people/relations'
import type { Caller } from '../../core/caller'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { text, whole } from '../../core/read'
import { refuse, refuseUnknown } from '../../core/refuse'
import { schema } from '../../core/schema'

/**
 * How talents stand to merchants, and merchants to users. Somebody can be both, so `side` tells as what they
 * have said it.
 */
schema('relations', [
  `CREATE TABLE relations (
    side TEXT NOT NULL CHECK (side IN ('talent', 'merchant')),
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    other_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    state INTEGER NOT NULL,
    pinned INTEGER NOT NULL DEFAULT 0,
    create_time TEXT NOT NULL,
    PRIMARY KEY (side, user_id, other_id)
  ) STRICT, WITHOUT ROWID;
  CREATE INDEX relations_to ON relations (side, other_id, state)`,
  // With all that is read of them, or half of the table is read instead: whatever was said by the same side.
  `DROP INDEX relations_to;
  CREATE INDEX relations_to ON relations (other_id, side, state, pinned, create_time)`,
])

type Side = 'talent' | 'merchant'

export const regard = (side: Side, userId: string, otherId: string) =>
  db.one<{ state: RelationState }>(
    'SELECT state FROM relations WHERE side = ? AND user_id = ? AND other_id = ?',
    side,
    userId,
    otherId,
  )?.state ?? states.none

export const isBlockedBy = (merchantId: string, userId: string) =>
  regard('merchant', merchantId, userId) === states.blocked
/** Merchants who want nothing to do with somebody know them again by another account. */
export const blockAgain = (formerId: string, userId: string) =>
  db.run(
    `INSERT OR IGNORE INTO relations SELECT side, user_id, ?, state, 0, create_time FROM relations
     WHERE side = 'merchant' AND other_id = ? AND state = ${states.blocked}`,
    userId,
    formerId,
  )
const followsMerchant = (userId: string, merchantId: string) =>
  regard('talent', userId, merchantId) === states.following

/**
 * Merchants who publish for such users alone mean those whom they follow themselves, too. Whoever has blocked the other
 * wants to hear nothing of them.
 */
export function areClose(userId: string, merchantId: string) {
  const both = [regard('talent', userId, merchantId), regard('merchant', merchantId, userId)]
  return both.includes(states.following) && !both.includes(states.blocked)
}
const isntBlocked = (side: Side) => `NOT EXISTS (SELECT 1 FROM relations
  WHERE side = '${side}' AND user_id = follow.other_id AND other_id = follow.user_id AND state = ${states.blocked})`
/** The merchants of whom that holds; both parameters are the user. */
export const closeMerchants = `
  SELECT other_id FROM relations AS follow
  WHERE side = 'talent' AND user_id = ? AND state = ${states.following} AND ${isntBlocked('merchant')}
  UNION SELECT user_id FROM relations AS follow
  WHERE side = 'merchant' AND other_id = ? AND state = ${states.following} AND ${isntBlocked('talent')}`

/** Whether somebody has come to a merchant by themselves, as a follower or for work. */
export const hasComeTo = (merchantId: string, userId: string) =>
  followsMerchant(userId, merchantId) ||
  !!db.one('SELECT 1 FROM takes WHERE merchant_id = ? AND user_id = ?', merchantId, userId)

export const followersOf = (merchantId: string) =>
  db.one<{ count: number }>(
    "SELECT count(*) AS count FROM relations WHERE side = 'talent' AND other_id = ? AND state = ?",
    merchantId,
    states.following,
  )!.count

/** How many users a merchant follows. */
export const followedBy = (merchantId: string) =>
  db.one<{ count: number }>(
    "SELECT count(*) AS count FROM relations WHERE side = 'merchant' AND user_id = ? AND state = ?",
    merchantId,
    states.following,
  )!.count

/** Which changes are possible from where; a change that is done already is fine. */
const possible: Record<RelationChange, readonly RelationState[]> = {
  [changes.cancel]: [states.none, states.following, states.blocked],
  [changes.follow]: [states.none, states.following],
  [changes.block]: [states.none, states.following, states.blocked],
  [changes.pin]: [states.following],
  [changes.unpin]: [states.following],
}

export function changeRegard(side: Side, userId: string, otherId: string, change: number, refusalCode?: number) {
  if (userId === otherId) refuse('不能关注或拉黑自己。', refusalCode)
  const state = regard(side, userId, otherId)
  if (!(possible[change as RelationChange] ?? refuseUnknown(refusalCode)).includes(state)) {
    refuse(state === states.blocked ? '请先取消拉黑。' : '请先关注。', refusalCode)
  }
  const key = [side, userId, otherId] as const
  if (change === changes.cancel) {
    db.run('DELETE FROM relations WHERE side = ? AND user_id = ? AND other_id = ?', ...key)
  } else if (change === changes.follow || change === changes.block) {
    if (state !== change) db.run('INSERT OR REPLACE INTO relations VALUES (?, ?, ?, ?, 0, ?)', ...key, change, now())
  } else {
    db.run(
      'UPDATE relations SET pinned = ? WHERE side = ? AND user_id = ? AND other_id = ?',
      change === changes.pin,
      ...key,
    )
  }
}

const existing = (table: 'users' | 'merchants', id: unknown, refusalCode?: number) =>
  db.one<{ id: string }>(`SELECT id FROM ${table} WHERE id = ?`, text(id))?.id ??
  refuse('没有找到该用户，请返回后重试。', refusalCode)

// The page shows the refusal itself.
endpoint('GET /user/tasks/updateUserAttentionStatus', { for: 'user' }, ({ id }: Caller, sent) => {
  changeRegard('talent', id, existing('merchants', sent.merchantId, 400), whole(sent.type, -1), 400)
  return null
})

/** Merchants read about whom they follow, so they can't follow just anybody. */
endpoint('GET /merchant/tasks/changeManagementRegardStatus', { for: 'user' }, ({ id }: Caller, sent) => {
  const userId = existing('users', sent.userId)
  if (!regard('merchant', id, userId) && !hasComeTo(id, userId)) refuse('该用户还没有关注您或报名您的工作。')
  changeRegard('merchant', existing('merchants', id), userId, whole(sent.type, -1))
  return null
})
