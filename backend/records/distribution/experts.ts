/*
 * Keeps each agent's book of influencers, from the first entry to the end of the cooperation.
 * Entries come in through `addToBook`, by hand or from the square, after checks that the account
 * isn't running in the same book and the UID isn't running in another. They leave in two ways:
 * `endCooperation` keeps the row, marks it ended and runs the registered hooks, while `release`
 * deletes a row whose release date has passed. Setting a UID clears that date, so editing an entry
 * decides whether it stays.
 */
import { cooperation, expertLimits, expertSources, type Expert } from '../../../contract/distribution/experts'
import { messageKinds } from '../../../contract/messages'
import { videoPlatform } from '../../../contract/distribution/platforms'
import type { Caller } from '../../core/caller'
import { after, now, today } from '../../core/clock'
import { db, type Value } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { owned } from '../../core/owned'
import { whenDue } from '../../core/passing'
import { containing, text, whole } from '../../core/read'
import { limited } from '../../core/room'
import { schema } from '../../core/schema'
import { notifyUser } from '../messages/notifications'
import { whenClosing } from '../people/closing'
import { isAgent } from './agents'
import { formOf } from './expertForm'
import { lackByHand, profileToJoin } from './joins'

/** The influencers with whom an agent works, or has worked. */
schema('experts', [
  `CREATE TABLE experts (
    id TEXT PRIMARY KEY,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    profile_id TEXT,
    platform INTEGER NOT NULL,
    uid TEXT NOT NULL DEFAULT '',
    talent_nickname TEXT NOT NULL,
    daren_account TEXT NOT NULL,
    expert_phone_number TEXT NOT NULL DEFAULT '',
    celebrity_wechat TEXT NOT NULL DEFAULT '',
    collaboration_status INTEGER NOT NULL DEFAULT 1,
    source INTEGER NOT NULL,
    starting_date_cooperation TEXT NOT NULL,
    termination_date_cooperation TEXT NOT NULL DEFAULT '',
    -- After this day they go back to the square.
    release_date TEXT,
    recipient_name TEXT NOT NULL DEFAULT '',
    delivery_phone_number TEXT NOT NULL DEFAULT '',
    province TEXT NOT NULL DEFAULT '',
    city TEXT NOT NULL DEFAULT '',
    region TEXT NOT NULL DEFAULT '',
    detailed_address TEXT NOT NULL DEFAULT '',
    create_time TEXT NOT NULL
  ) STRICT;
  CREATE INDEX experts_of_user ON experts (user_id, collaboration_status);
  CREATE INDEX experts_joined ON experts (user_id, create_time);
  CREATE INDEX experts_to_release ON experts (release_date) WHERE release_date IS NOT NULL;
  -- Whoever has typed a UID gets its commission, so it stands in one running cooperation only.
  CREATE UNIQUE INDEX experts_running_uid ON experts (platform, uid) WHERE collaboration_status = 1 AND uid <> '';
  CREATE UNIQUE INDEX experts_running_profile ON experts (profile_id, collaboration_status) WHERE collaboration_status = 1`,
])
limited('experts', { of: 'user_id', most: 200, within: '1d', full: '今天添加达人的次数已用完，请明天再试。' })

/**
 * A row as stored. The omitted fields are worked out on reading: `num` by a subquery, the others
 * by `shown`.
 */
export interface ExpertRow extends Omit<Expert, 'all_influencer_id' | 'num' | 'starting_date_plus_days' | 'address'> {
  user_id: string
  profile_id: string | null
  release_date: string | null
  create_time: string
}

/**
 * Queries made through `of(...)` read from `mine`; those made on `db` directly, as in `holderOf`,
 * reach across all books.
 */
const experts = owned<ExpertRow>('experts', 'user_id')
const missing = '没有找到这位达人，或不在您的【我的达人】中。'
export const myExpert = (caller: Pick<Caller, 'id' | 'staffId'>, id: unknown) => experts.of(caller).get(id, missing)

/** One with whom something new can still be begun. */
export function runningExpert(caller: Caller, id: unknown) {
  // Refuses with the message for a missing entry first, so an ended cooperation is reported only
  // for an entry the caller has.
  const expert = myExpert(caller, id)
  return expert.collaboration_status === cooperation.running ? expert : refuse('与该达人的合作已终止。')
}

/**
 * Joined without separators; if all four parts are empty, so is the address.
 */
export const addressOf = ({
  province,
  city,
  region,
  detailed_address,
}: Pick<Expert, 'province' | 'city' | 'region' | 'detailed_address'>) => province + city + region + detailed_address

type Listed = ExpertRow & { num: number }

/**
 * Drops the owner and the creation time, and turns a null profile or release date into an empty
 * string, so the answer holds no nulls for them.
 */
export function shown({ user_id: _owner, create_time: _time, profile_id, release_date, ...expert }: Listed): Expert {
  return {
    ...expert,
    all_influencer_id: profile_id ?? '',
    starting_date_plus_days: release_date ?? '',
    address: addressOf(expert),
  }
}

