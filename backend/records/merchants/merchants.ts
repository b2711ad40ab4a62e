import type { Merchant } from '../../../contract/merchants'
import { yuan } from '../../core/cents'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { holdings } from '../../core/ledger'
import { schema } from '../../core/schema'
import { unseal } from '../../core/secrets'
import { settledBy } from '../../core/taskMoney'

/** Who publishes tasks, as a person or a company. The record's id is its user's; `id_number` is kept sealed. */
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
])

type Row = Omit<Merchant, 'available_amount' | 'amount_to_be_settled' | 'settlement_amount' | 'unused_gift_money'>

/** The record with what the merchant's account holds. */
endpoint('POST /task/merchant/info', { for: 'user' }, ({ id }) => {
  const row = db.one<Row>('SELECT * FROM merchants WHERE id = ?', id) ?? refuse('未入驻任务商家中心')
  const { available, frozen, gift } = holdings('funds', id)
  return {
    ...row,
    state: `${row.state}`,
    id_number: unseal(row.id_number),
    available_amount: yuan(available),
    amount_to_be_settled: yuan(frozen),
    settlement_amount: yuan(settledBy('owner_id', id)),
    unused_gift_money: yuan(gift),
  }
})
