import {
  expertFigures,
  expertSources,
  joined,
  squareFilters,
  type ExpertFigure,
  type ExpertProfile,
  type RecentWork,
  type SquareFilter,
} from '../../../contract/distribution/experts'
import { isAccountUid, videoPlatform } from '../../../contract/distribution/platforms'
import type { PageResult } from '../../../contract/envelope'
import type { Caller } from '../../core/caller'
import { now, today } from '../../core/clock'
import { db } from '../../core/database'
import { answer, endpoint, refuse } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { containing, page, text, whole } from '../../core/read'
import { schema } from '../../core/schema'
import type { Filter } from '../../core/tableRules'
import { joinsADay } from './agents'
import { addToBook } from './experts'

/** Influencers of the video platforms, whoever works with them. Figures by which they are found are numbers here. */
schema('expertProfiles', [
  `CREATE TABLE expert_profiles (
    id TEXT PRIMARY KEY,
    platform INTEGER NOT NULL,
    daren_account TEXT NOT NULL,
    talent_nickname TEXT NOT NULL,
    avatar_url TEXT NOT NULL DEFAULT '',
    grade INTEGER NOT NULL DEFAULT 0,
    main_categories TEXT NOT NULL DEFAULT '',
    fans INTEGER NOT NULL DEFAULT 0,
    -- Sales are whole yuan.
    sales INTEGER NOT NULL DEFAULT 0,
    reputation REAL NOT NULL DEFAULT 0,
    live_sales INTEGER NOT NULL DEFAULT 0,
    live_average INTEGER NOT NULL DEFAULT 0,
    live_sessions INTEGER NOT NULL DEFAULT 0,
    -- How they came into the database: by themselves or because an agent has searched for them.
    source INTEGER NOT NULL,
    expert_phone_number TEXT NOT NULL DEFAULT '',
    celebrity_wechat TEXT NOT NULL DEFAULT '',
    figures TEXT NOT NULL DEFAULT '{}',
    UNIQUE (platform, daren_account)
  ) STRICT;
  CREATE INDEX expert_profiles_by_fans ON expert_profiles (platform, fans);
  CREATE TABLE expert_looks (
    profile_id TEXT NOT NULL REFERENCES expert_profiles (id) ON DELETE CASCADE,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    looks INTEGER NOT NULL,
    PRIMARY KEY (profile_id, user_id)
  ) STRICT, WITHOUT ROWID`,
])

/** What else is known, as it is shown. */
export type Figures = Partial<Record<ExpertFigure, string>> & { live_list_data?: RecentWork[]; video_list_data?: RecentWork[] }

interface Row {
  id: string
  platform: number
  daren_account: string
  talent_nickname: string
  avatar_url: string
  grade: number
  main_categories: string
  fans: number
  sales: number
  reputation: number
  live_sales: number
  live_average: number
  live_sessions: number
  source: number
  expert_phone_number: string
  celebrity_wechat: string
  figures: string
  looks: number
  /** In whose book they are, if they are in one, and how they came there. */
  agent_id: string | null
  entry_source: number | null
  /** What that agent has written down. */
  entry_phone: string | null
  entry_wechat: string | null
}

const profiles = `SELECT p.*, entry.user_id AS agent_id, entry.source AS entry_source,
    entry.expert_phone_number AS entry_phone, entry.celebrity_wechat AS entry_wechat,
    (SELECT coalesce(sum(looks), 0) FROM expert_looks WHERE profile_id = p.id) AS looks
  FROM expert_profiles p LEFT JOIN experts entry ON entry.profile_id = p.id AND entry.collaboration_status = 1`

const short = (count: number) => (count >= 10_000 ? `${Math.round(count / 1000) / 10}w` : `${count}`)
const money = (yuan: number) => (yuan ? `￥${short(yuan)}` : '')
const graded = (score: number) => (score ? `${score},${score >= 80 ? '高' : score >= 60 ? '中' : '低'}` : '')

