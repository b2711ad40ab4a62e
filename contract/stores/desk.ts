import type { DistributionSettlement } from '../distribution/figures'
import type { Endpoint, Nothing, PageRequest, PageResult } from '../envelope'
import type { Yuan } from '../money'

/** What the owner of a store in the WeChat mini program reads about it. Days are "YYYY-MM-DD". */
export interface StoreFigures {
  products: number
  wx_user_count: number
  sum_sales_amount: Yuan
}

export const storeOrderStates = { cancelled: 5, paid: 20, received: 26, refunded: 41, settled: 50 } as const
export type StoreOrderState = (typeof storeOrderStates)[keyof typeof storeOrderStates]

export interface WxStoreOrder {
  id: string
  order_sn: string
  order_status: StoreOrderState
  trade_time: string
  pay_amount: Yuan
  /** What the commission is worked out from. */
  received_amount: Yuan
  /** What is paid for it; not every server tells. */
  commission?: Yuan
  order_goods_list: { image: string; goods_name: string; commission_ratio: number }[]
}

export interface ProducingGoods {
  goods_name: string
  sum_goods_num: number
  sum_pay_amount: Yuan
  sum_estimated_commission: Yuan
}

export interface StoreBuyer {
  user_nickname: string
  sum_pay_amount: Yuan
  sum_estimated_commission: Yuan
}

/** Somebody who sells the store's goods on. The phone number is masked. */
export interface WxDistributionUser {
  openid: string
  avatar: string
  nickname: string
  mobile: string
  associated_date: string
}

export interface WxDistributionFigures extends WxDistributionUser {
  sum_pay_amount: Yuan
  /** What the distributor earns, and what the owner of the store does. */
  sum_secondary_distribution: Yuan
  sum_estimated_commission: Yuan
  count: number
}

interface Days {
  startDate: string
  endDate: string
}
type Search = PageRequest & { search: string }

export const longestStoreName = 30

export interface StoreDeskApi {
  /** All of it is the caller's own store. */
  'GET /wxdistribution/wxAnalysis': Endpoint<Days, StoreFigures>
  'GET /wxdistribution/statistics/wxSettlementData': Endpoint<Nothing, DistributionSettlement>
  /** The empty text stands for every state. */
  'GET /wxdistribution/getOrderList': Endpoint<
    Search & { order_status: StoreOrderState | '' },
    PageResult<WxStoreOrder>
  >
  'GET /wxdistribution/myDistributionGoods': Endpoint<Search & Days, PageResult<ProducingGoods>>
  'GET /wxdistribution/myDistributionUserRank': Endpoint<Search & Days, PageResult<StoreBuyer>>
  'GET /wxdistribution/wxmini/distributionUserList': Endpoint<Search, PageResult<WxDistributionUser>>
  /** `month_tab` 0 is this month, 1 the last one. */
  'GET /wxdistribution/distribution/userInfo': Endpoint<{ openid: string; month_tab: number }, WxDistributionFigures>
  /** What isn't sent stays as it is. Answers what the user is told. */
  'POST /wxdistribution/editStoreName': Endpoint<
    { id: string; store_avatar?: string; store_name?: string; personal_wechat_qr_code?: string },
    string
  >
}

declare module '../envelope' {
  interface Api extends StoreDeskApi {}
}