/**
 * Counts goods, not links: three links to two products give 2. The query around it must read from
 * `mine`, since the subquery refers to that name.
 */
const goodsOf = `(SELECT count(DISTINCT product_id) FROM expert_links WHERE expert_id = mine.id)`

endpoint('GET /distribution/details', { for: 'user' }, (caller, sent) => {
  const expert = myExpert(caller, sent.expert_id)
  // `myExpert` has already refused an unknown id, so the first row exists.
  return shown(experts.of(caller).all<Listed>(`SELECT *, ${goodsOf} AS num FROM mine WHERE id = ?`, expert.id)[0]!)
})

/** Influencers in cooperation whose name, account or UID holds the text. */
export function pageOfExperts(
  caller: Caller,
  sent: { pageNo?: unknown; pageSize?: unknown },
  content: unknown,
  more: [string, ...Value[]][],
) {
  // The form drops blanks, the square keeps them.
  const found = containing(text(content).replaceAll(' ', ''))
  // The caller's extra conditions follow the search, each with its own values, so the question
  // marks and the flattened values keep the same order.
  const filters: [string, ...Value[]][] = [
    [
      "(replace(talent_nickname, ' ', '') LIKE ? ESCAPE '\\' OR replace(daren_account, ' ', '') LIKE ? ESCAPE '\\' OR uid LIKE ? ESCAPE '\\')",
      found,
      found,
      found,
    ],
    ...more,
  ]
  const { records, ...rest } = experts
    .of(caller)
    .page<Listed>(
      sent,
      `SELECT *, ${goodsOf} AS num FROM mine WHERE ${filters.map(([sql]) => sql).join(' AND ')} ORDER BY id DESC`,
      ...filters.flatMap(([, ...values]) => values),
    )
  return { ...rest, records: records.map(shown) }
}

/**
 * A number without an entry here adds no condition.
 */
const screens: Record<number, string> = {
  1: 'EXISTS (SELECT 1 FROM expert_links WHERE expert_id = mine.id)',
  2: 'EXISTS (SELECT 1 FROM influencer_sales WHERE expert_id = mine.id)',
}

endpoint('GET /distribution/query/page', { for: 'user' }, (caller, sent) => {
  // Without a type, the running cooperations are listed.
  const [status, platform, screen] = [
    whole(sent.type, cooperation.running),
    videoPlatform(sent.platform),
    screens[whole(sent.screen)],
  ]
  return pageOfExperts(caller, sent, sent.content, [
    ['collaboration_status = ?', status],
    ...(platform ? ([['platform = ?', platform.code]] as [string, Value][]) : []),
    ...(screen ? ([[screen]] as [string][]) : []),
    // Opened for some goods, the book shows who carries them.
    ...(text(sent.product_id) && !platform
      ? ([
          ['EXISTS (SELECT 1 FROM expert_links WHERE expert_id = mine.id AND product_id = ?)', text(sent.product_id)],
        ] as [string, Value][])
      : []),
  ])
})

/** So long an influencer from the square is kept for an agent who hasn't found out the UID. */
const daysWithoutUid = '7d'

/** Whose book holds the UID, and with it the commissions. */
export const holderOf = (platform: number, uid: string) =>
  db.one<ExpertRow>(
    `SELECT * FROM experts WHERE platform = ? AND uid = ? AND uid <> '' AND collaboration_status = ${cooperation.running}`,
    platform,
    uid,
  )

/**
 * Looks through everybody's running entries. An empty UID is free by definition and skips the
 * lookup. `id` names the entry being edited, which may keep its own UID; a new entry leaves it
 * empty, so whatever holder is found leads to a refusal.
 */
function needFreeUid(platform: number, uid: string, id = '') {
  const holder = uid && holderOf(platform, uid)
  if (holder && holder.id !== id)
    refuse('该达人UID已在合作中，不能重复添加。如果是您在与该达人合作，请联系客服核实。', 400)
}

/** The influencer's entry in the book, while the cooperation runs. */
export const entryOf = (owner: Pick<Caller, 'id' | 'staffId'>, platform: number, account: string) =>
  experts
    .of(owner)
    .all(
      `SELECT * FROM mine WHERE platform = ? AND daren_account = ? AND collaboration_status = ${cooperation.running}`,
      platform,
      account,
    )[0]

/**
 * Only this owner's running entries count, so an ended cooperation doesn't stop a new one with the
 * same account.
 */
function needNoEntry(owner: Pick<Caller, 'id' | 'staffId'>, platform: number, account: string) {
  if (entryOf(owner, platform, account)) refuse('该达人已在【我的达人】中。')
}

/**
 * The owner is kept out of the type because it comes from `addToBook`'s first argument.
 */
type Added = Omit<Partial<ExpertRow>, 'user_id'> & { platform: number; daren_account: string }

/**
 * Both checks run before the insert so that the agent gets a readable refusal. Behind them the
 * unique indexes hold across all books: one running entry per platform and non-empty UID, and one
 * per profile. Entries with a null profile don't collide there.
 */