/** How a profile came into a book is for the one whose book it is; to others it stands in the square. */
const sourceFor = ({ id }: Pick<Caller, 'id'>, { agent_id, entry_source, source }: Row) =>
  agent_id === id ? entry_source! : agent_id ? expertSources.square : source

function shown(caller: Pick<Caller, 'id'>, row: Row): ExpertProfile {
  const { live_list_data = [], video_list_data = [], ...figures } = JSON.parse(row.figures) as Figures
  const isOwn = row.agent_id === caller.id
  return {
    ...(Object.fromEntries(expertFigures.map((name) => [name, figures[name] ?? ''])) as Record<ExpertFigure, string>),
    id: row.id,
    talent_nickname: row.talent_nickname,
    avatar_url: row.avatar_url,
    platform: videoPlatform(row.platform)!.name,
    daren_account: row.daren_account,
    grade: row.grade,
    main_categories: row.main_categories,
    collaboration_status: row.agent_id ? 1 : 0,
    collaborated_num: row.looks,
    fan_base: short(row.fans),
    total_sales: money(row.sales),
    good_reputation_for_product_promotion: graded(row.reputation),
    live_sales_total: money(row.live_sales),
    average_sales_revenue_per_venue: money(row.live_average),
    live_streaming_sessions_for_sales_promotion: `${row.live_sessions}`,
    source: sourceFor(caller, row),
    expert_phone_number: isOwn ? row.entry_phone || row.expert_phone_number : '',
    celebrity_wechat: isOwn ? row.entry_wechat || row.celebrity_wechat : '',
    live_list_data,
    video_list_data,
  }
}

export function profileFor(caller: Pick<Caller, 'id'>, id: unknown): ExpertProfile | undefined {
  const row = db.one<Row>(`${profiles} WHERE p.id = ?`, text(id))
  return row && shown(caller, row)
}

/** Adds an influencer to the database, or tells more about one who is there. Answers the id. */
export function keepProfile({ figures, ...profile }: Partial<Omit<Row, 'figures'>> & { platform: number; daren_account: string; figures?: Figures }) {
  const known = profileOf(profile.platform, profile.daren_account)
  const told = { ...profile, ...(figures && { figures: JSON.stringify(figures) }) }
  if (known) db.update('expert_profiles', known, told)
  else db.insert('expert_profiles', { id: newId(), talent_nickname: profile.daren_account, source: expertSources.square, ...told })
  return known ?? profileOf(profile.platform, profile.daren_account)!
}

export const profileOf = (platform: number, account: string) =>
  db.one<{ id: string }>('SELECT id FROM expert_profiles WHERE platform = ? AND daren_account = ?', platform, account)?.id

/** Where each range of a filter begins; the first one begins at 0. */
const ranges: Partial<Record<SquareFilter, [column: string, ...begins: number[]]>> = {
  fans_screen: ['fans', 0, 100_000, 1_000_000, 3_000_000, 5_000_000, 10_000_000],
  sales_screen: ['sales', 0, 10_000, 100_000, 1_000_000, 5_000_000, 10_000_000],
  live_sales_screen: ['live_sales', 0, 10_000, 100_000, 1_000_000, 5_000_000, 10_000_000],
  live_sales_average_screen: ['live_average', 0, 10_000, 100_000, 1_000_000, 5_000_000, 10_000_000],
  live_screen: ['live_sessions', 0, 21, 41, 61, 81, 101],
}
const leastReputations = [60, 70, 80, 90]

function filterOf(name: SquareFilter, wanted: number): Filter {
  const yes = wanted === 1 ? '' : 'NOT'
  if (name === 'is_collaborated') return [`${yes} (entry.id IS NOT NULL)`]
  // By anybody, as the card counts it.
  if (name === 'is_view') return [`${yes} EXISTS (SELECT 1 FROM expert_looks WHERE profile_id = p.id)`]
  if (name === 'koubei_screen') return ['p.reputation >= ?', leastReputations[wanted - 1] ?? 0]
  const [column, ...begins] = ranges[name]!
  return [`p.${column} >= ? AND p.${column} < ?`, begins[wanted - 1] ?? 0, begins[wanted] ?? Number.MAX_SAFE_INTEGER]
}

