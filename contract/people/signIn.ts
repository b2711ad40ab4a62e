import type { StaffInfo } from './account'
import type { Endpoint, Nothing } from '../envelope'

/** Begins what somebody is told who registers a number that has an account. The app goes on to sign them in. */
export const isRegistered = '手机号已经注册'
/** Begin what somebody is told whose invitation code leads to nobody. The app needs none of whoever came by a link. */
export const deadCodes = { unknown: '邀请码不存在', ended: '邀请码已失效' }

export interface ConfigEntry {
  config_key: string
  config_value: string
}

/** What people ask for on their way into the app, most of it before they are signed in. */
export interface SignInApi {
  /** Whether the number may be used here at all, with an account or without one. */
  'GET /user/public/regist/phone/verify': Endpoint<{ phone: string }, null>
  /** Tests a registration code without using it up: the sign-in that follows carries the same one. */
  'POST /user/public/check/phone': Endpoint<{ phone: string; captcha: string }, null>
  /** A name for somebody who has given none. */
  'POST /user/public/find/nickname': Endpoint<Nothing, string>
  /** Refuses a code that nobody has. No code at all is accepted. */
  'GET /user/public/isExistenceInvitationCode': Endpoint<{ invitationCode: string }, null>
  /** Notes who has invited the caller. */
  'GET /user/createInvitationCode': Endpoint<{ id: string; invitationCode: string }, StaffInfo>
  /** Binds an account at WeChat ("third_party_code") or Apple ("alternate_field_one"); both fields are enciphered. */
  'GET /sys/user/saveThirdPartyCode': Endpoint<{ thirdPartyCode: string; thirdFieldName: string }, null>
  /** "is_using", "start_date" and "end_date": when newcomers need an invitation code. */
  'GET /global/public/item/config': Endpoint<Nothing, ConfigEntry[]>
}

declare module '../envelope' {
  interface Api extends SignInApi {}
}
