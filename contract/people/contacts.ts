import type { Endpoint } from '../envelope'

/** The person of the platform who looks after a user. */
export interface HrContact {
  /** Whether the user has one. */
  haveHr: boolean
  wechat_number: string
  wechat_qr_code: string
  mobile_phone: string
}

export interface ContactsApi {
  /** "search" only looks; "bind" gives the user somebody. */
  'GET /wxmini/user/public/getHr': Endpoint<{ userId: string; type: 'search' | 'bind' }, HrContact>
}

declare module '../envelope' {
  interface Api extends ContactsApi {}
}
