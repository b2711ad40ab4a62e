/*
 * Keeps dated entries about customers, each stored as JSON under a kind, and serves them to
 * callers: level and recharge details, the activity feed, the browse log and red packet clues.
 * tellHistory writes; readers share either one query for a single customer and kind or the feed's
 * join over the caller's own customers, both newest first. The customer to read is looked up
 * through the caller, not taken straight from the request. Opening the feed also stores a time,
 * with which feedIsRead later compares new activity.
 */
import type { Activity, BrowseLogEntry, CustomerClue, FeedRow } from '../../../contract/customers/activity'
import type { LevelChange, RechargeMovement } from '../../../contract/customers/orders'
import type { Violation } from '../../../contract/customers/risk'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { page, statsPage, whole } from '../../core/read'
import { schema } from '../../core/schema'
import { centsOf, yuan } from '../../core/cents'
import { customerByUser, customerOf, customers } from './customers'

/** What other parts of the platform tell about a customer. It is only ever read, so it is kept as it was told. */
schema('customerHistory', [
  `CREATE TABLE customer_history (
    id TEXT PRIMARY KEY,
    customer_id TEXT NOT NULL REFERENCES customers (id) ON DELETE CASCADE,
    kind TEXT NOT NULL,
    create_time TEXT NOT NULL,
    data TEXT NOT NULL
  ) STRICT;
  CREATE INDEX customer_history_of ON customer_history (customer_id, kind, create_time);
  CREATE TABLE customer_feeds (
    id TEXT PRIMARY KEY REFERENCES users (id) ON DELETE CASCADE,
    read_time TEXT NOT NULL
  ) STRICT`,
])

/**
 * The row has columns of its own for these two, so the JSON leaves them out.
 */
type Plain<Entry> = Omit<Entry, 'id' | 'create_time'>
export interface History {
  activity: Plain<Activity>
  browse: Plain<BrowseLogEntry>
  clue: CustomerClue
  level: Plain<LevelChange>
  recharge: Plain<RechargeMovement>
  violation: Violation
}

interface Entry {
  id: string
  create_time: string
  data: string
}

/**
 * The kind decides the type of the data here, at writing. Reading only casts the parsed JSON, so a
 * changed shape also has to suit the rows already stored.
 */
export function tellHistory<Kind extends keyof History>(
  customerId: string,
  kind: Kind,
  data: History[Kind],
  create_time = now(),
) {
  db.insert('customer_history', { id: newId(), customer_id: customerId, kind, create_time, data: JSON.stringify(data) })
}

/**
 * The id decides between entries of the same time, so that their order is the same for every page.
 * The placeholders are the customer first, then the kind.
 */
const entries =
  'SELECT id, create_time, data FROM customer_history WHERE customer_id = ? AND kind = ? ORDER BY create_time DESC, id DESC'
/**
 * The payload is spread last and would win over a column of the same name, which is why Plain
 * keeps id and create_time out of it. Joined columns, such as the feed's nickname, pass through in
 * the rest.
 */
const read = <Kind extends keyof History>({ data, ...rest }: Entry) => ({
  ...rest,
  ...(JSON.parse(data) as History[Kind]),
})

/**
 * Gives the payloads alone, without the row's id and time, and the whole list rather than a page.
 */
export const historyOf = <Kind extends keyof History>(customerId: string, kind: Kind) =>
  db.all<Entry>(entries, customerId, kind).map(({ data }) => JSON.parse(data) as History[Kind])

type StatsWish = { page?: unknown; limit?: unknown }

/** A page of it for the statistics back end, without ids. */
function statsHistory<Kind extends keyof History>(sent: StatsWish, customerId: string | undefined, kind: Kind) {
  // A customer who wasn't found gives an empty page, not an error.
  if (!customerId) return { list: [], total: 0 }
  const { list, total } = statsPage<Entry>(sent, entries, customerId, kind)
  return {
    list: list.map(({ id: _, ...entry }) => ({
      create_time: entry.create_time,
      ...(JSON.parse(entry.data) as History[Kind]),
    })),
    total,
  }
}

for (const [name, kind] of [
  ['GET /tarvoPartner/public/assetsAnalysis/getLevelDetails', 'level'],
  ['GET /tarvoPartner/public/assetsAnalysis/getRechargeDepositDetails', 'recharge'],
] as const) {
  endpoint(name, { for: 'user' }, (caller, sent) => {
    const found = page<Entry>(sent, entries, customerOf(caller, sent.id).id, kind)
    // One handler serves two endpoints with different answers; the cast lets it stand for both, so
    // the compiler doesn't check the shape here.
    return { ...found, records: found.records.map(read<'level' & 'recharge'>) } as never
  })
}

