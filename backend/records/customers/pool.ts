/*
 * Moves customers between three standings: 'pool', where they have no partner, 'assigned', where
 * one partner has them for 24 hours, and 'kept', where no deadline runs. Partners ask for a move
 * through the endpoints, while deadlines and the customers' own acts pass one without a caller,
 * and both go by the same table of transitions. The way out of 'kept' is setFree, which updates
 * whole sets of customers when a partner leaves, ended long ago or turns out to be the customer.
 * It remembers an accepted contact, so that the same partner gets it back later. Limits are
 * checked in the endpoints, not in the transitions.
 */
import { claimedByOthers, poolOrders, type PoolRow } from '../../../contract/customers/activity'
import {
  contactStep,
  customerSigns,
  customerSources as sources,
  stepStates,
} from '../../../contract/customers/customers'
import { messageKinds } from '../../../contract/messages'
import { daysCustomersWait } from '../../../contract/partners/accounts'
import { contactCents } from '../../../contract/partners/subsidy'
import type { Caller } from '../../core/caller'
import { yuan } from '../../core/cents'
import { after, now, today } from '../../core/clock'
import { db, type Value } from '../../core/database'
import { answer, endpoint } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { life } from '../../core/life'
import { whenDue } from '../../core/passing'
import { text } from '../../core/read'
import { refuse } from '../../core/refuse'
import { schema } from '../../core/schema'
import { fingerprint } from '../../core/secrets'
import { orderCounts } from './shopOrders'
import { notifyUser } from '../messages/notifications'
import { lookAnew, loseCustomerCards, standingCard } from '../messages/processingCards'
import { endedLongAgo, isOwnAccount, isPartner, needOpenAccount } from '../partners/accounts'
import { growTenfold } from '../partners/commissions'
import { userOf } from '../partners/figures'
import { beginAnew } from '../partners/steps'
import { whenClosing } from '../people/closing'
import { whenOnePerson } from '../people/formerNumbers'
import { isStillThere, whenNumberChanges } from '../people/users'
import { levelOf } from './history'
import { forget, whenCustomerDid } from './doings'
import { canBeReached, customers, isSelf, isThemselves, selfOf, type CustomerRecord, type Standing } from './customers'
import { pathOf } from '../messages/pagePaths'

/** Which customers of the pool were claimed, and by whom: a partner may claim only so many a day. */
schema('customerClaims', [
  `CREATE TABLE customer_claims (
    id TEXT PRIMARY KEY,
    partner_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    customer_id TEXT NOT NULL REFERENCES customers (id) ON DELETE CASCADE,
    create_time TEXT NOT NULL
  ) STRICT;
  CREATE INDEX customer_claims_of ON customer_claims (partner_id, create_time)`,
  "CREATE INDEX customers_in_pool ON customers (standing, create_time) WHERE standing = 'pool'",
])

schema('2026-12-25 13:10 ownCustomers', [{ name: 'partners who were their own customers', run: freeThemselves }])

/**
 * Writes its own updates instead of calling setFree, because that one fills back_time, contact_of
 * and contact_time, which are added by the schema steps further down.
 */
function freeThemselves() {
  const partners = 'SELECT DISTINCT partner_id AS id FROM customers WHERE partner_id IS NOT NULL -- reads all: once'
  for (const { id } of db.all<{ id: string }>(partners)) {
    // Follows the links between accounts in both directions, so it finds the whole person from
    // whichever account it starts with. UNION drops ids that were already found, which is what
    // ends the recursion when two accounts lead back to each other.
    const accounts = db.all<{ id: string; phone: string }>(
      `WITH RECURSIVE person (id) AS (
         SELECT ? UNION SELECT former_id FROM returned JOIN person ON user_id = person.id
         UNION SELECT user_id FROM returned JOIN person ON former_id = person.id
       ) SELECT users.id, phone FROM person JOIN users ON users.id = person.id`,
      id,
    )
    // A customer is the partner themselves if either the account or the fingerprint of the phone
    // number matches, so both values of each account go into one list.
    const own = db.all<{ id: string }>(
      `SELECT id FROM customers WHERE partner_id = ?
         AND EXISTS (SELECT 1 FROM json_each(?) WHERE value IN (platform_customer_id, phone_mark))`,
      id,
      JSON.stringify(accounts.flatMap((account) => [account.id, fingerprint(account.phone)])),
    )
    for (const customer of own) {
      db.run(
        `UPDATE customer_steps SET completion_status = 1, completion_time = NULL, subsidy_cents = 300
         WHERE subsidy_dimension_id_name = '新增企业微信' AND customer_id = ?`,
        customer.id,
      )
      db.run(
        `UPDATE customers SET partner_id = NULL, standing = 'pool', revert_time = NULL, next_visit_time = '',
           wechat_pass_time = '', sign = 11 WHERE id = ?`,
        customer.id,
      )
    }
  }
}

