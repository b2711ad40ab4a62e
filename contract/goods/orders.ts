import type { Endpoint, PageResult } from '../envelope'
import type { Intention } from '../intention'
import type { PaymentOrder, PayType, Yuan } from '../money'
import { statesIn } from '../states'

/** `order_status` of an order in the app's own shop. */
export const mallOrderStates = {
  cancelled: -10,
  unpaid: 0,
  paid: 10,
  shipped: 20,
  /** Received for a goods-promotion task, which pays the price back. */
  cashBack: 21,
  completed: 30,
  /** Paid back before it was shipped. */
  refunded: 40,
} as const
export type MallOrderState = (typeof mallOrderStates)[keyof typeof mallOrderStates]
const progress: Record<MallOrderState, 'nothing paid' | 'on the way' | 'arrived' | 'paid back'> = {
  [mallOrderStates.cancelled]: 'nothing paid',
  [mallOrderStates.unpaid]: 'nothing paid',
  [mallOrderStates.paid]: 'on the way',
  [mallOrderStates.shipped]: 'on the way',
  [mallOrderStates.cashBack]: 'on the way',
  [mallOrderStates.completed]: 'arrived',
  [mallOrderStates.refunded]: 'paid back',
}
export const neverPaid = statesIn(progress, 'nothing paid')
/** Paid, and the parcel or the price that comes back is still to arrive. */
export const statesOnTheWay = statesIn(progress, 'on the way')
/** Paid for good. */
export const boughtStates = statesIn(progress, 'on the way', 'arrived')

/** `status` with which the buyer moves a sample order on; `remove` takes it off their list. */
export const sampleRequests = { cancel: -1, receive: 3, refund: 4, remove: -2 } as const
export type SampleRequest = (typeof sampleRequests)[keyof typeof sampleRequests]

/** How long an order waits to be paid. */
export const hoursToPay = 24

/** How many pieces go into one order. */
export const mostPieces = 99

/** How long the buyer's `remark` may be. */
export const longestRemark = 100

/** An order as the talent's sample pages read it. */
export interface SampleOrder {
  id: string
  order_no: string
  order_status: MallOrderState
  create_time: string
  /** An unpaid order is cancelled then. */
  pay_until: string | null
  delivery_time: string | null
  /** The carrier's name and the number of the parcel. */
  delivery_method: string
  waybill_no: string
  product_id: string
  product_name: string
  create_by_photo: string
  specification_id: string
  specification_name: string
  specification_drawing: string
  internal_purchase_price: Yuan
  product_count: number
  total_amount: Yuan
  payment_amount: Yuan
  /** What comes back once the work is approved for which it was ordered: nothing of further samples, nor after failed work. */
  promised_rebate: Yuan
  /** What the wallet has got back. */
  rebate: Yuan
  payment_method: PayType
  remark: string
  /** Empty unless the order belongs to the talent's work on a task. */
  task_type: string
  task_id: string
  task_feedback_id: string
  shipping_address_id: string
  recipients: string
  recipients_phone: string
  receiving_province: string
  receiving_market: string
  receiving_area: string
  receiving_address: string
}

export interface OrdersApi {
  /** `orderStatus` one of `mallOrderStates`; "" or null for all. */
  'POST /sample/orderList': Endpoint<
    { orderStatus: MallOrderState | '' | null; pageNum: number; pageSize: number },
    PageResult<SampleOrder>
  >
  'GET /sample/id': Endpoint<{ id: string }, SampleOrder>
  /** Places an order at the price of the day, and answers how to pay it. Amounts that are sent must be the ones due. */
  'POST /sample/addOrder': Endpoint<
    Intention & {
      zor_product_id: string
      specification_id: string
      shipping_address_id: string
      product_count: number
      remark: string
      total_amount: number
      payment_amount: number
      benefits_amount: ''
      payment_method: '微信' | '支付宝'
      task_type?: string | number
      task_id?: string
      /** The talent's work on that task. */
      task_feedback_id?: string
    },
    PaymentOrder
  >
  'GET /sample/payForOrder': Endpoint<{ id: string; payment_amount: string }, PaymentOrder>
  /** One of `sampleRequests`; the message says what has happened. */
  'POST /sample/upOrderstatus': Endpoint<{ id: string; status: SampleRequest }, null>
  /** Until it is paid, and of a cancelled order. */
  'POST /sample/upOrderAddress': Endpoint<{ id: string; shipping_address_id: string }, null>
}

declare module '../envelope' {
  interface Api extends OrdersApi {}
}
