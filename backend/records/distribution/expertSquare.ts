/*
 * Lists influencer profiles by filters, shows one of them in detail while counting looks, and
 * takes one into the caller's book. List and join read the same joined query, whose `entry` side
 * tells whether a book entry belongs to the profile. A join first passes `useJoin`, then starts a
 * search for contacts if the profile has none, and ends in `addToBook`, which decides how long the
 * entry may stay without a UID.
 */
import { expertSources, cooperation } from '../../../contract/distribution/experts'
import { joined, squareFilters, type ExpertProfile, type SquareFilter } from '../../../contract/distribution/profiles'
import { isAccountUid, videoPlatform } from '../../../contract/distribution/platforms'
import type { PageResult } from '../../../contract/envelope'
import type { Caller } from '../../core/caller'
import { now, today } from '../../core/clock'
import { db } from '../../core/database'
import { answer, endpoint, refuse } from '../../core/endpoint'
import { containing, page, text, whole } from '../../core/read'
import type { Filter } from '../../core/tableRules'
import { addToBook } from './experts'
import { joinsToday, useJoin } from './joins'
import { profileFor, shownTo, withEntry, type ProfileRow } from './profiles'
import { seekContacts } from './searches'

/** Where agents look for influencers, and take them into their book. */

/** Where each range of a filter begins; the first one begins at 0. */
const ranges: Partial<Record<SquareFilter, [column: string, ...begins: number[]]>> = {
  fans_screen: ['fans', 0, 100_000, 1_000_000, 3_000_000, 5_000_000, 10_000_000],
  sales_screen: ['sales', 0, 10_000, 100_000, 1_000_000, 5_000_000, 10_000_000],
  live_sales_screen: ['live_sales', 0, 10_000, 100_000, 1_000_000, 5_000_000, 10_000_000],
  live_sales_average_screen: ['live_average', 0, 10_000, 100_000, 1_000_000, 5_000_000, 10_000_000],
  live_screen: ['live_sessions', 0, 21, 41, 61, 81, 101],
}
/**
 * Choice 1 asks for at least 60, choice 4 for at least 90.
 */
const leastReputations = [60, 70, 80, 90]

/**
 * Turns one filter choice into an SQL condition followed by its bound values. Choices count from
 * 1, so `wanted - 1` is the place of the lower bound and `wanted` that of the next one. For
 * `fans_screen`, choice 2 gives fans >= 100,000 and < 1,000,000; choice 6 has no next bound and
 * runs from 10,000,000 up to the largest safe integer.
 */
function filterOf(name: SquareFilter, wanted: number): Filter {
  // 1 means yes; whatever other number arrives asks for the opposite.
  const yes = wanted === 1 ? '' : 'NOT'
  if (name === 'is_collaborated') return [`${yes} (entry.id IS NOT NULL)`]
  // By anybody, as the card counts it.
  if (name === 'is_view') return [`${yes} EXISTS (SELECT 1 FROM expert_looks WHERE profile_id = p.id)`]
  if (name === 'koubei_screen') return ['p.reputation >= ?', leastReputations[wanted - 1] ?? 0]
  // The column comes from the table above, never from the request, because it is written into the
  // SQL itself. A new name in `squareFilters` needs a branch above or an entry in `ranges`, or
  // this line throws.
  const [column, ...begins] = ranges[name]!
  return [`p.${column} >= ? AND p.${column} < ?`, begins[wanted - 1] ?? 0, begins[wanted] ?? Number.MAX_SAFE_INTEGER]
}

