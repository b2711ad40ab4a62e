import type { Endpoint, Nothing, StatsEndpoint, StatsList } from '../envelope'
import type { Yuan } from '../money'

/** How many customers of the goods shop did what, in the time that was asked for. */
export interface CustomerSummary {
  active_customer_count: number
  order_customer_count: number
  repurchase_customer_count: number
  turntable_join_count: number
  zero_buy_join_count: number
  red_packet_join_count: number
}

/** Today's red packets: what has been given away, and what is left in the mini program and in the app. */
export interface RedPacketSummary {
  today_distribute_amount: Yuan
  mini_remain_amount: Yuan
  app_remain_amount: Yuan
}

export interface ZeroBuyGoods {
  /** Counted from 1. */
  rank: number
  goods_name: string
  goods_image: string
  received_count: number
  remain_stock_num: number
}

export interface SoldGoods {
  spec_id: string
  file_src: string
  goods_name: string
  sales_amount: Yuan
  sales_quantity: number
}

export interface SoldBrand {
  brand_name: string
  sales_amount: Yuan
  goods_list: SoldGoods[]
}

export interface PartnerEarnings {
  name: string
  photo: string
  earning_amount: Yuan
}

/** Rankings of the last month. */
export interface HomeRankings {
  goods_list?: SoldGoods[]
  brand_list?: SoldBrand[]
  earnings_list?: PartnerEarnings[]
}

/** Something good that has happened to somebody. */
export interface BroadcastNotice {
  /** "register", "addMerchant", "order", "task" or "income". */
  type: string
  name: string
  photo: string
  savings?: Yuan
}

export interface ShopApi {
  'POST /qelapi/statistics/customerSummary': StatsEndpoint<{ date_type: 'today' | 'all' }, CustomerSummary>
  'POST /qelapi/statistics/redPacketSummaryV2': StatsEndpoint<Nothing, RedPacketSummary>
  'POST /qelapi/statistics/zeroGoodsRank': StatsEndpoint<{ limit: number; page: number }, StatsList<ZeroBuyGoods>>
  'GET /wxdistribution/homePage/hotGoodsAndBrands': Endpoint<Nothing, HomeRankings>
  'POST /order/message': Endpoint<{ gb_code: string }, BroadcastNotice[]>
}

declare module '../envelope' {
  interface Api extends ShopApi {}
}
