import { decipher } from '../../../contract/cipher'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { text } from '../../core/read'
import { needConfirmation, useConfirmation } from './confirmations'
import { changePayees } from './samePerson'
import { encryptionString } from '../system/settings'
import type { User } from './users'

/** Accounts at WeChat and Apple, with which a user signs in once they are bound. */
export const wechat = { provider: 'weixin', column: 'third_party_code', name: '微信' } as const
export const apple = { provider: 'apple', column: 'apple_id', name: 'Apple' } as const
type Kind = typeof wechat | typeof apple

const userWith = ({ column }: Kind, id: string) => db.one<User>(`SELECT * FROM users WHERE ${column} = ?`, id)

/** Nobody bound yet is no failure: the app then goes on to register, and the confirmation is still good. */
export function userByOutsideAccount(phone: string, kind: Kind, id: string) {
  needConfirmation(phone, kind.provider, id)
  const user = userWith(kind, id) ?? refuse(`该${kind.name}账号尚未绑定。`, 400)
  useConfirmation(phone, kind.provider, id)
  return user
}

export function bindOutsideAccount(user: { id: string; staffId: string }, phone: string, kind: Kind, id: string) {
  const holder = userWith(kind, id)
  if (holder && holder.id !== user.id) refuse(`该${kind.name}账号已绑定其他用户，请换一个账号。`)
  const { name } = useConfirmation(phone, kind.provider, id)
  db.update('users', user.id, { [kind.column]: id })
  if (kind !== wechat) return
  changePayees(user, () => db.update('staff', user.staffId, { wechat_openid: id, wechat_account_name: name }))
}

/** The names by which the app knows the two kinds. */
const kindByField = (field?: string) => ({ third_party_code: wechat, alternate_field_one: apple })[field ?? '']

endpoint('GET /sys/user/saveThirdPartyCode', { for: 'user', long: { thirdPartyCode: 500 } }, (caller, sent, phone) => {
  const [id, field] = [sent.thirdPartyCode, sent.thirdFieldName].map((given) => decipher(text(given), encryptionString))
  bindOutsideAccount(
    caller,
    phone,
    kindByField(field) ?? refuse('不支持绑定这种账号。'),
    id || refuse('授权已失效，请重新授权。'),
  )
  return null
})
