import type { StoreInfo } from '../../../contract/stores/store'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { needed, text } from '../../core/read'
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

const columns = [
  'store_avatar',
  'store_name',
  'brief_introduction',
  'personal_wechat_qr_code',
] satisfies (keyof StoreInfo)[]

endpoint(
  'GET /wxdistribution/getStoreInfo',
  { for: 'user' },
  ({ id }) => db.one<StoreInfo>(`SELECT id, ${columns.join(', ')} FROM stores WHERE user_id = ?`, id) ?? null,
)

/** Everybody reads it in the rankings. */
const longestName = 30

/** How a store presents itself. The page shows why something isn't taken, hence the code. */
endpoint('POST /wxdistribution/editStoreName', { for: 'user' }, (caller, sent) => {
  const store = db.one<{ id: string }>('SELECT id FROM stores WHERE id = ? AND user_id = ?', text(sent.id), caller.id)
  const { id } = store ?? refuse('没有找到您的店铺。', 400)
  const store_name = needed(sent.store_name, '请输入店铺名称', 400)
  if (store_name.length > longestName) refuse(`店铺名称最多${longestName}个字`, 400)
  db.update('stores', id, {
    store_name,
    store_avatar: addressesOf(sent.store_avatar, 1).join(),
    personal_wechat_qr_code: addressesOf(sent.personal_wechat_qr_code, 1).join(),
  })
  return '保存成功'
})

/** Its name and picture stand in rankings that everybody reads. */
whenClosing(({ id }) => void db.run('DELETE FROM stores WHERE user_id = ?', id))

table('XCXFXDPGL', {
  table: 'stores',
  columns,
  owner: ({ id }) => ({ user_id: id }),
  edit: ['personal_wechat_qr_code'],
  check: ({ personal_wechat_qr_code: picture }) => ({ personal_wechat_qr_code: addressesOf(picture, 1).join() }),
})