/** Whom nobody was offered yet comes first, and who went back has to wait for another turn. */
schema('2026-12-25 13:11 customersInPool', [
  `ALTER TABLE customers ADD COLUMN back_time TEXT;
  UPDATE customers SET back_time = joined_time WHERE standing = 'pool' AND clue_sources_name <> '';
  DROP INDEX customers_in_pool;
  CREATE INDEX customers_in_pool ON customers (standing, back_time, create_time DESC) WHERE standing = 'pool'`,
])

/** Whose contact somebody was before they went back to the pool, and since when. */
schema('2026-12-25 13:12 formerContacts', [
  `ALTER TABLE customers ADD COLUMN contact_of TEXT;
  ALTER TABLE customers ADD COLUMN contact_time TEXT`,
])

const claimsADay = 10
/**
 * Counts whom a partner holds at one time, not per day: those who still wait from an earlier
 * request take up places.
 */
const assignedAtMost = 5
const assignedFor = '24h'

/**
 * Clearing revert_time makes the customer a lasting one; the 'assign' transition sets it again
 * after spreading these columns.
 */
const joins = (partner: Pick<Caller, 'id'> | undefined, source: string) => ({
  partner_id: partner!.id,
  clue_sources_name: source,
  joined_time: now(),
  revert_time: null,
})

/** Nobody accepts a second request: this very partner's former contact is it as before, and isn't paid for again. */
function asBefore({ id, contact_of, contact_time }: CustomerRecord, partnerId: string | null): Record<string, Value> {
  // Without an accepted contact, or with another partner's, nothing is restored and the contact
  // step stays open for the new partner to complete.
  if (!contact_time || contact_of !== partnerId) return {}
  db.run(
    `UPDATE customer_steps SET completion_status = ${stepStates.done}, completion_time = ?
     WHERE customer_id = ? AND subsidy_dimension_id_name = ?`,
    contact_time,
    id,
    contactStep,
  )
  growTenfold(id, partnerId)
  // The old date comes back, not the present one, and the caller has to write it to the customer
  // together with the new standing.
  return { wechat_pass_time: contact_time }
}

/** Who is assigned has been the partner's since then. */
const stays = (customer: CustomerRecord) => ({
  clue_sources_name: sources.claimed,
  revert_time: null,
  ...asBefore(customer, customer.partner_id),
})

/**
 * What "does" returns are the columns to change along with the standing. A claim has two rows:
 * anybody may claim from the pool, but somebody assigned can be claimed by their holder alone. No
 * row leads out of 'kept'; setFree does that in SQL and has to reset the columns itself.
 */
const standings = life<
  CustomerRecord,
  'anybody' | 'holder',
  Standing,
  'assign' | 'claim' | 'come' | 'accept' | 'release'
>({ table: 'customers', column: 'standing', who: { anybody: () => true, holder: customers.isOf } }, [
  {
    from: 'pool',
    request: 'assign',
    who: 'anybody',
    to: 'assigned',
    // Assigned at 15:00, a customer is due at 15:00 the next day, unless a claim or an accepted
    // contact clears revert_time before.
    does: (_customer, _sent, partner) => ({ ...joins(partner, '分配'), revert_time: after(assignedFor) }),
  },
  {
    from: 'pool',
    request: 'claim',
    who: 'anybody',
    to: 'kept',
    does: (customer, _sent, partner) => ({ ...joins(partner, '认领'), ...asBefore(customer, partner!.id) }),
  },
  {
    from: 'pool',
    request: 'come',
    who: 'time',
    to: 'kept',
    // No caller stands behind this request, so the partner's id travels in what is sent. An
    // inviter who is already known stays if no new one is named.
    does: (customer, { by, source, invited_by }) => ({
      ...joins({ id: text(by) }, text(source)),
      ...asBefore(customer, text(by)),
      invited_by: text(invited_by) || customer.invited_by,
    }),
  },
  { from: 'assigned', request: 'claim', who: 'holder', to: 'kept', does: stays },
  { from: 'assigned', request: 'accept', who: 'time', to: 'kept', does: stays },
  {
    from: 'assigned',
    request: 'release',
    who: 'time',
    to: 'pool',
    // The new back_time puts them behind everybody who has none, as SQLite sorts NULL first. The
    // columns contact_of and contact_time stay as they are, so a former partner is still
    // recognised after somebody else let the offer pass.
    does: () => ({
      partner_id: null,
      revert_time: null,
      back_time: now(),
      next_visit_time: '',
      sign: customerSigns.ordinary,
    }),
  },
])

