/*
 * Lets a user keep at most one store, read and written by its owner. UNIQUE on user_id makes the
 * caller's id enough to find the row, both for the endpoint and when an account closes.
 */
import type { StoreInfo } from '../../../contract/partners/stores'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { schema } from '../../core/schema'
import { addressesOf } from '../files/addresses'
import { table } from '../forms/tables'
import { whenClosing } from '../people/closing'

/** The stores that partners have in the WeChat mini program. */
schema('stores', [
  `CREATE TABLE stores (
    id TEXT PRIMARY KEY,
    user_id TEXT NOT NULL UNIQUE REFERENCES users (id) ON DELETE CASCADE,
    store_avatar TEXT NOT NULL DEFAULT '',
    store_name TEXT NOT NULL DEFAULT '',
    brief_introduction TEXT NOT NULL DEFAULT '',
    personal_wechat_qr_code TEXT NOT NULL DEFAULT ''
  ) STRICT`,
])

/**
 * These names go into the SELECT as they stand, so each must also be a column of the table;
 * satisfies checks them against StoreInfo alone.
 */
const columns = ['store_avatar', 'store_name', 'brief_introduction', 'personal_wechat_qr_code'] satisfies (keyof StoreInfo)[]

// A user who has no store yet gets null, not an error.
endpoint('GET /wxdistribution/getStoreInfo', { for: 'user' }, ({ id }) =>
  db.one<StoreInfo>(`SELECT id, ${columns.join(', ')} FROM stores WHERE user_id = ?`, id) ?? null,
)

/** Its name and picture stand in rankings that everybody reads. */
whenClosing(({ id }) => void db.run('DELETE FROM stores WHERE user_id = ?', id))

table('XCXFXDPGL', {
  table: 'stores',
  columns,
  owner: ({ id }) => ({ user_id: id }),
  edit: ['personal_wechat_qr_code'],
  check: ({ personal_wechat_qr_code: picture }) => ({ personal_wechat_qr_code: addressesOf(picture, 1).join() }),
})