export function addToBook(owner: Pick<Caller, 'id' | 'staffId'>, expert: Added) {
  const { platform, daren_account, uid = '', source = expertSources.square } = expert
  needNoEntry(owner, platform, daren_account)
  needFreeUid(platform, uid)
  // Only an entry from the square without a UID gets a date. Joined on the 1st, it carries the
  // 8th; one added by hand or with a UID carries null and is never due.
  const release_date = source === expertSources.square && !uid ? after(daysWithoutUid).slice(0, 10) : null
  // `expert` is spread last, so a creation time given by the caller wins over the one set here.
  return experts.of(owner).add({ create_time: now(), source, release_date, ...expert })
}

/**
 * Filled by other modules through `whenCooperationEnds` and run in the order of registration.
 */
const endings: ((expert: ExpertRow) => void)[] = []
/** What becomes of that which was begun with an influencer when the cooperation ends. */
export const whenCooperationEnds = (end: (expert: ExpertRow) => void) => void endings.push(end)

/**
 * Once the status is no longer running, the partial unique indexes let go of the UID and the
 * profile, and others can take them. Clearing the release date keeps the ended row from being
 * deleted later. The hooks run after the change but receive the row as it was read before, still
 * with its old status.
 */
export function endCooperation(caller: Pick<Caller, 'id' | 'staffId'>, expert: ExpertRow) {
  const ended = { collaboration_status: cooperation.ended, termination_date_cooperation: today(), release_date: null }
  experts.of(caller).change(expert.id, ended)
  for (const end of endings) end(expert)
}

/** Other agents can work with them, and nothing more is earned. */
whenClosing((caller) => {
  const running = `SELECT * FROM mine WHERE collaboration_status = ${cooperation.running}`
  // Ends them one by one rather than in a single update, because the hooks must run for each
  // influencer.
  for (const expert of experts.of(caller).all(running)) endCooperation(caller, expert)
})

endpoint('GET /distribution/add/talent/lack', { for: 'user' }, lackByHand)

endpoint('POST /distribution/add/talent', { for: 'user', long: expertLimits }, (caller, sent) => {
  const { code: platform } = videoPlatform(sent.platform) ?? refuse('请选择达人所属平台')
  // The form is checked first, so a faulty one is refused before a profile is looked up for it.
  const form = formOf(sent, platform)
  const lack = lackByHand(caller)
  // The same reason is sent with status 503 to an agent and 400 to anybody else.
  if (lack) refuse(lack, isAgent(caller) ? 503 : 400)
  const profile_id = profileToJoin(caller, platform, form.daren_account)
  // Marked as added by hand, the entry gets no release date even when the UID is blank.
  addToBook(caller, { platform, source: expertSources.byHand, profile_id, ...form })
  return null
})

endpoint('POST /distribution/modify', { for: 'user', long: expertLimits }, (caller, sent) => {
  const expert = runningExpert(caller, sent.id)
  // A request to end the cooperation does just that; other fields sent along are not read.
  if (whole(sent.collaboration_status) === cooperation.ended) {
    endCooperation(caller, expert)
    return null
  }
  const form = formOf(sent, expert.platform)
  // A UID may be filled in or changed, but not emptied again.
  if (expert.uid && !form.uid) refuse('达人UID填写后不能清空。')
  needFreeUid(expert.platform, form.uid, expert.id)
  const isSame = form.daren_account === expert.daren_account
  // With the account unchanged, this check would find the very entry being edited and refuse every
  // edit.
  if (!isSame) needNoEntry(caller, expert.platform, form.daren_account)
  // The profile belongs to the account, so it is looked up anew only when the account changes.
  const profile_id = isSame ? expert.profile_id : profileToJoin(caller, expert.platform, form.daren_account)
  // With a UID the release date is cleared and the entry stays. Without one, the spread of an
  // empty string adds nothing, and the date already set runs on.
  experts.of(caller).change(expert.id, { ...form, profile_id, ...(form.uid && { release_date: null }) })
  return null
})

/** Without a UID nothing was begun with them, so nothing is lost when the entry goes. */
function release({ id }: { id: string }) {
  // Read before the row is removed, since the notice needs its owner and name.
  const { user_id, talent_nickname: name } = db.one<ExpertRow>('SELECT * FROM experts WHERE id = ?', id)!
  db.remove('experts', id)
  // `parseInt` reads the 7 out of `7d`, so the notice follows the constant when the period
  // changes.
  notifyUser(user_id, {
    kind: messageKinds.user,
    title: `“${name}”已回到达人广场`,
    content: `${Number.parseInt(daysWithoutUid)}天内没有填写达人UID，“${name}”已从【我的达人】中移出。还想合作的话，可以重新加入。`,
    door: ['去达人广场', 'talentSquare'],
    card: { kind: 'released', about: id, profile_picture: '/static/images/distribution/commission.png' },
  })
}
// Strictly less: an entry dated the 8th is kept through that day and falls due on the 9th. Null
// dates never match.
whenDue('experts', { own: 'user_id = ?', due: () => ['release_date < ?', today()] }, release)
