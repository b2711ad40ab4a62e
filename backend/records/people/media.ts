/*
 * Binds users to their accounts on media platforms and reports how many people they reach and what
 * work on each platform has earned. Rows in media_accounts come from three sides: the user's own
 * request, published work, and an operator who enters what a platform tells. Names, photo and
 * figures are stored, whereas friends, customers and earnings are counted from staff, customers
 * and bills at reading. The table's key allows one account for each user and platform, and each
 * way of writing deals with an existing row differently: refuse, ignore or replace.
 */
import { moneyStates } from '../../../contract/money'
import {
  longestAccountName,
  mediaPlatforms as platforms,
  type InfluenceSummary,
  type MediaAccount,
} from '../../../contract/people/media'
import type { Caller } from '../../core/caller'
import { yuan } from '../../core/cents'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { kept } from '../../core/kept'
import { operator } from '../../core/operator'
import { needed, text, whole } from '../../core/read'
import { schema } from '../../core/schema'
import { whenClosing } from './closing'
import { needUser } from './users'

/** The accounts that users have on platforms for videos and notes, with the figures that the platforms tell. */
schema('media', [
  `CREATE TABLE media_accounts (
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    platform INTEGER NOT NULL,
    platform_nickname TEXT NOT NULL,
    platform_number TEXT NOT NULL DEFAULT '',
    photo TEXT NOT NULL DEFAULT '',
    buyer_num INTEGER NOT NULL DEFAULT 0,
    number_friends INTEGER NOT NULL DEFAULT 0,
    number_fans INTEGER NOT NULL DEFAULT 0,
    number_likes_received INTEGER NOT NULL DEFAULT 0,
    quantity_works INTEGER NOT NULL DEFAULT 0,
    PRIMARY KEY (user_id, platform)
  ) STRICT, WITHOUT ROWID`,
  'ALTER TABLE media_accounts DROP COLUMN buyer_num; ALTER TABLE media_accounts DROP COLUMN number_friends',
])
// The cascade acts when the users row itself is deleted, so closing an account removes these rows
// by its own statement.
whenClosing(({ id }) => void db.run('DELETE FROM media_accounts WHERE user_id = ?', id))

/**
 * The two omitted fields have no column: the endpoint that lists the platforms works them out for
 * each answer.
 */
type Stored = Omit<MediaAccount, 'band_flag' | 'balance'>

/** At WeChat people reach their friends, who came by their invitation, and their customers. */
const accountsOf = (userId: string) =>
  db.all<Stored>(
    `SELECT platform, platform_nickname, platform_number, photo, number_fans, number_likes_received, quantity_works,
       iif(platform = ${platforms.wechat}, (SELECT count(*) FROM staff WHERE director_id <> ''
         AND director_id = (SELECT staff_id FROM users WHERE users.id = user_id)), 0) AS number_friends,
       iif(platform = ${platforms.wechat}, (SELECT count(*) FROM customers
         WHERE partner_id = user_id AND standing = 'kept'), 0) AS buyer_num
     FROM media_accounts WHERE user_id = ?`,
    userId,
  )

/** What work that is published on each platform has brought, by the platform's number. */
const earnings = (from: string, owned = '', ...values: string[]) =>
  new Map(
    db
      .all<{ platform: number; cents: number }>(
        `SELECT platform, sum(money) AS cents FROM ${from}
         WHERE platform > 0 AND task_id <> '' AND account = 'wallet' AND bills.state = ${moneyStates.settled} ${owned} GROUP BY platform`,
        ...values,
      )
      .map(({ platform, cents }) => [platform, cents]),
  )
/**
 * The user's id fills the one placeholder in the added condition. Both sums share the remaining
 * conditions, which lets the endpoint below subtract one from the other.
 */
const earningsOf = (userId: string) => earnings('bills JOIN tasks ON tasks.id = task_id', 'AND owner_id = ?', userId)
// Few tasks are for a platform: reading them first spares all other bills.
const earningsOfAll = kept('1h', () =>
  earnings('tasks CROSS JOIN bills ON task_id = tasks.id /* reads all: every hour */'),
)

/**
 * These defaults give an unbound platform the same fields as a bound one. They are spread before
 * the account, whose stored values then replace them.
 */
const unbound = { platform_nickname: '', platform_number: '', photo: '' }
const noFigures = { buyer_num: 0, number_friends: 0, number_fans: 0, number_likes_received: 0, quantity_works: 0 }

endpoint('GET /mine/find/media', { for: 'user' }, ({ id }) => {
  const accounts = accountsOf(id)
  const own = earningsOf(id)
  return Object.values(platforms).map((platform) => {
    const account = accounts.find((one) => one.platform === platform)
    // A platform without settled bills has no entry in the map, hence the zeros.
    const [mine = 0, all = 0] = [own.get(platform), earningsOfAll().get(platform)]
    // A bound platform shows what the user has earned there, an unbound one what everybody else
    // has. With 500 yuan in all and 200 of one's own, that is 200 when bound and 300 when not. The
    // total may be an hour old while the own sum is fresh, so the difference can fall below zero
    // and is held at 0.
    const balance = yuan(account ? mine : Math.max(0, all - mine))
    return { ...unbound, ...noFigures, platform, ...account, band_flag: account ? 1 : 0, balance }
  })
})

