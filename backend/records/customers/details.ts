/*
 * Answers the customer page of a partner, opens a sealed phone number and keeps the tags that sort
 * customers. Whatever concerns one customer first goes through `customerOf` with the caller, and
 * the id of the row it answers is what later queries use. The page is put together from the
 * customer's own row, sums over their orders, the subsidy for their steps, their visits and their
 * tags. Money stays in whole cents until the answer is built.
 */
import {
  stepStates,
  type Customer,
  type CustomerStep,
  type CustomerTag,
  type HealthNote,
} from '../../../contract/customers/customers'
import type { Caller } from '../../core/caller'
import { yuan } from '../../core/cents'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { text } from '../../core/read'
import { refuse } from '../../core/refuse'
import { schema } from '../../core/schema'
import { unseal } from '../../core/secrets'
import { orderCounts } from './shopOrders'
import { monthSpan } from '../partners/months'
import { canEarn, outcomeOf } from '../partners/subsidy'
import { customerOf, type CustomerRecord } from './customers'

/** What customers are sorted by. A tag that is no longer offered stays with those who have it. */
schema('customerTags', [
  `CREATE TABLE customer_tags (
    id TEXT PRIMARY KEY,
    name TEXT NOT NULL,
    info TEXT NOT NULL,
    offered INTEGER NOT NULL DEFAULT 1
  ) STRICT;
  CREATE INDEX customer_tags_offered ON customer_tags (offered, id);
  CREATE TABLE customer_tagged (
    customer_id TEXT NOT NULL REFERENCES customers (id) ON DELETE CASCADE,
    tag_id TEXT NOT NULL REFERENCES customer_tags (id) ON DELETE CASCADE,
    place INTEGER NOT NULL,
    PRIMARY KEY (customer_id, tag_id)
  ) STRICT, WITHOUT ROWID`,
])

/**
 * `place` is the position at which the tag was chosen, so the order survives saving. There is no
 * filter on `offered`, which is how a withdrawn tag still shows.
 */
const tagsOf = (customerId: string) =>
  db.all<{ id: string; name: string }>(
    'SELECT id, name FROM customer_tagged JOIN customer_tags ON id = tag_id WHERE customer_id = ? ORDER BY place',
    customerId,
  )

/** What their orders come to. */
function tradeOf(customerId: string) {
  // Both queries share this condition, so the totals and the latest order speak of the same
  // orders.
  const counted = `customer_id = ? AND ${orderCounts}`
  // An aggregate without GROUP BY answers one row even when no order counts, hence the `!`. In
  // that case sum and max are NULL, and coalesce makes them 0.
  const { count, cents, most } = db.one<{ count: number; cents: number; most: number }>(
    `SELECT count(*) AS count, coalesce(sum(receivable_cents), 0) AS cents, coalesce(max(receivable_cents), 0) AS most
     FROM customer_orders WHERE ${counted}`,
    customerId,
  )!
  const last = db.one<{ trade_time: string; order_goods: string }>(
    `SELECT trade_time, order_goods FROM customer_orders WHERE ${counted} ORDER BY trade_time DESC LIMIT 1`,
    customerId,
  )
  return {
    order_number: count,
    total_amount: yuan(cents),
    max_order_price: yuan(most),
    new_trade_time: last?.trade_time ?? '',
    new_order_goods: last?.order_goods ?? '',
  }
}

/**
 * What a partner has been paid for a customer, and what steps can still bring. A step that was taken before they had
 * them, or in a month that wasn't paid, brings nothing.
 */
function subsidyOf(partner: Caller, { id, joined_time }: CustomerRecord) {
  // The two extra columns serve the sums below and are taken out again before the steps are told.
  const steps = db.all<CustomerStep & { subsidy_cents: number; completion_time: string | null }>(
    `SELECT subsidy_dimension_id_name, description, completion_status, subsidy_cents, completion_time
     FROM customer_steps WHERE customer_id = ? ORDER BY id`,
    id,
  )
  const isTaken = ({ completion_status }: (typeof steps)[number]) => completion_status === stepStates.done
  // Times are compared as text, so both must be written in the same sortable form. With
  // `joined_time` on 10 March, a step completed on 5 March brings nothing even if March was paid;
  // one completed at the very moment of joining counts. The first seven characters name the month,
  // as in 2026-03.
  const isPaid = ({ completion_time: time }: (typeof steps)[number]) =>
    !!time && time >= joined_time && outcomeOf(partner, monthSpan(time.slice(0, 7))) === 'paid'
  const sum = (some: typeof steps) => yuan(some.reduce((cents, { subsidy_cents }) => cents + subsidy_cents, 0))
  // A step that is taken but unpaid is in neither sum. Take steps of 500, 300 and 200 cents: the
  // first paid, the second taken before the partner had the customer, the third open. Completed
  // comes to 500 cents, unfinished to 200, and the records still list three. If the partner can't
  // earn at the end of the current month, unfinished is 0.
  return {
    customer_subsidy_completed: sum(steps.filter((step) => isTaken(step) && isPaid(step))),
    customer_subsidy_unfinished: sum(canEarn(partner, monthSpan().to) ? steps.filter((step) => !isTaken(step)) : []),
    customer_subsidy_records: steps.map(({ subsidy_cents: _, completion_time: _time, ...step }) => step),
  }
}

