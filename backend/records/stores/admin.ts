import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { needed, text } from '../../core/read'
import { addressesOf } from '../files/addresses'

/** How a store presents itself. The page shows why something isn't taken, hence the code. */
endpoint('POST /wxdistribution/editStoreName', { for: 'user' }, (caller, sent) => {
  const store = db.one<{ id: string }>('SELECT id FROM stores WHERE id = ? AND user_id = ?', text(sent.id), caller.id)
  const { id } = store ?? refuse('没有找到您的店铺。', 400)
  db.update('stores', id, {
    store_name: needed(sent.store_name, '请输入店铺名称', 400),
    store_avatar: addressesOf(sent.store_avatar, 1).join(),
    personal_wechat_qr_code: addressesOf(sent.personal_wechat_qr_code, 1).join(),
  })
  return '保存成功'
})
