import type { Endpoint, PageResult } from '../envelope'
import type { PaymentOrder, PayType, Yuan } from '../money'
import type { MallOrderState } from './orders'

/** What an order in the app's own shop is asked to become, by its buyer. */
export const orderRequests = { cancel: -1, receive: 30 } as const
export type OrderRequest = (typeof orderRequests)[keyof typeof orderRequests]

/** One line of goods in an order. */
export interface OrderSku {
  id: string
  first_picture: string
  title: string
  /** What one piece has cost. */
  membership_price: Yuan
  form_name: string
  quantity: number
  remark: string
  create_time: string
}

/** An order as the shop's own pages read it; the samples' pages read the same one as a `SampleOrder`. */
export interface MallOrder {
  id: string
  order_no: string
  order_status: MallOrderState
  create_time: string
  delivery_time: string | null
  payment_method: PayType
  payment_method_name: string
  address_id: string
  name: string
  contact_number: string
  receiving_province: string
  receiving_market: string
  receiving_area: string
  shipping_address: string
  logistics_company_code: string
  waybill_no: string
  /** The carrier's name. */
  delivery_method: string
  sku_list: OrderSku[]
}

export interface LogisticsTrace {
  AcceptTime: string
  AcceptStation: string
}

export interface MallOrdersApi {
  /** `orderStatus` -1 is all of them. */
  'POST /order/list': Endpoint<
    { orderStatus: MallOrderState | -1; pageNum: number; pageSize: number },
    PageResult<MallOrder>
  >
  'POST /order/id': Endpoint<{ id: string }, MallOrder>
  'POST /order/up/status': Endpoint<{ id: string; status: OrderRequest }, null>
  /** Until it is paid. */
  'POST /order/address/up': Endpoint<{ id: string; shipping_address_id: string }, null>
  'GET /pay/payToPlaceAnOrder': Endpoint<{ id: string; payType: PayType }, PaymentOrder & { orderid: string }>
  /** Asks whether an order has been paid. What the app says decides nothing. */
  'GET /pay/getPayOrder/result': Endpoint<{ id: string }, boolean>
  /** The last event comes first. `RouteMapUrl` is a web page that draws the way of the parcel. */
  'POST /php/logistics/traces': Endpoint<
    { logistics_code: string; logistics_no: string },
    { Traces: LogisticsTrace[]; RouteMapUrl: string }
  >
}

declare module '../envelope' {
  interface Api extends MallOrdersApi {}
}
