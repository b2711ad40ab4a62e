import type { Endpoint, PageRequest, PageResult } from '../envelope'

/** `is_ratio_effective` of an `ExpertLink`. */
export const linkStates = { review: 1, inForce: 2, rejected: 3, ended: 4 } as const
export type LinkState = (typeof linkStates)[keyof typeof linkStates]

/** How the commission of some goods is shared with an influencer, and the link by which their sales are known. */
export interface ExpertLink {
  id: string
  product_id: string
  product_name: string
  expert_id: string
  expert_name: string
  expert_uid: string
  platform: number
  /** The agent's share and the influencer's, in percent. */
  investment_commission_percentage: number
  expert_commission: number
  is_ratio_effective: LinkState
  reason_for_rejection: string
  /** Empty until it has been made. */
  expert_link: string
  proportional_effective_time: string
  /** Empty while it holds. */
  proportional_expiration_time: string
}

interface Shares {
  investment_commission_percentage: number | string
  expert_commission: number | string
}

export interface LinksApi {
  /** The links of some goods, and the goods of an influencer. */
  'GET /distribution/expert/link': Endpoint<
    PageRequest & { content: string; product_id: string; platform: number | string },
    PageResult<ExpertLink>
  >
  'GET /distribution/goods/list': Endpoint<
    PageRequest & { expert_id: string; type?: number | string },
    PageResult<ExpertLink>
  >
  /** What held before, and what holds now. */
  'GET /distribution/history/scale': Endpoint<
    PageRequest & { product_id: string; expert_id: string },
    PageResult<ExpertLink>
  >
  /** The most that both shares may come to, in percent. */
  'GET /distribution/getScale': Endpoint<{ product_id: string; platform?: number | string }, number>
  /** Nothing comes back when the influencer has no UID yet. */
  'POST /distribution/associated/goods': Endpoint<
    Shares & { product_id: string; expert_id: string; platform: number | string },
    boolean | null
  >
  'POST /distribution/edit/scale': Endpoint<
    Shares & { id: string; product_id: string; expert_id: string; expert_name: string; product_name: string },
    null
  >
}

declare module '../envelope' {
  interface Api extends LinksApi {}
}
