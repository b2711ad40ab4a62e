import type { Endpoint, PageRequest, PageResult } from '../envelope'
import type { ProcessingCenterCard } from '../messages'

/** A card about a customer, with who they are. The fields are empty when the customer has left the partner. */
export interface FollowUpCard extends ProcessingCenterCard {
  customer_id: string
  zor_customer_avatar: string
  zor_customer_name: string
  zor_customer_phone_star: string
  /** Sealed, as in the customer's record. */
  zor_customer_phone: string
  zor_customer_health_list: string[]
}

/** What partners say to customers, by the situation it fits. */
export interface Script {
  id: string
  communication_scenario: string
  script_content: string
}

/** How a customer likes what they have bought. */
export interface ProductEvaluation {
  task_processing_center_id: string
  product_id: string
  product_name: string
  /** From 1 to 5. */
  evaluation_score: number
  /** 1 好用, 2 没效果, 3 性价比不足, 4 值得回购. */
  product_review: number
  product_review_desc: string
  /** Joined by ",". */
  image_url: string
}

export interface PromotionScreenshots {
  /** The card's. */
  id: string
  task_processing_center_id: string
  trigger_id: string
  description: string
  /** Joined by ",". */
  file_path: string
}

/** Somebody's health problem that a customer has shared, to be passed or rejected. */
export interface HealthReview {
  customer_name: string
  shared_name: string
  shared_phone: string
  relationship: string
  health_status: string
  content: string
  customer_phone: string
  mobile: string
  unique_id: string
}

/** How long partners write about a review of goods, and about a screenshot. */
export const followUpLimits = { product_review_desc: 500, description: 500 } as const

export interface FollowUpsApi {
  /** Those of today, or with `task_center_type` "history" those that are over. */
  'GET /task_processing_center/query_today_need_track_customer_list': Endpoint<
    PageRequest & { staff_id: string; search_content?: string; task_center_type?: 'history' },
    PageResult<FollowUpCard>
  >
  /** By the names of their groups. */
  'GET /language/query_node_data_trigger_id': Endpoint<{ trigger_id: string }, Record<string, Script[]>>
  'POST /product_evaluation_record/save_product_evaluation_record': Endpoint<ProductEvaluation, null>
  'POST /promotion_screenshot_record/save_promotion_screenshot_record': Endpoint<PromotionScreenshots, null>
  'POST /tarvoPartner/public/odd/notifyShipment': Endpoint<
    Partial<HealthReview> & { is_agree: boolean; code: 'HEALTH' },
    null
  >
}

declare module '../envelope' {
  interface Api extends FollowUpsApi {}
}
