import type { Endpoint, Nothing, PageRequest, PageResult } from '../envelope'
import type { ExpertSource } from './experts'

/** What is known about an influencer besides, as texts to be shown. Not every platform tells all of it. */
export const expertFigures = [
  'credit_score',
  'performance_score',
  'evaluation_score',
  'brief_introduction',
  'data_update_date',
  'total_sales_shop_windows',
  'average_unit_price_per_customer',
  'number_promoted_products',
  'bu_basic_information_database_of_experts',
  'number_cooperative_stores',
  'average_number_online_users',
  'live_gpm',
  'live_streaming_online_peak',
  'number_sales_videos',
  'single_video_sales',
  'sales_revenue_from_sales_videos',
  'video_gpm',
  'video_views_sales_promotion',
  'transaction_amount',
  'total_number_live_broadcast_content_released',
  'total_number_live_streaming_views',
  'total_number_video_content_published',
  'total_number_video_views',
  'total_number_graphic_and_textual_content_published',
  'total_number_views_on_graphics_and_text',
  'number_products_promoted_through_live_streaming',
  'number_video_promoted_products',
  'total_sales_videos',
  'number_graphic_and_textual_promotional_products',
  'total_sales_graphics_and_text',
  'number_of_viewersq',
  'interaction_rate',
  'number_of_viewers',
  'video_completion_rate',
  'video_interaction_rate',
  'customer_unit_price_ratio_1',
  'customer_unit_price_ratio_2',
  'customer_to_unit_price_ratio_3',
  'unit_price_per_customer_1',
  'unit_price_per_customer_2',
  'unit_price_per_customer_3',
  'fan_portrait_gender',
  'gender_ratio',
  'fan_portrait_age',
  'age_proportion',
  'fan_portrait_region',
  'regional_proportion',
  'fan_portrait_group',
  'group_proportion',
] as const
export type ExpertFigure = (typeof expertFigures)[number]

/** One of the last live streams or videos: two texts at its head, then four figures. */
export interface RecentWork {
  field1: string
  field2: string
  field3: string
  field4: string
  field5: string
  field6: string
}

/** An influencer in the platform's database. Figures are texts as they are shown. */
export interface ExpertProfile extends Record<ExpertFigure, string> {
  id: string
  talent_nickname: string
  avatar_url: string
  /** The name of one of the `videoPlatforms`. */
  platform: string
  daren_account: string
  grade: number
  main_categories: string
  /** 1: in somebody's book. */
  collaboration_status: number
  /** How often they have been looked at. */
  collaborated_num: number
  fan_base: string
  total_sales: string
  /** A score, a comma and "高", "中" or "低". */
  good_reputation_for_product_promotion: string
  live_sales_total: string
  average_sales_revenue_per_venue: string
  live_streaming_sessions_for_sales_promotion: string
  source: ExpertSource
  /** Both are empty for everybody but the agent in whose book the influencer is. */
  expert_phone_number: string
  celebrity_wechat: string
  /** Whether the one who joins them learns any. */
  has_contacts?: boolean
  live_list_data: RecentWork[]
  video_list_data: RecentWork[]
}

/** `state` of an `ExpertSearchRecord`. */
export const searchStates = { filed: 0, searching: 1, found: 2, missing: 3, contacts: 4 } as const
export type SearchState = (typeof searchStates)[keyof typeof searchStates]

/** An agent has asked for an influencer whom the database lacks. */
export interface ExpertSearchRecord {
  id: string
  state: SearchState
  platform: string
  platform_number: string
  create_time: string
  search_completion_time: string
  expert_info: ExpertProfile | null
}

/** Filters of the square, as the number of a range or the empty text. */
export const squareFilters = [
  'is_collaborated',
  'is_view',
  'fans_screen',
  'sales_screen',
  'koubei_screen',
  'live_sales_screen',
  'live_sales_average_screen',
  'live_screen',
] as const
export type SquareFilter = (typeof squareFilters)[number]

/** The message by which the app knows that a join has succeeded. */
export const joined = '操作成功！'

/** Why nobody can be joined any more. More come tomorrow only to whom the platform grants some each day. */
export const noJoinsLeft = (aDay: number) =>
  aDay
    ? '您今天添加【我的达人】次数已经使用完毕，新增次数明日0时更新。'
    : '平台还没有给您开通添加【我的达人】的次数，请联系客服。'

export interface ExpertProfilesApi {
  /** `type` 0 everybody, 1 those in the caller's book. */
  'GET /distribution/all/experts': Endpoint<
    PageRequest & { content: string; platform: string; content_type: string; type: number; sort_criteria?: string } & {
      [Filter in SquareFilter]?: number | string
    },
    PageResult<ExpertProfile>
  >
  /** With `type` 1 it counts as a look at the influencer. */
  'GET /distribution/allExperts/details': Endpoint<
    { id: string; type: number | ''; source: number | string },
    ExpertProfile
  >
  'GET /distribution/category/classification': Endpoint<{ platform: number | string }, { name: string }[]>
  /** How many influencers the caller may join a day, and how many they have joined today. */
  'GET /distribution/getNum': Endpoint<Nothing, number>
  'GET /distribution/experts/num': Endpoint<Nothing, number>
  /** Only the profile's id counts; the message is `joined`. */
  'POST /distribution/join/talent': Endpoint<{ id: string; source: number | string }, null>

  'GET /expert/search/byNum': Endpoint<{ platform: string; platform_number: string }, ExpertProfile | null>
  'GET /expert/search/history': Endpoint<PageRequest & { search: string }, PageResult<ExpertSearchRecord>>
  /** `searchStates.contacts` asks for those of somebody the caller has just joined. */
  'POST /expert/search/record': Endpoint<
    { platform: string; platform_number: string; state?: typeof searchStates.contacts },
    null
  >
}

declare module '../envelope' {
  interface Api extends ExpertProfilesApi {}
}
