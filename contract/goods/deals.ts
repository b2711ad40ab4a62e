import type { Endpoint } from '../envelope'
import type { Yuan } from '../money'

/** Goods that an affiliate service finds, under its own field names. */
export interface AffiliateGoods {
  itemId: string
  title: string
  pictUrl: string
  /** After the shop's own discount. */
  zkFinalPrice: Yuan
  /** What a coupon takes off; 0 for none. */
  couponAmount?: number
  couponEndTime?: string
  shopTitle: string
  volume: number
}

/** Goods of the shop at a special price for new users: a row of the table "SQSPB". */
export interface NewUserGoods {
  id: string
  title: string
  commodity_map: string
  optimized_price: Yuan
  /** "1": on offer. */
  state: string
  new_user_goods: string
}

export interface DealsApi {
  /** `search` holds words, or the name of a kind of goods. The service's answer comes as it is. */
  'POST /tbk/material/optional': Endpoint<
    { pageNo: number; pageSize: number; search: string; materialId?: string; sort?: string; adzoneId: string | number },
    { result: { resultList: AffiliateGoods[] } }
  >
}

declare module '../envelope' {
  interface Api extends DealsApi {}
}
declare module '../forms/tables' {
  interface TableRecords {
    SQSPB: NewUserGoods
  }
}
