import type { Arrival } from '@contract/pageParameters'
import { encryptText } from '@/common/service/encryptText'
import { $http, getStoredUserInfo } from '@/services'
import { readStaff } from '@/store/staff'

/** Somebody's account at WeChat or Apple that belongs to no account here yet. */
export interface OutsideAccount {
  id: string
  name: string
  /** The field of an account that holds ids of this kind. */
  field: 'third_party_code' | 'alternate_field_one'
}

export function outsideAccountOf({ type, openid, realname = '' }: Arrival): OutsideAccount | undefined {
  if (!openid) return undefined
  return { id: openid, name: realname, field: type === 'oneclick_apple' ? 'alternate_field_one' : 'third_party_code' }
}

/** From now on the user who has just signed in can do so with this account too. */
export async function bindOutsideAccount({ id, name, field }: OutsideAccount) {
  const bound = await $http.get('/sys/user/saveThirdPartyCode', {
    thirdPartyCode: await encryptText(id),
    thirdFieldName: await encryptText(field),
  })
  if (!bound.success) return
  if (field === 'third_party_code' && name) {
    const { staffId = '' } = getStoredUserInfo()
    const names = { wechat_account_name: name, name, wechat_openid: id }
    await $http.post('/application/edit', { code: 'STAFF', id: staffId, ...names })
  }
  await readStaff()
}
