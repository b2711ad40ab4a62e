import type { Endpoint, Nothing, PageRequest, PageResult } from '../envelope'

/** `collaboration_status` of an `Expert`. */
export const cooperation = { running: 1, ended: 2 } as const
export type Cooperation = (typeof cooperation)[keyof typeof cooperation]

/** How an influencer came into an agent's book. */
export const expertSources = { square: 1, byHand: 2, search: 3 } as const
export type ExpertSource = (typeof expertSources)[keyof typeof expertSources]

/** An influencer in the book of one agent. */
export interface Expert {
  id: string
  /** The influencer's `ExpertProfile`; empty for one that was added by hand. */
  all_influencer_id: string
  talent_nickname: string
  /** The code of one of the `videoPlatforms`. */
  platform: number
  daren_account: string
  /** Without it no commission is worked out. */
  uid: string
  expert_phone_number: string
  celebrity_wechat: string
  starting_date_cooperation: string
  termination_date_cooperation: string
  collaboration_status: Cooperation
  source: ExpertSource
  /** How many goods they carry. */
  num: number
  /** Without a UID by the end of this day the influencer goes back to the square; empty where that doesn't threaten. */
  starting_date_plus_days: string
  recipient_name: string
  delivery_phone_number: string
  province: string
  city: string
  region: string
  detailed_address: string
  /** All of it in one text; only the list of receivers of samples has the street alone here. */
  address: string
}

/** What an agent fills in. */
export type ExpertForm = Pick<
  Expert,
  | 'platform'
  | 'uid'
  | 'talent_nickname'
  | 'daren_account'
  | 'expert_phone_number'
  | 'celebrity_wechat'
  | 'starting_date_cooperation'
  | 'recipient_name'
  | 'delivery_phone_number'
  | 'province'
  | 'city'
  | 'region'
  | 'detailed_address'
  | 'address'
>

/** How long the texts of an `ExpertForm` may be. */
export const expertLimits = {
  talent_nickname: 35,
  daren_account: 35,
  celebrity_wechat: 35,
  recipient_name: 15,
  detailed_address: 100,
} as const

export interface ExpertsApi {
  /** `type` 1 in cooperation, 2 ended; `screen` 1 those who carry goods, 2 those who have sold some. */
  'GET /distribution/query/page': Endpoint<
    PageRequest & { content: string; product_id: string; type: number; screen?: number; platform?: number | string },
    PageResult<Expert>
  >
  'GET /distribution/details': Endpoint<{ expert_id: string }, Expert>
  'POST /distribution/add/talent': Endpoint<ExpertForm, null>
  /** Why it would refuse the caller whatever they fill in; empty when it wouldn't. */
  'GET /distribution/add/talent/lack': Endpoint<Nothing, string>
  /** Changes what an agent fills in; with `collaboration_status` 2 it ends the cooperation and changes nothing else. */
  'POST /distribution/modify': Endpoint<Partial<ExpertForm> & { id: string; collaboration_status?: Cooperation }, null>
}

declare module '../envelope' {
  interface Api extends ExpertsApi {}
}
