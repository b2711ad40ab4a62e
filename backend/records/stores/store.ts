import { existsSync, statSync } from 'node:fs'
import { longestStoreName } from '../../../contract/stores/desk'
import type { StoreInfo } from '../../../contract/stores/store'
import { beside } from '../../core/beside'
import type { Caller } from '../../core/caller'
import { db } from '../../core/database'
import { checkRate, endpoint, refuse } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { needed, text } from '../../core/read'
import { schema } from '../../core/schema'
import { setting } from '../../core/setting'
import { addressesOf } from '../files/addresses'
import { placeOf, wantedFile } from '../files/fileHost'
import { table } from '../forms/tables'
import { isPartner } from '../partners/accounts'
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
  // Whoever may sell has one, and whoever is a member may sell.
  `UPDATE staff SET wx_distribution_flag = 1, is_talent_investment_flag = 1
     WHERE wx_distribution_flag = 1 OR is_talent_investment_flag = 1 OR boss_membership_expiration_date IS NOT NULL;
  INSERT OR IGNORE INTO stores (id, user_id, store_name, store_avatar)
    SELECT users.id, users.id, substr(staff.name, 1, 20) || '的小店', staff.photo
    FROM users JOIN staff ON staff.id = staff_id WHERE wx_distribution_flag = 1`,
])

const columns = [
  'store_avatar',
  'store_name',
  'brief_introduction',
  'personal_wechat_qr_code',
] satisfies (keyof StoreInfo)[]

/** Begins one under the owner's name and picture, which they can change. */
export const openStore = (userId: string) =>
  void db.run(
    `INSERT OR IGNORE INTO stores (id, user_id, store_name, store_avatar)
     SELECT ?, users.id, substr(staff.name, 1, 20) || '的小店', staff.photo
     FROM users JOIN staff ON staff.id = staff_id WHERE users.id = ?`,
    newId(),
    userId,
  )

/** Partners have the record for their contact code, and a store once they may sell. */
endpoint('GET /wxdistribution/getStoreInfo', { for: 'user' }, (caller) => {
  if (isPartner(caller)) openStore(caller.id)
  return db.one<StoreInfo>(`SELECT id, ${columns.join(', ')} FROM stores WHERE user_id = ?`, caller.id) ?? null
})

const codePrefixes = setting('CONTACT_CODE_PREFIXES', 'https://u.wechat.com/,https://work.weixin.qq.com/').split(',')

/** Customers scan it on posters, so only a picture with a contact's own code is taken. */
async function needContactCode({ personal_wechat_qr_code: sent }: Record<string, unknown>, { id }: Caller) {
  const picture = text(sent)
  if (!picture || db.one('SELECT 1 FROM stores WHERE user_id = ? AND personal_wechat_qr_code = ?', id, picture)) return
  // Large pictures take long to read, and everybody's photos wait behind them.
  checkRate('contactCode', 10, id)
  const file = placeOf(wantedFile(/(?:^|\/)(upFiles\/.+)$/.exec(picture)?.[1] ?? '').path)
  const code = existsSync(file) && statSync(file).isFile() ? await beside(id, 'codeText', file) : ''
  if (!codePrefixes.some((prefix) => code.startsWith(prefix)))
    refuse('请上传您的企业微信二维码。还不是合伙人的，可以上传个人微信二维码。', 400)
}

/** How a store presents itself. The page shows why something isn't taken, hence the code. */
const prepare = (caller: Caller, sent: Record<string, unknown>) => needContactCode(sent, caller)
endpoint(
  'POST /wxdistribution/editStoreName',
  { for: 'user', long: { store_name: longestStoreName }, prepare },
  (caller, sent) => {
    const store = db.one<StoreInfo>('SELECT * FROM stores WHERE id = ? AND user_id = ?', text(sent.id), caller.id)
    const { id, ...stored } = store ?? refuse('没有找到您的店铺。', 400)
    const written = { ...stored, ...sent }
    const store_name = needed(written.store_name, '请输入店铺名称', 400)
    if (store_name.length > longestStoreName) refuse(`店铺名称最多${longestStoreName}个字`, 400)
    const picture = (field: 'store_avatar' | 'personal_wechat_qr_code') =>
      addressesOf(written[field], 1, stored[field], 400).join()
    db.update('stores', id, {
      store_name,
      store_avatar: picture('store_avatar'),
      personal_wechat_qr_code: picture('personal_wechat_qr_code'),
    })
    return '保存成功'
  },
)

/** Its name and picture stand in rankings that everybody reads. */
whenClosing(({ id }) => void db.run('DELETE FROM stores WHERE user_id = ?', id))

table('XCXFXDPGL', {
  table: 'stores',
  columns,
  owner: ({ id }) => ({ user_id: id }),
  edit: ['personal_wechat_qr_code'],
  prepare: needContactCode,
  check: ({ personal_wechat_qr_code: picture }) => ({ personal_wechat_qr_code: addressesOf(picture, 1).join() }),
})