endpoint('GET /distribution/all/experts', { for: 'user' }, (caller, sent): PageResult<ExpertProfile> => {
  const own = text(sent.type) === '1'
  const platform = videoPlatform(sent.platform)
  if (!own && !platform) refuse('请选择平台。')
  const filters: Filter[] = [
    own ? ['entry.user_id = ?', caller.id] : ['p.platform = ?', platform!.code],
    ["(p.talent_nickname LIKE ? ESCAPE '\\' OR p.daren_account LIKE ? ESCAPE '\\')", containing(sent.content), containing(sent.content)],
    ["p.main_categories LIKE ? ESCAPE '\\'", containing(sent.content_type)],
    ...squareFilters.filter((name) => text(sent[name])).map((name) => filterOf(name, whole(sent[name]))),
  ]
  const found = page<Row>(
    sent,
    `${profiles} WHERE ${filters.map(([sql]) => sql).join(' AND ')} ORDER BY p.fans DESC, p.id`,
    ...filters.flatMap(([, ...values]) => values),
  )
  return { ...found, records: found.records.map((row) => shown(caller, row)) }
})

endpoint('GET /distribution/allExperts/details', { for: 'user' }, (caller, sent) => {
  const profile = profileFor(caller, sent.id) ?? refuse('没有找到这位达人。')
  if (text(sent.type) === '1') {
    const look = 'INSERT INTO expert_looks VALUES (?, ?, 1) ON CONFLICT DO UPDATE SET looks = looks + 1'
    db.run(look, profile.id, caller.id)
  }
  return profile
})

/** What influencers talk about. */
const categories = ['美妆护肤', '服饰穿搭', '食品饮料', '家居生活', '母婴亲子', '数码家电', '运动健身', '图书教育']
endpoint('GET /distribution/category/classification', { for: 'user' }, () => categories.map((name) => ({ name })))

const joinsToday = ({ id }: Caller) =>
  db.one<{ count: number }>(
    `SELECT count(*) AS count FROM experts WHERE user_id = ? AND create_time >= ? AND profile_id IS NOT NULL`,
    ...[id, today()],
  )!.count

endpoint('GET /distribution/experts/num', { for: 'user' }, joinsToday)

const isJoined = ({ id }: Caller, profile: unknown) =>
  !!db.one('SELECT 1 FROM experts WHERE profile_id = ? AND collaboration_status = 1 AND user_id = ?', text(profile), id)

/** Puts an influencer from the square into the caller's book. */
export function join(caller: Caller, id: unknown) {
  const row = db.one<Row>(`${profiles} WHERE p.id = ?`, text(id)) ?? refuse('没有找到这位达人。')
  if (row.agent_id) refuse('该达人已被其他商务添加。')
  if (joinsToday(caller) >= joinsADay(caller)) refuse('您今天添加【我的达人】次数已经使用完毕，新增次数明日0时更新。')
  const { id: profile_id, platform, talent_nickname, daren_account, expert_phone_number, celebrity_wechat, source } = row
  return addToBook(caller, {
    ...{ profile_id, platform, talent_nickname, daren_account, expert_phone_number, celebrity_wechat, source },
    uid: isAccountUid(platform) ? daren_account : '',
    starting_date_cooperation: today(),
    create_time: now(),
  })
}
endpoint('POST /distribution/join/talent', { for: 'user' }, (caller, sent) => {
  // Whose answer was lost tries again, and finds it done.
  if (!isJoined(caller, sent.id)) join(caller, sent.id)
  return answer(null, { message: joined })
})
