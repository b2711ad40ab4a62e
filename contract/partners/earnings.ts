import type { Endpoint, PageRequest, PageResult, StatsEndpoint } from '../envelope'
import type { CommissionState, CustomerOrderState } from '../customers/orders'
import type { Yuan } from '../money'

/** What a partner's customers did in a span of time. */
export interface PartnerFigures {
  active_customer_count: number
  pending_follow_count: number
  activity_join_count: number
  fission_count: number
  order_user_count: number
  sales_amount: Yuan
  estimate_income: Yuan
  add_wechat_count: number
}

/** Commissions are settled by half-months: what has come since the last paid one, and that one. */
export interface CommissionSummary {
  /** The next payday. */
  credited_time: string
  /** What arrives on it, of what has left the shop by now. */
  coming_commission?: Yuan
  estimate_commission: Yuan
  beginDate: string
  today: string
  settled_commission: Yuan
  startDate: string
  endDate: string
}

export interface PartnerOrderGoods {
  image: string
  goods_name: string
  /** In percent. */
  commission_rate: number
  /** What the commission is worked out from. */
  single_amount: Yuan
  commission: Yuan
  /** What it could have been, for a partner whose contact the customer was in time. */
  highest_commission?: Yuan
}

/** `flag` of an order: whether its customer is a contact in enterprise WeChat, or would bring more as one. */
export const orderFlags = { none: 0, contact: 1, multipliable: 2 } as const
export type OrderFlag = (typeof orderFlags)[keyof typeof orderFlags]

export interface PartnerOrder {
  id: string
  platform_order_sn: string
  order_status_name: CustomerOrderState | CommissionState
  goodsList: PartnerOrderGoods[]
  trade_time: string
  customer_network_name: string
  /** Empty when the customer is another partner's. */
  customer_id: string
  flag: OrderFlag
  /** From then on the commission stays as it is. */
  calculated_date: string
}

/** Figures of the current month, in yuan. */
export interface ShopIncome {
  /** What customers have spent. */
  receivable_amount: Yuan
  /** What the partner earns by it. */
  refund_amount: Yuan
  /** What the members of the partner's division earn. */
  department_amount: Yuan
}

/** What a kind of goods has brought in the user's store. */
export interface SoldGoods {
  image: string
  received_price: Yuan
  sum_share_commission_price: Yuan
  sales_svolume: number
}

export interface EarningsApi {
  /** These are always the caller's own. Times as "YYYY-MM-DD HH:mm:ss". */
  'POST /qelapi/partner/userDataStatistics': StatsEndpoint<
    { partner_id: string; start_time: string; end_time: string },
    PartnerFigures
  >
  'GET /tarvoPartner/public/getCommissionAmount': Endpoint<{ id: string }, CommissionSummary>
  'GET /tarvoPartner/public/getShopIncome': Endpoint<{ id: string; boss_membership_start_date: string }, ShopIncome>
  /**
   * `flag` 1: only orders of contacts. One of the three searches is sent. `type` 2: without those that came by the
   * store's distributors, 3: only those.
   */
  'GET /tarvoPartner/public/getOrderList': Endpoint<
    PageRequest & {
      id: string
      type?: number
      flag?: number
      startDate?: string
      endDate?: string
      vip?: string
      platform_order_sn?: string
      order_goods?: string
      customer_network_name?: string
    },
    PageResult<PartnerOrder>
  >
}

declare module '../envelope' {
  interface Api extends EarningsApi {}
}
