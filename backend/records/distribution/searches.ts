/*
 * Records which influencers agents want found and lets staff or a time limit end each search.
 * There are two kinds in one table: searches for an unknown account, which go from filed to found
 * or missing, and searches for contacts, which stay in the state contacts throughout. For both, an
 * empty search_completion_time means open, and a profile_id means that something was found. Every
 * ending passes through end, which writes the row and, for contacts, tells the agent. A search
 * that ended in vain keeps its null profile_id, so staff can still answer it later.
 */
import { expertSources, cooperation } from '../../../contract/distribution/experts'
import { searchStates as states, type ExpertSearchRecord } from '../../../contract/distribution/profiles'
import { messageKinds } from '../../../contract/messages'
import { videoPlatform } from '../../../contract/distribution/platforms'
import type { Caller } from '../../core/caller'
import { now } from '../../core/clock'
import { db, type Value } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { operator } from '../../core/operator'
import { owned } from '../../core/owned'
import { containing, needed, text, whole } from '../../core/read'
import { limited } from '../../core/room'
import { schema } from '../../core/schema'
import { notifyUser } from '../messages/notifications'
import { keepProfile, profileFor, profileOf } from './profiles'
import { unlessPlayed } from '../system/unplayed'

/** Influencers whom the database lacks are looked for by staff, as are the contacts of those who were found so. */
schema('expertSearches', [
  `CREATE TABLE expert_searches (
    id TEXT PRIMARY KEY,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    state INTEGER NOT NULL,
    platform INTEGER NOT NULL,
    platform_number TEXT NOT NULL,
    profile_id TEXT,
    create_time TEXT NOT NULL,
    search_completion_time TEXT NOT NULL DEFAULT ''
  ) STRICT;
  CREATE INDEX expert_searches_of_user ON expert_searches (user_id);
  CREATE INDEX expert_searches_open ON expert_searches (platform_number) WHERE search_completion_time = ''`,
  `CREATE INDEX expert_searches_since ON expert_searches (create_time) WHERE search_completion_time = ''`,
  `DROP INDEX expert_searches_open;
  CREATE INDEX expert_searches_in_vain ON expert_searches (platform_number) WHERE profile_id IS NULL`,
])
limited('expert_searches', { of: 'user_id', most: 100, within: '1d', full: '今天查找达人的次数已用完，请明天再试。' })

/**
 * The row holds the platform's code where the record shown to users has its name, and expert_info
 * is looked up on reading.
 */
interface Row extends Omit<ExpertSearchRecord, 'platform' | 'expert_info'> {
  user_id: string
  platform: number
  profile_id: string | null
}
const searches = owned<Row>('expert_searches', 'user_id')

/**
 * Turns what was sent into the pair that identifies an influencer here; the same number on two
 * platforms means two different searches.
 */
function wanted(sent: { platform?: unknown; platform_number?: unknown }) {
  const { code: platform } = videoPlatform(sent.platform) ?? refuse('请选择平台。')
  return { platform, platform_number: needed(sent.platform_number, '请输入要搜索的账号。') }
}

endpoint('GET /expert/search/byNum', { for: 'user' }, (caller, sent) => {
  const { platform, platform_number } = wanted(sent)
  return profileFor(caller, profileOf(platform, platform_number)) ?? null
})

interface Wanted {
  platform: number
  platform_number: string
}
/**
 * In SQLite (state = …) gives 1 or 0, so comparing it with forContacts picks one kind: true finds
 * only searches for contacts, false only the others. An agent may thus have one of each open for
 * the same account.
 */
const isOpen = (caller: Caller, { platform, platform_number }: Wanted, forContacts: boolean) =>
  searches
    .of(caller)
    .all(
      `SELECT * FROM mine WHERE platform_number = ? AND platform = ? AND search_completion_time = '' AND (state = ${states.contacts}) = ?`,
      platform_number,
      platform,
      forContacts,
    ).length > 0

/** Staff look for the phone number or the WeChat id of somebody whom an agent has joined. */
export function seekContacts(caller: Caller, search: Wanted) {
  // A repeated request for contacts is passed over silently while one is open, unlike a repeated
  // account search, which the endpoint below refuses.
  if (!isOpen(caller, search, true)) searches.of(caller).add({ ...search, state: states.contacts, create_time: now() })
}

/** Agents hear how the search for contacts has ended, as long as the influencer is in their book. */
function tellContacts({ user_id, platform, platform_number }: Row, areFound: boolean) {
  const expert = db.one<{ id: string; name: string }>(
    `SELECT id, talent_nickname AS name FROM experts
     WHERE user_id = ? AND platform = ? AND daren_account = ? AND collaboration_status = ${cooperation.running}`,
    user_id,
    platform,
    platform_number,
  )
  // Without a running cooperation for this account the agent hears nothing, though the search has
  // been ended all the same.
  if (!expert) return
  notifyUser(user_id, {
    kind: messageKinds.user,
    title: areFound ? '已找到达人的联系方式' : '没有找到达人的联系方式',
    content: areFound
      ? `“${expert.name}”的联系方式已更新，快去联系吧。`
      : `客服没有找到“${expert.name}”的手机和微信，您可以在${videoPlatform(platform)!.name}上私信TA。`,
    door: ['查看达人', 'expertDetail', { id: expert.id }],
    card: { kind: 'contacts', about: expert.id, profile_picture: '/static/images/distribution/commission.png' },
  })
}

