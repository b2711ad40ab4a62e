import type { Endpoint } from '../envelope'

/** `type` of a change in how one side stands to the other. */
export const relationChanges = { cancel: 0, follow: 1, block: 2, pin: 3, unpin: 4 } as const

/** `isAttention`: how somebody stands to somebody else. */
export const relationStates = { none: 0, following: 1, blocked: 2 } as const

/** A merchant as a talent sees them. */
export interface MerchantSummary {
  id: string
  /** One of `relationStates`. */
  isAttention: number
  brief_introduction: string
  /** From 0 to 5. */
  starNum: number
  fansNum: number
  taskTotal: number
  /** Per cent. */
  positive_review_rate: number
  settlement_rate: number
}

export interface Medal {
  id: string
  icon: string
}

export interface RelationsApi {
  'GET /merchant/tasks/findMerchantInfo': Endpoint<{ merchantId: string }, MerchantSummary>
  /** How a talent stands to a merchant. */
  'GET /user/tasks/updateUserAttentionStatus': Endpoint<{ merchantId: string; type: number }, null>
  /** How a merchant stands to a user. */
  'GET /merchant/tasks/changeManagementRegardStatus': Endpoint<{ userId: string; type: number }, null>
  'GET /medal/merchantQueryMedal': Endpoint<{ merchant_id: string }, Medal[]>
  'GET /medal/userQueryMedal': Endpoint<{ user_id: string }, Medal[]>
}

declare module '../envelope' {
  interface Api extends RelationsApi {}
}
