import type { ApiResponse, Endpoint, StatsEndpoint, StatsList } from '../envelope'
import type { Yuan } from '../money'

/** Refuses to claim a customer whom somebody else has won meanwhile. */
export const claimedByOthers = '该客户已被其他合伙人认领。'

/** Something that a customer has done in the app. */
export interface Activity {
  /** "zero", "browse", "doublerecharge", "order", "turntable" or a text of its own. */
  type: string
  /** Of a free purchase: "browse", "join", "unclaimed". */
  flag: string
  goods_name: string
  goods_image: string
  create_time: string
}

export interface FeedRow extends Activity {
  /** Of the activity; the customer's is `customer_id`. */
  id: string
  customer_id: string
  tq_user_id: string
  avatar: string
  nickname: string
}

/** A customer of the pool who is offered to the partner, with what they did last, if anything. */
export interface PoolRow extends FeedRow {
  member_level: number
  credit_score: number | null
  order_count: number
  order_amount: Yuan
  red_amount: Yuan
  /** When they go back to the pool. */
  revert_time: string
}

export const poolOrders = ['order_amount', 'time', 'credit_score'] as const
export type PoolOrder = (typeof poolOrders)[number]

/** A free purchase for which a customer gathers friends, or a red packet. */
export interface CustomerClue {
  active_type: string
  goods_image?: string
  name?: string
  help_num?: number
  need_help_num?: number
  /** 1: done. */
  help_status?: number
  /** "unclaimed", "help", "received". */
  join_status?: string
  left_hel_num?: number
  amount?: Yuan
  /** 1: withdrawn. */
  withdrawal_status?: number
}

export interface BrowseLogEntry {
  create_time: string
  /** The page that was looked at, or else what was done. */
  page: string
  content: string
  /** How long it took. */
  second: number
}

/** The statistics back end counts its pages from 1. */
export interface StatsPageRequest {
  page: number
  limit: number
}

export interface ActivityApi {
  'POST /qelapi/circle/feedList': StatsEndpoint<
    StatsPageRequest & { qel_service_customer_id: string },
    StatsList<FeedRow>
  >
  /** `user_id` is the customer's `id`, unlike everywhere else on this back end. */
  'POST /qelapi/circle/userFeedList': StatsEndpoint<StatsPageRequest & { user_id: string }, StatsList<FeedRow>>
  /** True: there is something new. */
  'POST /qelapi/circle/feedIsRead': StatsEndpoint<{ qel_service_customer_id: string }, { is_read: boolean }>
  'POST /qelapi/circle/publicSeaV2': StatsEndpoint<
    StatsPageRequest & { qel_service_customer_id: string; sort_field?: PoolOrder; sort_order?: 'asc' | 'desc' },
    StatsList<PoolRow>
  >
  /** Says that the pool has been looked at. */
  'POST /qelapi/circle/publicSea': StatsEndpoint<
    StatsPageRequest & { qel_service_customer_id: string },
    StatsList<PoolRow>
  >
  'POST /qelapi/clue/userClue': StatsEndpoint<
    { user_id: string },
    {
      list: CustomerClue[]
      user_info: { avatar: string; nickname: string; member_level: number }
      total_withdrawn: Yuan
    }
  >
  'POST /qelapi/risk/BrowseLogList': StatsEndpoint<StatsPageRequest & { user_id: string }, StatsList<BrowseLogEntry>>

  /** Assigns some customers of the pool to the caller for a time. */
  'POST /tarvoPartner/public/batchClaimHighSeasCustomer': {
    sent: { user_id: string }
    answer: ApiResponse<null> & { data: { count: number } }
  }
  'POST /tarvoPartner/public/claimHighSeasCustomer': Endpoint<
    { customer_id: string; user_id: string; tq_user_id: string },
    null
  >
  'POST /tarvoPartner/public/queryTodayRemainingClaimCount': Endpoint<
    { user_id: string },
    { remaining_claim_count: number }
  >
}

declare module '../envelope' {
  interface Api extends ActivityApi {}
}