/** Somebody of the pool is offered to a partner for a day, or is theirs from now on. */
export const assign = (partner: Caller, id: string) => void standings.ask(partner, id, 'assign')
/**
 * Neither checks the daily limit nor records the claim; the endpoint does both around this call.
 */
export const claim = (partner: Caller, id: string) => void standings.ask(partner, id, 'claim')

/** Somebody known has come by a partner: in the pool they become theirs, as somebody new would. */
export function comeBy(partnerId: string, customer: CustomerRecord, source: string, invited_by?: string) {
  const { id, standing, partner_id, clue_sources_name, platform_customer_id, phone_mark } = customer
  if (standing === 'assigned' && partner_id === partnerId) standings.pass(id, 'accept')
  // This is the standing from before the line above, so somebody just accepted ends here too.
  // Customers of other partners stay where they are, and nobody becomes their own customer.
  if (standing !== 'pool' || isThemselves(partnerId, platform_customer_id, phone_mark)) return
  standings.pass(id, 'come', { by: partnerId, source, invited_by })
  // An empty source means that no partner has had them yet, since going back to the pool doesn't
  // clear it. It was taken from the record before the transition stored the new source.
  beginAnew(id, source, !clue_sources_name)
}

// The condition is built by a function, so now() is read at each check and not once at loading.
whenDue(
  'customers',
  { own: 'partner_id = ?', due: () => ["standing = 'assigned' AND revert_time <= ?", now()] },
  ({ id }) => standings.pass(id, 'release'),
)

/** Whoever accepts the partner to whom they are assigned has chosen. */
whenCustomerDid(({ id, standing }, did) => {
  if (did === 'contact' && standing === 'assigned') standings.pass(id, 'accept')
})

/** Customers who fit become free for others, whose contacts they aren't yet. */
function setFree(which: string, ...values: Value[]) {
  // Has to be read first: the condition may ask for partner_id, which the last update clears, and
  // afterwards it would find nobody. The step update comes before that one for the same reason.
  const closed = db.all<{ id: string }>(
    `SELECT id FROM users WHERE id IN (SELECT platform_customer_id FROM customers WHERE ${which}) AND NOT ${isStillThere()}`,
    ...values,
  )
  // The contact step opens again at the rate for customers from the pool. If the former partner
  // takes them back, asBefore closes it with the old date.
  db.run(
    `UPDATE customer_steps SET completion_status = ${stepStates.open}, completion_time = NULL, subsidy_cents = ?
     WHERE subsidy_dimension_id_name = ? AND customer_id IN (SELECT id FROM customers WHERE ${which})`,
    contactCents.fromPool,
    contactStep,
    ...values,
  )
  // SQLite computes all new values from the old row, so contact_of still sees the partner_id that
  // the same statement clears. A contact accepted at 10:00 with partner p becomes contact_of p and
  // contact_time 10:00; without one, an older contact is kept.
  db.run(
    `UPDATE customers SET partner_id = NULL, standing = 'pool', revert_time = NULL, back_time = ?, next_visit_time = '',
       contact_of = iif(wechat_pass_time = '', contact_of, partner_id),
       contact_time = iif(wechat_pass_time = '', contact_time, wechat_pass_time),
       wechat_pass_time = '', sign = ${customerSigns.ordinary} WHERE ${which}`,
    now(),
    ...values,
  )
  // Only the partner whose contact they were still knew them.
  closed.forEach(forget)
}

function letGo(partnerId: string) {
  loseCustomerCards(partnerId)
  setFree('partner_id = ?', partnerId)
}
whenClosing(({ id }) => letGo(id))