interface FeedEntry extends Entry {
  customer_id: string
  tq_user_id: string
  avatar: string
  nickname: string
}

const feedRow = (entry: FeedEntry): FeedRow => read<'activity'>(entry) as FeedRow
/**
 * The condition becomes part of the SQL text, so it may only be a phrase written in this code.
 * Values go in through placeholders, as with 'mine.id = ?'.
 */
const feed = (whose: string) =>
  `SELECT told.id, told.create_time, told.data, customer_id, platform_customer_id AS tq_user_id, avatar, name AS nickname
   FROM mine JOIN customer_history AS told ON customer_id = mine.id AND kind = 'activity'
   WHERE ${whose} ORDER BY told.create_time DESC, told.id DESC`

const statsFeed = ({ records, total }: { records: FeedEntry[]; total: number }) => ({
  list: records.map(feedRow),
  total,
})
/**
 * These endpoints are sent page and limit, while the pager reads pageNo and pageSize. statsFeed
 * does the same for the answer, turning records into list.
 */
const pageOf = (sent: StatsWish) => ({ pageNo: sent.page, pageSize: sent.limit })

endpoint('POST /qelapi/circle/feedList', { for: 'user' }, (caller, sent) => {
  // Only the first page counts as opening the feed; scrolling on leaves the time alone. The
  // primary key and REPLACE keep one row for each user.
  if (whole(sent.page, 1) === 1) db.run('INSERT OR REPLACE INTO customer_feeds VALUES (?, ?)', caller.id, now())
  return statsFeed(customers.of(caller).page<FeedEntry>(pageOf(sent), feed("standing = 'kept'")))
})

endpoint('POST /qelapi/circle/userFeedList', { for: 'user' }, (caller, sent) =>
  statsFeed(
    customers.of(caller).page<FeedEntry>(pageOf(sent), feed('mine.id = ?'), customerOf(caller, sent.user_id).id),
  ),
)

endpoint('POST /qelapi/circle/feedIsRead', { for: 'user' }, (caller) => {
  const readTime =
    db.one<{ read_time: string }>('SELECT read_time FROM customer_feeds WHERE id = ?', caller.id)?.read_time ?? ''
  // Looks at kept customers only, just as feedList does, so whatever counts as news here can also
  // be seen there. One row is enough for the answer.
  const [news] = customers.of(caller).all(
    `SELECT 1 FROM mine WHERE standing = 'kept' AND EXISTS (
       SELECT 1 FROM customer_history WHERE customer_id = mine.id AND kind = 'activity' AND create_time > ?) LIMIT 1`,
    readTime,
  )
  return { is_read: !!news }
})

endpoint('POST /qelapi/risk/BrowseLogList', { for: 'user' }, (caller, sent) =>
  statsHistory(sent, customerByUser(caller, sent.user_id)?.id, 'browse'),
)

/** Red packets are paid out in the order in which they have come. Of one paid out in part, the rest is still waiting. */
function paidOut(clues: CustomerClue[], withdrawnCents: number) {
  // The clues come newest first, so they are turned round to pay the oldest first, and turned back
  // at the end.
  let left = withdrawnCents
  return clues
    .toReversed()
    .map((clue) => {
      // Other clues stay as they are and use up nothing of the sum.
      if (clue.active_type !== 'red_packet') return clue
      const cents = centsOf(clue.amount)
      const paid = Math.min(cents, left)
      left -= paid
      // With 500 cents withdrawn and packets of 300 and then 400, the first is paid in full and
      // leaves 200. The second gets these 200, stays at status 0 and shows the other 200 as its
      // amount.
      return paid === cents
        ? { ...clue, withdrawal_status: 1 }
        : { ...clue, withdrawal_status: 0, amount: yuan(cents - paid) }
    })
    .toReversed()
}

/**
 * Joins all digits of the text: "V3" gives 3, and a level without digits gives 0.
 */
export const levelOf = ({ level }: { level: string }) => Number(level.replace(/\D/g, ''))

endpoint('POST /qelapi/clue/userClue', { for: 'user' }, (caller, sent) => {
  const customer = customerByUser(caller, sent.user_id)
  return {
    list: customer ? paidOut(historyOf(customer.id, 'clue'), customer.withdrawn_cents) : [],
    user_info: {
      avatar: customer?.avatar ?? '',
      nickname: customer?.customer_network_name || customer?.name || '',
      member_level: customer ? levelOf(customer) : 0,
    },
    total_withdrawn: yuan(customer?.withdrawn_cents ?? 0),
  }
})
