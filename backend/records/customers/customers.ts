import {
  customerSigns as signs,
  customerSources,
  type CustomerBrief,
  type CustomerProfile,
  type CustomerRow,
} from '../../../contract/customers/customers'
import { maskPhone } from '../../../contract/numbers'
import type { Caller } from '../../core/caller'
import { now } from '../../core/clock'
import { db, type Value } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { owned } from '../../core/owned'
import { containing, text, whole } from '../../core/read'
import { refuse } from '../../core/refuse'
import { schema, sealedIn } from '../../core/schema'
import { fingerprint, seal } from '../../core/secrets'
import { needOpenAccount, partnerAccount } from '../partners/accounts'
import { isInTeamOf } from '../partners/divisions'
import { accountsOfPerson, isAmong } from '../people/samePerson'
import { callerById } from '../people/users'

/**
 * A partner's customers. Those of the pool have no partner; some of them are assigned to one for a time, who
 * may look after them until `revert_time`.
 */
schema('customers', [
  `CREATE TABLE customers (
    id TEXT PRIMARY KEY,
    partner_id TEXT REFERENCES users (id) ON DELETE SET NULL,
    standing TEXT NOT NULL DEFAULT 'kept' CHECK (standing IN ('pool', 'assigned', 'kept')),
    revert_time TEXT,
    /** Since when the partner has them, and since when they have their sign. */
    joined_time TEXT NOT NULL,
    sign_time TEXT NOT NULL,
    /** The customer who has brought them. */
    invited_by TEXT REFERENCES customers (id) ON DELETE SET NULL,
    platform_customer_id TEXT NOT NULL DEFAULT '',
    avatar TEXT NOT NULL DEFAULT '',
    name TEXT NOT NULL,
    phone TEXT NOT NULL DEFAULT '',
    phone_star TEXT NOT NULL DEFAULT '',
    phone_mark TEXT NOT NULL DEFAULT '',
    wechat_pass_time TEXT NOT NULL DEFAULT '',
    customer_network_name TEXT NOT NULL DEFAULT '',
    client_review_info TEXT NOT NULL DEFAULT '',
    platformName TEXT NOT NULL DEFAULT '',
    clue_sources_name TEXT NOT NULL DEFAULT '',
    create_time TEXT NOT NULL,
    sign INTEGER NOT NULL DEFAULT 11,
    customer_type TEXT NOT NULL DEFAULT '',
    customer_value_label_name TEXT NOT NULL DEFAULT '',
    level TEXT NOT NULL DEFAULT '',
    risk_level TEXT NOT NULL DEFAULT '',
    credit_score INTEGER,
    gender INTEGER,
    age TEXT NOT NULL DEFAULT '',
    birthday TEXT NOT NULL DEFAULT '',
    marriage TEXT NOT NULL DEFAULT '',
    do_you_have_children TEXT NOT NULL DEFAULT '',
    work TEXT NOT NULL DEFAULT '',
    province TEXT NOT NULL DEFAULT '',
    city TEXT NOT NULL DEFAULT '',
    district TEXT NOT NULL DEFAULT '',
    demand TEXT NOT NULL DEFAULT '',
    health TEXT NOT NULL DEFAULT '[]',
    next_visit_time TEXT NOT NULL DEFAULT '',
    recharge_cents INTEGER NOT NULL DEFAULT 0,
    red_envelope_cents INTEGER NOT NULL DEFAULT 0,
    withdrawn_cents INTEGER NOT NULL DEFAULT 0,
    zero_purchases INTEGER NOT NULL DEFAULT 0
  ) STRICT;
  CREATE INDEX customers_of_partner ON customers (partner_id, standing, create_time);
  CREATE INDEX customers_by_standing ON customers (standing, revert_time);
  CREATE INDEX customers_by_user ON customers (platform_customer_id);
  CREATE INDEX customers_brought ON customers (invited_by);

  CREATE TABLE customer_orders (
    id TEXT PRIMARY KEY,
    customer_id TEXT NOT NULL REFERENCES customers (id) ON DELETE CASCADE,
    platform_order_sn TEXT NOT NULL,
    order_status_name TEXT NOT NULL DEFAULT '已付款',
    trade_time TEXT NOT NULL DEFAULT '',
    order_goods TEXT NOT NULL,
    receivable_cents INTEGER NOT NULL,
    deposit_cents INTEGER NOT NULL DEFAULT 0,
    cod_cents INTEGER NOT NULL DEFAULT 0,
    deposit_payment_method_1_name TEXT NOT NULL DEFAULT '',
    receiver_name TEXT NOT NULL DEFAULT '',
    receiver_phone TEXT NOT NULL DEFAULT '',
    receiver_address TEXT NOT NULL DEFAULT '',
    seller_memo TEXT NOT NULL DEFAULT '',
    logistics_type_name TEXT NOT NULL DEFAULT '',
    logistics_sn TEXT NOT NULL DEFAULT '',
    pre_sale_servicer_id_name TEXT NOT NULL DEFAULT '',
    platform_facility_sn TEXT NOT NULL DEFAULT '',
    order_link TEXT NOT NULL DEFAULT '',
    link_expiration_time TEXT NOT NULL DEFAULT ''
  ) STRICT;
  CREATE INDEX customer_orders_of ON customer_orders (customer_id, trade_time);

  CREATE TABLE customer_steps (
    id TEXT PRIMARY KEY,
    customer_id TEXT NOT NULL REFERENCES customers (id) ON DELETE CASCADE,
    subsidy_dimension_id_name TEXT NOT NULL,
    description TEXT NOT NULL DEFAULT '',
    completion_status INTEGER NOT NULL DEFAULT 1,
    completion_time TEXT,
    subsidy_cents INTEGER NOT NULL DEFAULT 0
  ) STRICT;
  CREATE INDEX customer_steps_of ON customer_steps (customer_id, completion_status)`,
  'CREATE INDEX customers_by_phone ON customers (phone_mark)',
  // Whom partners had invited into the app began with nothing.
  `UPDATE customers SET level = 'Lv1', credit_score = coalesce(credit_score, 100), platformName = 'Tarvo商城', customer_type = '10' WHERE level = ''`,
  // With all that sums up the steps of a partner's thousands of customers.
  `CREATE INDEX customers_joined ON customers (partner_id, standing, joined_time, id);
  DROP INDEX customer_steps_of;
  CREATE INDEX customer_steps_of
    ON customer_steps (customer_id, completion_status, completion_time, subsidy_dimension_id_name, subsidy_cents)`,
])
sealedIn('customers', 'phone')
// Partners went on reading about people who had closed their account.
schema('2026-12-25 12:35 customers', [
  `DELETE FROM customer_addresses WHERE customer_id IN (
    SELECT customers.id FROM users JOIN customers ON platform_customer_id = users.id
    WHERE users.phone LIKE '已注销%' AND wechat_pass_time = ''
      AND NOT EXISTS (SELECT 1 FROM customer_orders WHERE customer_id = customers.id));
  UPDATE customers SET name = '已注销用户', customer_network_name = '', avatar = '', phone = '', phone_star = '',
    health = '[]', gender = NULL, age = '', birthday = '', marriage = '', do_you_have_children = '', work = '',
    province = '', city = '', district = '', demand = ''
    WHERE platform_customer_id IN (SELECT id FROM users WHERE phone LIKE '已注销%') AND wechat_pass_time = ''
      AND NOT EXISTS (SELECT 1 FROM customer_orders WHERE customer_id = customers.id)`,
])