/** Somebody turns out to be their own customer. */
function freeFromSelf(userId: string) {
  const self = JSON.stringify(selfOf(userId))
  // The list is bound twice, once for the partner and once for the customer: only rows where both
  // are this person are freed, and their other customers stay.
  setFree(`partner_id IN (SELECT value FROM json_each(?)) AND ${isSelf}`, self, self)
}
whenOnePerson(freeFromSelf)
whenNumberChanges(({ id }) => freeFromSelf(id))

whenDue('partners', { own: isOwnAccount, due: endedLongAgo }, ({ id }) => {
  const user = userOf(id)
  // Counted before letGo, after which no customer carries this partner's id any more. The number
  // decides whether there is a message and appears in it.
  const { count } = db.one<{ count: number }>('SELECT count(*) AS count FROM customers WHERE partner_id = ?', user)!
  letGo(user)
  db.update('partners', id, { freed_time: now() })
  if (count)
    notifyUser(user, {
      kind: messageKinds.user,
      title: '您的客户已回到公海',
      content: `合伙人权益到期已满${daysCustomersWait}天，您的${count}位客户回到了公海。续期后可以重新认领客户。`,
      door: ['去续期', 'subsidyInfo'],
      card: { kind: 'customersGone', profile_picture: '/static/images/pages_circle/circle_card_03.png' },
    })
})

/**
 * Counts recorded claims since the day began: after three of them seven are left. Being assigned
 * customers uses up none.
 */
const claimsLeft = ({ id }: Caller) =>
  claimsADay -
  db.one<{ count: number }>(
    'SELECT count(*) AS count FROM customer_claims WHERE partner_id = ? AND create_time >= ?',
    id,
    today(),
  )!.count

const assignedTo = (partner: Caller) =>
  customers.of(partner).all(`SELECT 1 FROM mine WHERE standing = 'assigned' AND ${canBeReached}`).length

/** Leads to where assigned customers are claimed, as long as somebody waits there. */
standingCard('claim', (partner) => {
  // An aggregate without GROUP BY gives exactly one row, so there is something to unpack even if
  // nobody waits; then the value is null and there is no card.
  const [{ until }] = customers
    .of(partner)
    // With a plus, or the last one is looked for among everybody's.
    .all<{ until: string | null }>(
      `SELECT max(+revert_time) AS until FROM mine WHERE standing = 'assigned' AND ${canBeReached}`,
    ) as [{ until: string | null }]
  // The card lasts as long as the last customer: with deadlines at 10:00 and 18:00 it ends at
  // 18:00.
  return (
    !!until && {
      title: '公海里有新的客户等您认领',
      task_content: '先看看他们关注什么，合适就认领，认领后由您长期跟进。到时间还没有认领的客户会回到公海。',
      profile_picture: '/static/images/pages_circle/circle_card_03.png',
      task_end_time: until,
      button_name: '去认领',
      button_path: pathOf(['circleFriendDynamics', { type: 1 }]),
    }
  )
})

function mayClaim(caller: Caller) {
  needOpenAccount(caller, 400, '认领客户')
  if (claimsLeft(caller) <= 0) refuse('今天认领的次数已用完，请明天再试。', 400)
}

endpoint('POST /tarvoPartner/public/queryTodayRemainingClaimCount', { for: 'user' }, (caller) => ({
  remaining_claim_count: isPartner(caller) ? claimsLeft(caller) : 0,
}))

endpoint('POST /tarvoPartner/public/claimHighSeasCustomer', { for: 'user' }, (caller, sent) => {
  mayClaim(caller)
  const id = text(sent.customer_id)
  // Somebody who can't be reached is answered like somebody who doesn't exist.
  const found = db.one<CustomerRecord>(`SELECT * FROM customers WHERE id = ? AND ${canBeReached}`, id)
  if (!found) return refuse('没有找到这位客户，请返回后重试。', 400)
  if (found.standing === 'kept' && found.partner_id === caller.id) refuse('您已认领过这位客户。', 400)
  if (isThemselves(caller.id, found.platform_customer_id, found.phone_mark))
    refuse('这位客户是您本人，请认领其他客户。', 400)
  // Left after this are customers in the pool and those assigned to the caller, the two cases that
  // the transitions accept for a claim.
  if (found.standing !== 'pool' && found.partner_id !== caller.id) refuse(claimedByOthers, 400)
  claim(caller, id)
  // Comes after the claim, so one that throws doesn't use up any of the day's number.
  db.insert('customer_claims', { id: newId(), partner_id: caller.id, customer_id: id, create_time: now() })
  return answer(null, { message: '认领成功' })
})

