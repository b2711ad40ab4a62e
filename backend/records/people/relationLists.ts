/*
 * Serves the lists in which talents and merchants see whom they follow, have blocked or have
 * invited. Follows and blocks come from `relations`, where a row belongs to the side that said it;
 * friends come from `director_id` in `staff` instead. Two lists are paged and ordered in SQL,
 * while the other two are read whole and grouped by initial.
 */
import { groupByInitial } from '../../../contract/initials'
import {
  regardLists as lists,
  relationStates as states,
  type BlockedMerchant,
  type FollowedMerchant,
  type Friend,
  type RegardedUser,
} from '../../../contract/people/relations'
import { before } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { allOf, containing, page, whole } from '../../core/read'

/** Whom talents and merchants follow, have blocked or know. */

endpoint('POST /mine/user/attention', { for: 'user' }, ({ id }, sent) => {
  // The bound values follow the question marks in the text: first the time for the subquery on
  // tasks, then the user, then the name. `isAttention` tells whether the merchant follows back, so
  // it reads the row in the opposite direction.
  const iPage = page<FollowedMerchant>(
    allOf({ pageNo: sent.page, pageSize: sent.pageSize }),
    `SELECT merchants.id, merchants.id AS merchant_id, shown_name AS merchant_name,
       coalesce(shown_avatar_url, '') AS avatar_url, mine.create_time AS operation_time, mine.pinned AS is_top,
       EXISTS (SELECT 1 FROM tasks WHERE merchant_id = merchants.id AND release_time > ?) AS is_released_in_seven,
       EXISTS (
         SELECT 1 FROM relations AS theirs
         WHERE theirs.side = 'merchant' AND theirs.user_id = merchants.id AND theirs.other_id = mine.user_id AND state = ${states.following}
       ) AS isAttention
     FROM relations AS mine JOIN merchants ON merchants.id = other_id
     WHERE side = 'talent' AND mine.user_id = ? AND mine.state = ${states.following} AND shown_name LIKE ? ESCAPE '\\'
     ORDER BY pinned DESC, mine.create_time DESC`,
    before('7d'),
    id,
    containing(sent.name),
  )
  return { iPage, totalAttentionMerchant: iPage.total, totalAttentionShop: 0, totalAttentionSquare: 0 }
})

/**
 * The total stands beside the letters in one object, so an empty list is just `{ total: 0 }`.
 */
const byLetter = <Person>(people: Person[], nameOf: (person: Person) => string) => ({
  ...groupByInitial(people, nameOf),
  total: people.length,
})

endpoint('POST /mine/user/blacklist', { for: 'user' }, ({ id }, sent) => {
  // A merchant without a shown name stays in the list: NULL LIKE anything isn't true, so the
  // filter needs the `coalesce` as well.
  const blocked = db.all<BlockedMerchant>(
    `SELECT merchants.id, merchants.id AS merchant_id, coalesce(shown_name, '') AS merchant_name,
       coalesce(shown_avatar_url, '') AS avatar_url
     FROM relations JOIN merchants ON merchants.id = other_id
     WHERE side = 'talent' AND user_id = ? AND relations.state = ${states.blocked} AND coalesce(shown_name, '') LIKE ? ESCAPE '\\'`,
    id,
    containing(sent.name),
  )
  return byLetter(blocked, ({ merchant_name }) => merchant_name)
})

endpoint('POST /mine/user/friend', { for: 'user' }, ({ staffId }, sent) => {
  // An empty `director_id` means nobody here, or a caller with an empty `staffId` would be shown
  // whoever has no director.
  const friends = db.all<Friend>(
    `SELECT users.id, photo AS avatar, realname, '通过我的邀请加入' AS add_way,
       coalesce(invited_time, users.create_time) AS invitation_time
     FROM staff JOIN users ON staff_id = staff.id WHERE director_id = ? AND director_id <> '' AND realname LIKE ? ESCAPE '\\'`,
    staffId,
    containing(sent.name),
  )
  return byLetter(friends, ({ realname }) => realname)
})

/** Where a merchant's list comes from: who has said it, as what, and what they have said. */
const listed = {
  [lists.follows]: { said: 'merchant', by: 'user_id', about: 'other_id', state: states.following },
  [lists.blacklist]: { said: 'merchant', by: 'user_id', about: 'other_id', state: states.blocked },
  [lists.fans]: { said: 'talent', by: 'other_id', about: 'user_id', state: states.following },
} as const

endpoint('GET /merchant/tasks/findMerchantAttentionList', { for: 'user' }, ({ id }, sent) => {
  // `by` is the column that must hold the caller, `about` the one that holds the person listed. An
  // unknown `attnType` gives the follows.
  const { said, by, about, state } = listed[whole(sent.attnType) as keyof typeof listed] ?? listed[lists.follows]
  const latestFirst = whole(sent.sortType, 1) ? 'DESC' : 'ASC'
  // `isAttention` needs both directions to be following, so it is 0 throughout the blacklist. Pins
  // order only what the merchant said, as a fan's pin is the fan's own.
  return page<RegardedUser>(
    sent,
    `SELECT users.id AS user_id, photo AS avatar, realname, relation.create_time, relation.pinned AS is_top,
       EXISTS (
         SELECT 1 FROM relations AS other
         WHERE other.side = '${said === 'merchant' ? 'talent' : 'merchant'}' AND other.user_id = relation.other_id
           AND other.other_id = relation.user_id AND other.state = ${states.following} AND relation.state = ${states.following}
       ) AS isAttention
     FROM relations AS relation JOIN users ON users.id = relation.${about} JOIN staff ON staff.id = staff_id
     WHERE relation.side = '${said}' AND relation.${by} = ? AND relation.state = ${state} AND realname LIKE ? ESCAPE '\\'
     ORDER BY ${said === 'merchant' ? 'relation.pinned DESC,' : ''} relation.create_time ${latestFirst}`,
    id,
    containing(sent.userName),
  )
})