endpoint('GET /distribution/all/experts', { for: 'user' }, (caller, sent): PageResult<ExpertProfile> => {
  // Type 1 lists the caller's own influencers across platforms; otherwise a platform must be
  // chosen.
  const own = text(sent.type) === '1'
  const platform = videoPlatform(sent.platform)
  if (!own && !platform) refuse('请选择平台。')
  // Each filter carries its condition and the values for its question marks together, so the
  // conditions joined below and the flattened values stay in the same order. Filters with empty
  // text are left out.
  const filters: Filter[] = [
    own ? ['entry.user_id = ?', caller.id] : ['p.platform = ?', platform!.code],
    [
      "(p.talent_nickname LIKE ? ESCAPE '\\' OR p.daren_account LIKE ? ESCAPE '\\')",
      containing(sent.content),
      containing(sent.content),
    ],
    ["p.main_categories LIKE ? ESCAPE '\\'", containing(sent.content_type)],
    ...squareFilters.filter((name) => text(sent[name])).map((name) => filterOf(name, whole(sent[name]))),
  ]
  // The id settles ties between equal fan counts, so that no row repeats or vanishes between
  // pages.
  const found = page<ProfileRow>(
    sent,
    `${withEntry} WHERE ${filters.map(([sql]) => sql).join(' AND ')} /* reads all: by any part of a name */ ORDER BY p.fans DESC, p.id`,
    ...filters.flatMap(([, ...values]) => values),
  )
  return { ...found, records: found.records.map((row) => shownTo(caller, row)) }
})

endpoint('GET /distribution/allExperts/details', { for: 'user' }, (caller, sent) => {
  const profile = profileFor(caller, sent.id) ?? refuse('没有找到这位达人。')
  if (text(sent.type) === '1') {
    // A first look inserts a row with 1, later ones add to it; `is_view` asks whether such a row
    // exists.
    const look = 'INSERT INTO expert_looks VALUES (?, ?, 1) ON CONFLICT DO UPDATE SET looks = looks + 1'
    db.run(look, profile.id, caller.id)
  }
  return profile
})

/** What influencers talk about. */
const categories = ['美妆护肤', '服饰穿搭', '食品饮料', '家居生活', '母婴亲子', '数码家电', '运动健身', '图书教育']
endpoint('GET /distribution/category/classification', { for: 'user' }, () => categories.map((name) => ({ name })))

endpoint('GET /distribution/experts/num', { for: 'user' }, joinsToday)

/**
 * Counts running cooperations only, so an influencer whose cooperation has ended can be joined
 * again.
 */
const isJoined = ({ id }: Caller, profile: unknown) =>
  !!db.one(
    `SELECT 1 FROM experts WHERE profile_id = ? AND collaboration_status = ${cooperation.running} AND user_id = ?`,
    text(profile),
    id,
  )

/** Puts an influencer from the square into the caller's book. */
export function join(caller: Caller, id: unknown, from?: unknown) {
  const row = db.one<ProfileRow>(`${withEntry} WHERE p.id = ?`, text(id)) ?? refuse('没有找到这位达人。')
  useJoin(caller, row)
  const { id: profile_id, platform, talent_nickname, daren_account, expert_phone_number, celebrity_wechat } = row
  // One known contact, phone or WeChat, is enough to skip the search.
  if (!expert_phone_number && !celebrity_wechat) seekContacts(caller, { platform, platform_number: daren_account })
  // Where the account isn't the UID, `uid` stays empty, and with the square as source `addToBook`
  // then sets a release date.
  return addToBook(caller, {
    profile_id,
    platform,
    talent_nickname,
    daren_account,
    expert_phone_number,
    celebrity_wechat,
    // Whom a search has found stands in the square for the others.
    source: whole(from) === expertSources.search ? row.source : expertSources.square,
    uid: isAccountUid(platform) ? daren_account : '',
    starting_date_cooperation: today(),
    create_time: now(),
  })
}
endpoint('POST /distribution/join/talent', { for: 'user' }, (caller, sent) => {
  // Whose answer was lost tries again, and finds it done.
  if (!isJoined(caller, sent.id)) join(caller, sent.id, sent.source)
  // The answer is the same whether this request or an earlier one made the entry.
  return answer(null, { message: joined })
})