/** Nobody gathers more than they can look after: who still has assigned customers gets as many fewer. */
endpoint('POST /tarvoPartner/public/batchClaimHighSeasCustomer', { for: 'user' }, (caller) => {
  mayClaim(caller)
  const held = assignedTo(caller)
  // With two still held and seven claims left, min(5, 7) - 2 offers three more. With one claim
  // left it would be -1, and SQLite takes a negative LIMIT as no limit, hence the max with 0.
  // INDEXED BY makes the query fail rather than scan the table, so the condition on standing and
  // the order have to fit that index.
  const free = db.all<{ id: string }>(
    `SELECT id FROM customers INDEXED BY customers_in_pool WHERE standing = 'pool' AND ${canBeReached} AND NOT ${isSelf}
     ORDER BY back_time, create_time DESC LIMIT ?`,
    JSON.stringify(selfOf(caller.id)),
    Math.max(0, Math.min(assignedAtMost, claimsLeft(caller)) - held),
  )
  free.forEach(({ id }) => assign(caller, id))
  if (free.length) lookAnew(caller.id)
  return answer(null, { data: { count: free.length } })
})

interface Offered extends CustomerRecord {
  order_count: number
  order_cents: number
  latest: string | null
}

/**
 * The request's sort field only picks one of these expressions and doesn't get into the SQL
 * itself. Customers without any activity sort by an empty time, which puts them last in descending
 * order.
 */
const orders: Record<(typeof poolOrders)[number], string> = {
  order_amount: 'order_cents',
  time: "coalesce(json_extract(latest, '$.create_time'), '')",
  credit_score: 'credit_score',
}

/** Whom the pool offers the caller: those who are assigned to them for now. */
const offered = `SELECT *,
    (SELECT count(*) FROM customer_orders WHERE customer_id = mine.id AND ${orderCounts}) AS order_count,
    (SELECT coalesce(sum(receivable_cents), 0) FROM customer_orders WHERE customer_id = mine.id AND ${orderCounts}) AS order_cents,
    (SELECT json_set(data, '$.id', id, '$.create_time', create_time) FROM customer_history
     WHERE customer_id = mine.id AND kind = 'activity' ORDER BY create_time DESC LIMIT 1) AS latest
  FROM mine WHERE standing = 'assigned' AND ${canBeReached}`

/**
 * The order of the spread matters: empty defaults first, then the latest activity, then the
 * customer's own fields. The activity brings its own id, which the customer's replaces.
 */
const poolRow = (customer: Offered): PoolRow => ({
  type: '',
  flag: '',
  goods_name: '',
  goods_image: '',
  create_time: '',
  ...JSON.parse(customer.latest ?? '{}'),
  id: customer.id,
  customer_id: customer.id,
  tq_user_id: customer.platform_customer_id,
  avatar: customer.avatar,
  nickname: customer.name,
  member_level: levelOf(customer),
  credit_score: customer.credit_score,
  order_count: customer.order_count,
  order_amount: yuan(customer.order_cents),
  red_amount: yuan(customer.red_envelope_cents),
  revert_time: customer.revert_time ?? '',
})

function pool(caller: Caller, sent: Record<string, unknown>) {
  // An unknown field sorts by time, and whatever isn't 'asc' sorts downwards.
  const order = orders[poolOrders.find((name) => name === sent.sort_field) ?? 'time']
  const direction = sent.sort_order === 'asc' ? 'ASC' : 'DESC'
  const wish = { pageNo: sent.page, pageSize: sent.limit }
  // The id decides between equal values, so that rows don't change places from one page to the
  // next.
  const { records, total } = customers
    .of(caller)
    .page<Offered>(wish, `${offered} ORDER BY ${order} ${direction}, id DESC`)
  return { list: records.map(poolRow), total }
}

endpoint('POST /qelapi/circle/publicSeaV2', { for: 'user' }, pool)
endpoint('POST /qelapi/circle/publicSea', { for: 'user' }, pool)
