import { decipher } from '../../../contract/cipher'
import { messageKinds } from '../../../contract/messages'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { text } from '../../core/read'
import { notifyUser } from '../messages/notifications'
import { needConfirmation, useConfirmation } from './confirmations'
import { changePayees } from './samePerson'
import { encryptionString } from '../system/settings'
import { callerById, type User } from './users'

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

/** Somebody else who is signed in may have done it: from now on the account can be entered, or is paid out, by it. */
export const tellBound = (userId: string, service: string, name: string) =>
  notifyUser(userId, {
    kind: messageKinds.user,
    title: `您的账号绑定了${service}${name && `“${name}”`}`,
    content: '如果不是您本人绑定的，请马上设置新密码，绑定会随之解除。',
    button: ['设置新密码', 'setPassword'],
  })

/** Whoever else was signed in may have bound accounts of their own, and would come in and be paid by them for ever. */
export function unbindOutsideAccounts(userId: string) {
  const user = callerById(userId)!
  const bound = db.one<Record<'wechat' | 'apple' | 'alipay', number>>(
    `SELECT coalesce(third_party_code, wechat_openid, '') > '' AS wechat, coalesce(apple_id, '') > '' AS apple,
       coalesce(alipay_openid, '') > '' AS alipay FROM users JOIN staff ON staff.id = staff_id WHERE users.id = ?`,
    userId,
  )!
  const names = [bound.wechat && '微信', bound.apple && 'Apple', bound.alipay && '支付宝'].filter(Boolean).join('、')
  if (!names) return
  changePayees(user, () => {
    db.update('users', userId, { third_party_code: null, apple_id: null })
    const wechat = { wechat_openid: null, wechat_account_name: null }
    db.update('staff', user.staffId, { ...wechat, alipay_openid: null, alipay_account: null })
  })
  notifyUser(userId, {
    kind: messageKinds.user,
    title: `请重新绑定${names}`,
    content: `为保护您的账号，设置新密码或更换手机号后，原来绑定的${names}已解除，请重新绑定后使用。${bound.apple ? '下次用Apple登录时，按提示验证手机号即可绑定。' : ''}`,
    ...((bound.wechat || bound.alipay) && { door: ['去绑定', 'accountSecurityIndex'] }),
  })
}

export function bindOutsideAccount(user: { id: string; staffId: string }, phone: string, kind: Kind, id: string) {
  const holder = userWith(kind, id)
  if (holder && holder.id !== user.id) refuse(`该${kind.name}账号已绑定其他用户，请换一个账号。`)
  const { name } = useConfirmation(phone, kind.provider, id)
  db.update('users', user.id, { [kind.column]: id })
  if (!holder) tellBound(user.id, kind.name, name)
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
