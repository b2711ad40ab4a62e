import type { Endpoint, Nothing } from '../envelope'
import type { Yuan } from '../money'
import type { StarAverage } from '../tasks/resumes'
import type { StaffInfo } from './account'
import type { Medal } from './relations'

/** A kind of work, and how often the user has done it. */
export interface PractisedWork {
  task_type: number
  task_type_name: string
  number: number
}

/** What a user has done in the app so far. */
export interface PersonalSummary {
  avatar: string
  realname: string
  cumulativeSavings: Yuan
  cumulativeIncome: Yuan
  register_time: string
  register_day: number
  total_order_number: number
  /** Finished work. */
  count: number
  evaluate_list: StarAverage[]
  task_list: PractisedWork[]
}

/** What a merchant has said about one piece of work. */
export interface WorkRating {
  id: string
  task_title: string
  /** Up to 5 stars. */
  rating: number
  avatar_url: string
  merchant_name: string
  medalList: Pick<Medal, 'icon'>[]
  type_info: string
  create_time: string
}

export interface RatingsOfKind {
  evaluate_list: StarAverage[]
  total_task_number: number
  task_list: WorkRating[]
}

/** How long users write about themselves. */
export const profileLimits = { name: 50, hobby: 50, wechat_number: 50 } as const
/** Where the name is one of many fields. */
export const longestShortName = 8

export interface PersonalApi {
  'POST /mine/user/info': Endpoint<Nothing, PersonalSummary>
  'POST /mine/complete/task/info': Endpoint<
    { page: number; page_size: number; task_type: number | string },
    RatingsOfKind
  >
  /** The name by which others know the user. */
  'POST /sys/user/appEdit': Endpoint<{ realname: string }, null>
  /** The user's name at WeChat, which becomes their name here too. */
  'POST /user/update_user_info': Endpoint<
    { id: string; code: 'STAFF'; wechat_account_name: string; name: string; is_pushed_zor: '0' },
    null
  >
  /** `type` 2 is Alipay. */
  'POST /user/unbind': Endpoint<{ userId: string; type: 2 }, null>
  'GET /user/bindInvitationCode': Endpoint<{ invitationCode: string }, StaffInfo>
}

declare module '../envelope' {
  interface Api extends PersonalApi {}
}