export type Standing = 'pool' | 'assigned' | 'kept'

/** A customer as they are stored. */
export interface CustomerRecord extends CustomerProfile {
  partner_id: string | null
  standing: Standing
  revert_time: string | null
  /** When they went back to the pool the last time. */
  back_time: string | null
  /** The partner whose contact they were before that, and since when. */
  contact_of: string | null
  contact_time: string | null
  joined_time: string
  sign_time: string
  invited_by: string | null
  phone_mark: string
  /** When lost credit comes back. */
  due_time: string | null
  health: string
  recharge_cents: number
  red_envelope_cents: number
  withdrawn_cents: number
  zero_purchases: number
}

export const customers = owned<CustomerRecord>('customers', 'partner_id')

/** The caller's customer, or one who is assigned to them for now. */
export const customerOf = (caller: Caller, id: unknown, refusalCode = 400) =>
  customers.of(caller).get(id, '没有找到这位客户，可能已不由您跟进。', refusalCode)

/** The same, by the customer's own user in this app. Nothing for anybody else's. */
export const customerByUser = (caller: Caller, userId: unknown) =>
  text(userId)
    ? customers.of(caller).all('SELECT * FROM mine WHERE platform_customer_id = ?', text(userId))[0]
    : undefined

/** A number is stored sealed, masked, and with the mark by which a search finds it. */
export const phoneColumns = (phone: string): Record<string, Value> =>
  phone ? { phone: seal(phone), phone_star: maskPhone(phone), phone_mark: fingerprint(phone) } : {}

/** Of whoever has closed the account only the mark is left, so that nobody is paid for them again. */
export const canBeReached = "(phone <> '' OR phone_mark = '')"

/** Also by a number that somebody has registered with anew. Who has a partner comes first. */
export const customerOfUser = ({ id, phone }: { id: string; phone: string }) =>
  db.one<CustomerRecord>(
    `SELECT * FROM customers WHERE platform_customer_id = ?
     UNION SELECT * FROM customers WHERE phone_mark = ? ORDER BY partner_id DESC`,
    id,
    fingerprint(phone),
  )

/** Nobody looks after themselves: by which accounts, and marks of numbers, a customer is the person behind an account. */
export const selfOf = (userId: string) =>
  accountsOfPerson(userId).flatMap((id) => [id, fingerprint(callerById(id)!.phone)])
