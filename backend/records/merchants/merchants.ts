import {
  entryStates,
  statesToAudit,
  type Merchant,
  type MerchantCard,
  type EntryState,
} from '../../../contract/merchants'
import { yuan } from '../../core/cents'
import { now } from '../../core/clock'
import { db, type Value } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { holdings } from '../../core/ledger'
import { text } from '../../core/read'
import { schema } from '../../core/schema'
import { fingerprint, seal, unseal } from '../../core/secrets'
import { settledBy } from '../../core/taskMoney'
import { bannedUntil } from '../people/bans'
import { followedBy, followersOf } from '../people/relations'
import { isMemberNow } from '../people/staff'
import { ratesOf } from './rates'

/**
 * Who publishes tasks, as a person or a company. The record's id is its user's; `id_number` is kept sealed, and
 * its fingerprint tells whether somebody else has the same one.
 */
schema('merchants', [
  `CREATE TABLE merchants (
    id TEXT PRIMARY KEY REFERENCES users (id) ON DELETE CASCADE,
    create_time TEXT NOT NULL,
    entry_type INTEGER NOT NULL CHECK (entry_type IN (0, 1)),
    state INTEGER NOT NULL DEFAULT 0,
    tmp_state TEXT NOT NULL DEFAULT '',
    remark TEXT NOT NULL DEFAULT '',
    name TEXT NOT NULL DEFAULT '',
    contact_number TEXT NOT NULL DEFAULT '',
    company_address TEXT NOT NULL DEFAULT '',
    id_number TEXT NOT NULL DEFAULT '',
    id_number_front_url TEXT NOT NULL DEFAULT '',
    id_number_contrary_url TEXT NOT NULL DEFAULT '',
    linkman TEXT NOT NULL DEFAULT '',
    linkman_phone TEXT NOT NULL DEFAULT '',
    company_name TEXT NOT NULL DEFAULT '',
    unified_social_credit_code TEXT NOT NULL DEFAULT '',
    business_license_url TEXT NOT NULL DEFAULT '',
    merchant_nickname TEXT NOT NULL DEFAULT '',
    avatar_url TEXT NOT NULL DEFAULT '',
    brief_introduction TEXT NOT NULL DEFAULT '',
    payment_time TEXT,
    customer_service_id TEXT NOT NULL DEFAULT '',
    is_it_a_member INTEGER NOT NULL DEFAULT 0,
    end_time TEXT,
    sealing_state INTEGER NOT NULL DEFAULT 0,
    end_time_sealing TEXT,
    positive_review_rate TEXT NOT NULL DEFAULT '0.00',
    settlement_rate TEXT NOT NULL DEFAULT '0.00',
    fans INTEGER NOT NULL DEFAULT 0,
    attention INTEGER NOT NULL DEFAULT 0,
    user_level INTEGER NOT NULL DEFAULT 1
  ) STRICT`,
  `ALTER TABLE merchants ADD COLUMN is_fee_due INTEGER NOT NULL DEFAULT 0;
  ALTER TABLE merchants ADD COLUMN version INTEGER NOT NULL DEFAULT 1;
  ALTER TABLE merchants ADD COLUMN id_number_print TEXT;
  ALTER TABLE merchants ADD COLUMN shown_name TEXT;
  ALTER TABLE merchants ADD COLUMN shown_avatar_url TEXT;
  CREATE INDEX merchants_by_id_number ON merchants (id_number_print);
  CREATE INDEX merchants_by_state ON merchants (state, is_fee_due)`,
  // Whoever was approved before there was anything to show keeps being seen.
  `UPDATE merchants SET shown_name = coalesce(nullif(merchant_nickname, ''), name), shown_avatar_url = avatar_url
   WHERE state = 2 AND shown_name IS NULL`,
  // Bans have a record of their own.
  'ALTER TABLE merchants DROP COLUMN sealing_state; ALTER TABLE merchants DROP COLUMN end_time_sealing',
  // What others think of them, and how many these are, is counted.
  `ALTER TABLE merchants DROP COLUMN positive_review_rate; ALTER TABLE merchants DROP COLUMN settlement_rate;
  ALTER TABLE merchants DROP COLUMN fans; ALTER TABLE merchants DROP COLUMN attention`,
  'ALTER TABLE merchants DROP COLUMN user_level',
])
schema('2026-12-24 16:15 merchants', [
  `ALTER TABLE merchants ADD COLUMN approved_number_print TEXT;
  UPDATE merchants SET approved_number_print = id_number_print WHERE shown_name IS NOT NULL;
  CREATE INDEX merchants_by_approved_number ON merchants (approved_number_print)`,
])
// Of a change that waits or was refused, the name that others see tells what was approved before.
schema('2026-12-25 13:29 merchants', [
  `ALTER TABLE merchants ADD COLUMN shown_entry_type INTEGER;
  UPDATE merchants SET shown_entry_type = CASE
      WHEN state = 2 THEN entry_type WHEN shown_name = company_name THEN 1 WHEN shown_name = name THEN 0 ELSE entry_type END
    WHERE shown_name IS NOT NULL`,
])

