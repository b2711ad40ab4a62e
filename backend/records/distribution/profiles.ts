/*
 * Keeps one profile for each account on a platform, shared by all agents, and prepares it for
 * whoever looks at it. Rows are read with `withEntry`, which adds the agent who currently works
 * with the influencer and what that agent has noted. `shownTo` turns such a row into display text
 * and gives contacts only to that agent. `keepProfile` is the way in for new or better data: it
 * finds the account through `profileOf` and then updates or inserts.
 */
import { expertSources, cooperation, type ExpertSource } from '../../../contract/distribution/experts'
import {
  expertFigures,
  type ExpertFigure,
  type ExpertProfile,
  type RecentWork,
} from '../../../contract/distribution/profiles'
import { videoPlatform } from '../../../contract/distribution/platforms'
import type { Caller } from '../../core/caller'
import { db } from '../../core/database'
import { newId } from '../../core/ids'
import { text } from '../../core/read'
import { schema } from '../../core/schema'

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
export type Figures = Partial<Record<ExpertFigure, string>> & {
  /**
   * These two lists are stored in the same JSON as the text figures, and `shownTo` separates them
   * again.
   */
  live_list_data?: RecentWork[]
  video_list_data?: RecentWork[]
}

/**
 * A row as `withEntry` selects it: the columns of the profile, then values from the joined entry
 * and the count of looks. It isn't the shape of the table alone.
 */
export interface ProfileRow {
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
  source: ExpertSource
  expert_phone_number: string
  celebrity_wechat: string
  /**
   * JSON of `Figures`, "{}" when nothing more is known.
   */
  figures: string
  /**
   * The sum over all users who have looked, 0 when nobody has.
   */
  looks: number
  /** In whose book they are, if they are in one, and how they came there. */
  agent_id: string | null
  /**
   * Null together with `agent_id` when no cooperation is running, since both come from the same
   * left join.
   */
  entry_source: ExpertSource | null
  /** What that agent has written down. */
  entry_phone: string | null
  entry_wechat: string | null
}

/** With the entry in the book of the agent who works with them. */
export const withEntry = `SELECT p.*, entry.user_id AS agent_id, entry.source AS entry_source,
    entry.expert_phone_number AS entry_phone, entry.celebrity_wechat AS entry_wechat,
    (SELECT coalesce(sum(looks), 0) FROM expert_looks WHERE profile_id = p.id) AS looks
  FROM expert_profiles p LEFT JOIN experts entry ON entry.profile_id = p.id AND entry.collaboration_status = ${cooperation.running}`

/**
 * From ten thousand on, counts are given in units of ten thousand with one decimal: 12345 is
 * rounded to 12 thousands and becomes "1.2w", 99960 becomes "10w". 9999 stays as it is.
 */
const short = (count: number) => (count >= 10_000 ? `${Math.round(count / 1000) / 10}w` : `${count}`)
/**
 * Zero stands for unknown and is shown as nothing; the same goes for a score below.
 */
const money = (yuan: number) => (yuan ? `￥${short(yuan)}` : '')
/**
 * The score and its level share one string: 85 gives "85,高", 60 gives "60,中" and 59 gives "59,低".
 */
const graded = (score: number) => (score ? `${score},${score >= 80 ? '高' : score >= 60 ? '中' : '低'}` : '')

/** How a profile came into a book is for the one whose book it is; to others it stands in the square. */
const sourceFor = ({ id }: Pick<Caller, 'id'>, { agent_id, entry_source, source }: ProfileRow) =>
  agent_id === id ? entry_source! : agent_id ? expertSources.square : source

export function shownTo(caller: Pick<Caller, 'id'>, row: ProfileRow): ExpertProfile {
  // Figures that were never told become empty strings and missing lists become empty arrays, so
  // the answer has the same fields for every profile.
  const { live_list_data = [], video_list_data = [], ...figures } = JSON.parse(row.figures) as Figures
  // Decides about the contacts. The agent's own notes come first and the profile's contacts fill
  // in where a note is empty; everybody else gets empty strings and learns from `has_contacts`
  // only that the profile has some.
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
    has_contacts: !!(row.expert_phone_number || row.celebrity_wechat),
    live_list_data,
    video_list_data,
  }
}

/**
 * Undefined when no profile has this id.
 */
export function profileFor(caller: Pick<Caller, 'id'>, id: unknown): ExpertProfile | undefined {
  const row = db.one<ProfileRow>(`${withEntry} WHERE p.id = ?`, text(id))
  return row && shownTo(caller, row)
}

/** Adds an influencer to the database, or tells more about one who is there. Answers the id. */
export function keepProfile({
  figures,
  ...profile
}: Partial<Omit<ProfileRow, 'figures'>> & { platform: number; daren_account: string; figures?: Figures }) {
  const known = profileOf(profile.platform, profile.daren_account)
  // Figures are replaced as a whole, not merged with the stored ones. Without `figures` the column
  // isn't touched.
  const told = { ...profile, ...(figures && { figures: JSON.stringify(figures) }) }
  // On insertion the account serves as nickname and the square as source, but both stand before
  // `told`, which overrides them. An update gets no such defaults, so known values survive.
  if (known) db.update('expert_profiles', known, told)
  else
    db.insert('expert_profiles', {
      id: newId(),
      talent_nickname: profile.daren_account,
      source: expertSources.square,
      ...told,
    })
  // `told` may bring an id of its own, so after an insertion the id is read back.
  return known ?? profileOf(profile.platform, profile.daren_account)!
}

export const profileOf = (platform: number, account: string) =>
  db.one<{ id: string }>('SELECT id FROM expert_profiles WHERE platform = ? AND daren_account = ?', platform, account)
    ?.id