endpoint('GET /user/tasks/findUserInfluence', { for: 'user' }, ({ id }): InfluenceSummary | null => {
  const accounts = accountsOf(id)
  // Having no account at all is answered with null, which differs from accounts that reach nobody
  // and give zeros.
  if (!accounts.length) return null
  // Friends and customers are zero outside WeChat by the query above, so one sum serves all
  // platforms: 3 friends, 2 customers and 100 fans at WeChat make 105, while elsewhere the fans
  // alone count.
  const reached = (wanted: number) => {
    const account = accounts.find(({ platform }) => platform === wanted)
    return account ? account.number_friends + account.buyer_num + account.number_fans : 0
  }
  return {
    wechat_influence_num: reached(platforms.wechat),
    video_account_influence_num: reached(platforms.channels),
    tiktok_influence_num: reached(platforms.douyin),
    influence_xiaohongshu_num: reached(platforms.redbook),
    kwai_influence_num: reached(platforms.kuaishou),
    sum_influence_num: Object.values(platforms).reduce((sum, platform) => sum + reached(platform), 0),
  }
})

/**
 * Takes an object with an id instead of the bare id, so a caller can be passed as it is.
 */
export const hasMedia = ({ id }: { id: string }, platform: number) =>
  !!db.one('SELECT 1 FROM media_accounts WHERE user_id = ? AND platform = ?', id, platform)

/** Whoever is bound at WeChat is known there by name; nobody types it. */
const weChatName = ({ staffId }: Caller) =>
  db.one<{ name: string | null }>(
    "SELECT wechat_account_name AS name FROM staff WHERE id = ? AND wechat_openid > ''",
    staffId,
  )?.name || refuse('请先完成微信授权。', 400)

/**
 * Whoever publishes work on a platform shows an account there. It is known by the user's own name until the platform
 * tells more.
 */
export const bindByWork = (userId: string, platform: number) =>
  db.run(
    `INSERT OR IGNORE INTO media_accounts (user_id, platform, platform_nickname, photo)
     SELECT users.id, ?, realname, photo FROM users JOIN staff ON staff.id = staff_id WHERE users.id = ?`,
    platform,
    userId,
  )

/**
 * Expects the user to have a staff row; without one the read of photo throws.
 */
const photoOf = (userId: string) =>
  db.one<{ photo: string }>('SELECT photo FROM staff JOIN users ON staff_id = staff.id WHERE users.id = ?', userId)!
    .photo

/**
 * Binds an account at the user's own request, which two platforms allow. The checks run from the
 * platform to an existing binding to the typed fields, so the first obstacle decides the message.
 * Nothing is written until all have passed.
 */
export function bindMedia(
  caller: Caller,
  sent: { platform?: unknown; platform_nickname?: unknown; platform_number?: unknown },
) {
  const platform = whole(sent.platform)
  if (platform !== platforms.wechat && platform !== platforms.channels) refuse('完成该平台种草任务后自动绑定', 400)
  // Must come before the insert, which has no rule for conflicts and would break on the primary
  // key. It also means that users cannot rename a bound account here.
  if (hasMedia(caller, platform)) refuse('如果需要更改绑定，请联系客服', 400)
  // Text that is too long is cut instead of refused; missing text is refused.
  const typed = (value: unknown) => needed(value, '请填写信息后再绑定', 400).slice(0, longestAccountName)
  // For WeChat the sent name and number are ignored: the name comes from the staff row, and
  // whoever has no authorised WeChat account there is refused.
  const account =
    platform === platforms.wechat
      ? { platform_nickname: weChatName(caller), platform_number: '' }
      : { platform_nickname: typed(sent.platform_nickname), platform_number: typed(sent.platform_number) }
  // The photo is copied from the staff row at this moment and stored with the account.
  db.insert('media_accounts', { user_id: caller.id, platform, photo: photoOf(caller.id), ...account })
}

endpoint('POST /mine/media/binding', { for: 'user' }, (caller, sent) => {
  bindMedia(caller, sent)
  return null
})

/**
 * The optional fields are not kept from an earlier row when left out: knowMedia replaces the whole
 * row, so a missing number becomes empty text and missing figures become 0. Pass everything that
 * is known each time.
 */
interface KnownAccount {
  platform: number
  name: string
  number?: string
  fans?: number
  likes?: number
  works?: number
}

/** What a platform tells about the account that somebody has there. */
export const knowMedia = (userId: string, account: KnownAccount) =>
  db.run(
    `INSERT OR REPLACE INTO media_accounts
       (user_id, platform, platform_nickname, platform_number, photo, number_fans, number_likes_received, quantity_works)
     VALUES (?, ?, ?, ?, ?, ?, ?, ?)`,
    userId,
    account.platform,
    account.name,
    account.number ?? '',
    photoOf(userId),
    account.fans ?? 0,
    account.likes ?? 0,
    account.works ?? 0,
  )

operator(
  'POST media/PHONE',
  'An account on a platform, bound by finished work, and its figures: {"platform": 1, "name": "…", "number": "…", "fans": 1200, "likes": 300, "works": 12}. 1 抖音, 2 视频号, 3 小红书, 4 快手, 5 微信.',
  (sent) => {
    const user = needUser(sent.PHONE)
    // Searching the known values both refuses a foreign number and gives the result the platform's
    // type. This happens before knowMedia, so a wrong platform leaves the table untouched.
    const platform =
      Object.values(platforms).find((known) => known === whole(sent.platform)) ??
      refuse('Give the "platform" from 1 to 5.')
    knowMedia(user.id, {
      platform,
      name: needed(sent.name, 'Give the "name".'),
      number: text(sent.number),
      fans: whole(sent.fans),
      likes: whole(sent.likes),
      works: whole(sent.works),
    })
  },
)