/** Columns that are for the server alone. */
function told({
  partner_id: _partner,
  standing: _standing,
  revert_time: _revert,
  back_time: _back,
  contact_of: _formerPartner,
  contact_time: _formerContact,
  joined_time: _joined,
  sign_time: _signed,
  invited_by: _inviter,
  phone_mark: _mark,
  due_time: _due,
  recharge_cents,
  red_envelope_cents,
  withdrawn_cents,
  zero_purchases,
  health,
  ...customer
}: CustomerRecord) {
  const withdrawn = yuan(withdrawn_cents)
  // Whatever isn't named in the parameters above goes out with `...customer`, so a new column of
  // the table reaches the app unless it is listed there.
  return {
    ...customer,
    health: JSON.parse(health) as HealthNote[],
    recharge_balance: yuan(recharge_cents),
    red_envelope_amount: yuan(red_envelope_cents),
    withdrawal_amount: withdrawn,
    total_withdrawal: withdrawn,
    zero_join_count: zero_purchases,
    zero_purchase_times: zero_purchases,
  }
}

function detailsOf(caller: Caller, id: unknown): Customer {
  const customer = customerOf(caller, id)
  const tags = tagsOf(customer.id)
  // Where parts share a field, the later one wins.
  return {
    ...told(customer),
    ...tradeOf(customer.id),
    ...subsidyOf(caller, customer),
    HFnum: db.one<{ count: number }>(
      'SELECT count(*) AS count FROM customer_visits WHERE customer_id = ?',
      customer.id,
    )!.count,
    customer_tags: tags.map(({ name }) => name).join(','),
    tagsList: tags.map((tag) => tag.id),
  }
}

endpoint('GET /tarvoPartner/public/erpcustomer/customerInformationDetails', { for: 'user' }, (caller, sent) =>
  detailsOf(caller, sent.id),
)

/** A sealed number is opened only together with the customer whose it is, and only for their partner. */
endpoint('GET /tarvoPartner/public/erpcustomer/phone/decrypt', { for: 'user', most: 60 }, (caller, sent) => {
  const customer = customerOf(caller, sent.dataId)
  // The number is compared in its sealed form and opened afterwards. A customer without a number,
  // such as one who closed the account, is refused before anything is compared.
  if (!customer.phone || text(sent.phone) !== customer.phone) refuse('该号码不属于这位客户。', 400)
  return unseal(customer.phone)
})

endpoint('GET /tarvoPartner/public/assetsAnalysis/getCustomerLabel', { for: 'user' }, () =>
  db.all<CustomerTag>(
    'SELECT id, name, info FROM customer_tags WHERE offered = 1 ORDER BY id -- reads all: only staff offer some',
  ),
)

/** The names come from the catalogue, whatever the phone still knows of it. */
endpoint(
  'POST /tarvoPartner/public/assetsAnalysis/updateCustomerLabel',
  { for: 'user', long: { tagsIds: 4000, customer_tags: 4000 } },
  (caller, sent) => {
    const { id } = customerOf(caller, sent.id)
    // Has to be read before the DELETE below, as it is what lets a customer keep a tag that is no
    // longer offered.
    const had = new Set(tagsOf(id).map((tag) => tag.id))
    // A tag sent twice would break the primary key. `3,1,3,` becomes 3 and 1, at places 0 and 1;
    // an empty list takes away every tag.
    const chosen = [...new Set(text(sent.tagsIds).split(',').filter(Boolean))]
    const offered = (tag: string) => db.one('SELECT 1 FROM customer_tags WHERE id = ? AND offered = 1', tag)
    // Checked before anything is deleted, so a refusal leaves the old tags in place.
    if (!chosen.every((tag) => had.has(tag) || offered(tag))) refuse('有标签已停用，请重新选择。', 400)
    db.run('DELETE FROM customer_tagged WHERE customer_id = ?', id)
    chosen.forEach((tag_id, place) => db.insert('customer_tagged', { customer_id: id, tag_id, place }))
    return null
  },
)