endpoint('POST /expert/search/record', { for: 'user', most: 20 }, (caller, sent) => {
  const search = wanted(sent)
  if (whole(sent.state) === states.contacts) seekContacts(caller, search)
  else if (isOpen(caller, search, false)) refuse('该账号正在搜索中，请稍后在搜索记录中查看。')
  else searches.of(caller).add({ ...search, state: states.filed, create_time: now() })
  return null
})

endpoint('GET /expert/search/history', { for: 'user' }, (caller, sent) => {
  // Searches for contacts stay out of the history, since their result reaches the agent as a
  // notification.
  const { records, ...rest } = searches
    .of(caller)
    .page(
      sent,
      `SELECT * FROM mine WHERE state <> ${states.contacts} AND platform_number LIKE ? ESCAPE '\\' ORDER BY id DESC`,
      containing(sent.search),
    )
  return {
    ...rest,
    records: records.map(({ user_id: _owner, profile_id, platform, ...record }) => ({
      ...record,
      platform: videoPlatform(platform)!.name,
      expert_info: profileFor(caller, profile_id) ?? null,
    })),
  }
})

/** Every search for this number that has brought nothing yet, whoever has asked for it. */
const searchesFor = (number: unknown) =>
  db.all<Row>('SELECT * FROM expert_searches WHERE platform_number = ? AND profile_id IS NULL', text(number))

/**
 * Takes rows of several users and platforms at once and refuses an empty list. changes runs once
 * per row, and whether it returned a profile_id decides if the agent reads that contacts were
 * found. A row that had already ended gets a new completion time.
 */
function end(wanted: Row[], changes: (search: Row) => Record<string, Value>) {
  if (!wanted.length) refuse('Nobody searches for this number.')
  for (const search of wanted) {
    const changed = changes(search)
    db.update('expert_searches', search.id, { search_completion_time: now(), ...changed })
    if (search.state === states.contacts) tellContacts(search, !!changed.profile_id)
  }
}

operator(
  'POST influencers/searches/NUMBER/found',
  'Staff have found an influencer, or their contacts, in time or later: {"name": "…", "phone": "…", "wechat": "…", "fans": 12000, "sales": 30000, "categories": "食品饮料"}.',
  (sent) =>
    end(searchesFor(sent.NUMBER), ({ platform, platform_number, state }) => {
      // Looked up for each search, because staff name only a number and its searches may be for
      // different platforms.
      const known = profileOf(platform, platform_number)
      const told = {
        talent_nickname: sent.name,
        expert_phone_number: sent.phone,
        celebrity_wechat: sent.wechat,
        main_categories: sent.categories,
      }
      // Source and default picture are set only for a new profile, so a known one keeps its own.
      // Fields left blank are dropped rather than written: {"phone": "…"} alone leaves name,
      // WeChat id and categories out of the call. Fans or sales of 0 are left out too.
      const profile_id = keepProfile({
        platform,
        daren_account: platform_number,
        ...(!known && { source: expertSources.search, avatar_url: '/static/images/avatarUrl.png' }),
        ...Object.fromEntries(
          Object.entries(told)
            .filter(([, value]) => text(value))
            .map(([name, value]) => [name, text(value)]),
        ),
        ...(whole(sent.fans) && { fans: whole(sent.fans) }),
        ...(whole(sent.sales) && { sales: whole(sent.sales) }),
      })
      // The agent's own entry was made before the contacts were known.
      const contacts = ['expert_phone_number', 'celebrity_wechat'] as const
      // Fills the contact only where the entry is still blank, so what an agent typed stays. This
      // reaches the entries of all agents with a running cooperation on this profile, not only
      // those who searched.
      for (const name of contacts) {
        if (text(told[name]))
          db.run(
            `UPDATE experts SET ${name} = ? WHERE profile_id = ? AND collaboration_status = ${cooperation.running} AND ${name} = ''`,
            text(told[name]),
            profile_id,
          )
      }
      // A search for contacts keeps its state, or it would turn up in the history and no longer
      // count as one for contacts.
      return { profile_id, state: state === states.contacts ? state : states.found }
    }),
)
const endInVain = (wanted: Row[]) =>
  end(wanted, ({ state }) => ({ state: state === states.contacts ? state : states.missing }))

/**
 * kind is the SQL comparison: '=' selects the open searches for contacts, '<>' the open searches
 * for accounts, so that each can have its own time limit.
 */
const open = (kind: string) => ({
  table: 'expert_searches',
  where: `search_completion_time = '' AND state ${kind} ${states.contacts}`,
  since: 'create_time',
})
/**
 * Only the id arrives here, while end needs the whole row to know its user, account and kind.
 */
const giveUp = (id: string) => endInVain(db.all<Row>('SELECT * FROM expert_searches WHERE id = ?', id))
// So long the pages ask for patience.
unlessPlayed('2m', open('='), giveUp)
unlessPlayed('5m', open('<>'), giveUp)

// searchesFor also returns searches that ended in vain. They are left out so that their agents
// aren't told a second time; if none remains, end refuses.
operator('POST influencers/searches/NUMBER/missing', 'No platform knows this influencer.', ({ NUMBER }) =>
  endInVain(searchesFor(NUMBER).filter(({ search_completion_time: ended }) => !ended)),
)
