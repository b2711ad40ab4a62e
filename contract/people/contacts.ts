import type { Endpoint, Nothing } from '../envelope'

/** A user's account on a platform for videos and notes. */
export interface MediaAccount {
  /** 1 抖音, 2 视频号, 3 小红书, 4 快手, 5 微信. */
  platform: number
}

/** The person of the platform who looks after a user. */
export interface HrContact {
  /** Whether the user has one. */
  haveHr: boolean
  wechat_number: string
  wechat_qr_code: string
  mobile_phone: string
}

export interface ContactsApi {
  /** The accounts that the user has bound. */
  'GET /mine/find/media': Endpoint<Nothing, MediaAccount[]>
  'GET /wxmini/user/public/getHr': Endpoint<{ userId: string; type: 'search' | 'bind' }, HrContact>
}

declare module '../envelope' {
  interface Api extends ContactsApi {}
}