/** In a statement that gets their list as JSON. */
export const isSelf = isAmong('platform_customer_id', 'phone_mark')
export const isThemselves = (partnerId: string, account: string, phoneMark: string) =>
  selfOf(partnerId).some((one) => [account, phoneMark].includes(one))

export function addCustomer({ phone = '', ...customer }: Record<string, Value> & { name: string; phone?: string }) {
  const id = newId()
  const create_time = (customer.create_time as string | undefined) ?? now()
  const times = { create_time, joined_time: create_time, sign_time: create_time }
  db.insert('customers', { id, ...times, ...customer, ...phoneColumns(phone) })
  return (customer.id as string | undefined) ?? id
}

const rowColumns = 'id, avatar, name, wechat_pass_time, client_review_info, sign, create_time, clue_sources_name'

type Whose = Pick<Caller, 'id'>

interface Search {
  pageNo?: unknown
  pageSize?: unknown
  name?: unknown
  phone?: unknown
}

const ofUser = ({ id }: Whose) => customers.of({ id, staffId: '' })

/** One page of somebody's customers who fit, the newest first. */
function search(caller: Whose, sent: Search, where = 'true', ...values: Value[]) {
  const phone = text(sent.phone)
  return ofUser(caller).page<CustomerRow>(
    sent,
    `SELECT ${rowColumns} FROM mine
     WHERE standing = 'kept' AND ${where} AND name LIKE ? ESCAPE '\\' AND (? = '' OR phone_mark = ?)
     ORDER BY joined_time DESC, id DESC`,
    ...values,
    containing(sent.name),
    phone,
    fingerprint(phone),
  )
}

/** Whom somebody has invited become their customers with the partner account. Until then they are shown as friends. */
const friends = ({ id, staffId }: Caller, sent: Search) =>
  ofUser({ id }).page<CustomerRow>(
    sent,
    `SELECT ${rowColumns} FROM mine WHERE standing = 'kept'
     UNION ALL
     SELECT users.id, photo, realname, '', '通过我的邀请加入', ${signs.ordinary}, coalesce(invited_time, users.create_time), ?
     FROM staff JOIN users ON staff_id = staff.id
     WHERE director_id = ? AND director_id <> '' AND users.id NOT IN (SELECT platform_customer_id FROM mine)
     ORDER BY create_time DESC, id DESC`,
    customerSources.invited,
    staffId,
  )

const count = (caller: Caller, sign: number, since = '') =>
  customers
    .of(caller)
    .all<{ count: number }>(
      "SELECT count(*) AS count FROM mine WHERE standing = 'kept' AND sign = ? AND sign_time > ?",
      sign,
      since,
    )[0]!.count

endpoint('GET /tarvoPartner/public/getCircleCustomerList', { for: 'user' }, (caller, sent) => {
  if (text(sent.sign)) return search(caller, sent, 'sign = ?', whole(sent.sign))
  const list = partnerAccount(caller) ? search(caller, sent) : friends(caller, sent)
  if (sent.asterisk === undefined && sent.valueless === undefined) return list
  return {
    starMark: count(caller, signs.starred),
    worthless: count(caller, signs.worthless),
    asteriskCount: count(caller, signs.starred, text(sent.asterisk)),
    valuelessCount: count(caller, signs.worthless, text(sent.valueless)),
    list,
  }
})

endpoint('GET /tarvoPartner/public/getNewCircleFriends', { for: 'user' }, (caller, sent) => {
  const month = text(sent.month)
  return search(caller, sent, "(? = '' OR substr(joined_time, 1, 7) = ?)", month, month)
})

/** The user behind an id, who must be the caller or work under them. */
function ownOrLed(caller: Caller, id: string) {
  if ([caller.id, caller.staffId].includes(id)) return caller
  const other = db.one<{ id: string; staff_id: string }>(
    'SELECT id, staff_id FROM users WHERE id = ? OR staff_id = ?',
    id,
    id,
  )
  if (!other || !isInTeamOf(caller, other.staff_id)) return refuse('您只能查看自己和下级的客户。', 400)
  needOpenAccount(caller, 400, '查看下级的客户')
  return other
}

endpoint('GET /tarvoPartner/public/getSubordinateCustomer', { for: 'user' }, (caller, sent) => {
  const whose = ownOrLed(caller, text(sent.id))
  return search(whose, sent, whole(sent.subordinate) === 2 ? 'invited_by IS NOT NULL' : 'true')
})

endpoint('GET /tarvoPartner/public/getCircleCustomerInfo', { for: 'user' }, (caller, sent) => {
  customerOf(caller, sent.id)
  return customers
    .of(caller)
    .all<CustomerBrief>(`SELECT ${rowColumns}, platform_customer_id FROM mine WHERE id = ?`, text(sent.id))[0]!
})
