import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { needed, text } from '../../core/read'
import { addressesOf } from '../files/addresses'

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
