import type { Endpoint } from '../envelope'
import type { Yuan } from '../money'

/** Goods of the app's own shop: a row of the table "JQSPGL". Lists of pictures are comma-joined. */
export interface MallGoods {
  id: string
  product_name: string
  product_main_image: string
  product_rotation_chart: string
  product_detail_diagram: string
  guiding_price: Yuan
  /** Tenths of a percent. */
  commodity_commission_ratio: number
  sales_volume: number
  /** 1: the shop's own goods. */
  source: number
  /** Which of the `GoodsSpec`s is offered first; empty for the first of them. */
  default_specification: string
  feedback_requirements_materials: string
  /** "1": on sale. */
  state: string
}

export interface GoodsSpec {
  id: string
  form_name: string
  /** What a user of this app pays. */
  internal_purchase_price: Yuan
  guide_price: Yuan
  specification_drawing: string
}

export interface MallApi {
  /**
   * For a sample that some work needs, `brings_cash_back` tells whether its price would come back. Once that work is over,
   * it's an order like any other.
   */
  'GET /sample/getSpecsById': Endpoint<
    { product_id: string; task_feedback_id?: string },
    { specs_list: GoodsSpec[]; brings_cash_back: boolean; work_is_over: boolean }
  >
}

declare module '../envelope' {
  interface Api extends MallApi {}
}
declare module '../forms/tables' {
  interface TableRecords {
    JQSPGL: MallGoods
  }
}