type Money = 'available_amount' | 'amount_to_be_settled' | 'settlement_amount' | 'unused_gift_money' | 'debt'
type Regard = 'positive_review_rate' | 'settlement_rate' | 'fans' | 'attention' | 'user_level'

/** A merchant as it is stored. What begins with `shown` or `approved` is what staff have approved last. */
export interface MerchantRow extends Omit<Merchant, Money | Regard | 'state' | 'sealing_state' | 'end_time_sealing'> {
  state: EntryState
  id_number_print: string | null
  approved_number_print: string | null
  shown_name: string | null
  shown_avatar_url: string | null
  shown_entry_type: number | null
}

/** Somebody whom staff have approved, without the way there. */
export const addMerchant = ({ id_number = '', ...merchant }: Record<string, Value> & { id_number?: string }) =>
  db.insert('merchants', {
    state: entryStates.approved,
    create_time: now(),
    id_number: seal(id_number),
    id_number_print: fingerprint(id_number),
    approved_number_print: id_number ? fingerprint(id_number) : null,
    shown_name: merchant.merchant_nickname ?? null,
    shown_avatar_url: merchant.avatar_url ?? null,
    shown_entry_type: merchant.entry_type ?? null,
    ...merchant,
  })

/** Who is called about the merchant: most companies name a person, and no phone of their own. */
export const phoneToCall = `iif(contact_number = '', linkman_phone, contact_number)`

export const merchantRow = (id: string) => db.one<MerchantRow>('SELECT * FROM merchants WHERE id = ?', id)

/** Whoever changes their papers or applies waits for the audit once the fee is paid. */
export const isToAudit = `state IN (${statesToAudit.join()}) AND NOT is_fee_due /* reads few: who waits */`

export const isMember = (id: string) =>
  !!db.one(`SELECT 1 FROM merchants WHERE id = ? AND ${isMemberNow('merchants')}`, id)

/** What a merchant is to others; "0.00" says that nobody has an opinion yet. Members are of the first level. */
function regardOf(id: string): Pick<Merchant, Regard> {
  const { good, settled } = ratesOf(id)
  return {
    fans: followersOf(id),
    attention: followedBy(id),
    user_level: Number(isMember(id)),
    positive_review_rate: (good ?? 0).toFixed(2),
    settlement_rate: (settled ?? 0).toFixed(2),
  }
}

const noMerchant = '未入驻任务商家中心'

/** The whole record, for its owner and for those who audit it. */
export function merchantRecord(id: string): Merchant {
  const {
    id_number_print: _print,
    approved_number_print: _approved,
    shown_name: _name,
    shown_avatar_url: _picture,
    shown_entry_type: _kind,
    ...row
  } = merchantRow(id) ?? refuse(noMerchant)
  const { available, frozen, gift, debt } = holdings('funds', id)
  const barredUntil = bannedUntil(id, 'publishing')
  return {
    ...row,
    sealing_state: barredUntil ? 1 : 0,
    end_time_sealing: barredUntil ?? null,
    ...regardOf(id),
    id_number: unseal(row.id_number),
    available_amount: yuan(available),
    amount_to_be_settled: yuan(frozen),
    settlement_amount: yuan(settledBy('owner_id', id)),
    unused_gift_money: yuan(gift),
    debt: yuan(debt),
  }
}

/** What others see. While staff look at a change, it is what they had approved before. */
export function merchantCard(id: string): MerchantCard {
  const merchant = db.one<Omit<MerchantCard, Regard>>(
    `SELECT id, shown_name AS name, coalesce(shown_avatar_url, '') AS avatar_url, shown_entry_type AS entry_type, is_it_a_member, end_time,
       brief_introduction
     FROM merchants WHERE id = ? AND shown_name IS NOT NULL`,
    id,
  )
  return { ...(merchant ?? refuse(noMerchant)), ...regardOf(id) }
}

endpoint('POST /task/merchant/info', { for: 'user' }, (caller, sent) => {
  const id = text(sent.id) || caller.id
  if (id !== caller.id) return merchantCard(id)
  const merchant = merchantRecord(id)
  return { ...merchant, state: `${merchant.state}` }
})

endpoint('POST /task/public/merchant/info', { for: 'everybody' }, (_caller, sent) => merchantCard(text(sent.id)))

endpoint('POST /task/getMerchantInfoById', { for: 'user' }, ({ id }) => (merchantRow(id) ? merchantRecord(id) : null))
