import type { Endpoint, PageRequest, PageResult } from '../envelope'
import type { Yuan } from '../money'

/** `order_status_name`: the shop calls its states by words. */
export const customerOrderStates = {
  unpaid: '待付款',
  paid: '已付款',
  sent: '已发货',
  received: '已完成',
  refunded: '已退款',
  cancelled: '已取消',
} as const
export type CustomerOrderState = (typeof customerOrderStates)[keyof typeof customerOrderStates]
/** What partners read of a received order instead: whether its commission is paid. */
export const commissionStates = { settling: '结算中', settled: '已结算' } as const
export type CommissionState = (typeof commissionStates)[keyof typeof commissionStates]

export interface CustomerOrder {
  id: string
  platform_order_sn: string
  order_status_name: CustomerOrderState
  trade_time: string
  order_goods: string
  receivable_amount: Yuan
  deposit_1: Yuan
  deposit_2: Yuan
  deposit_3: Yuan
  deposit_payment_method_1_name: string
  cod_amount: Yuan
  receiver_name: string
  receiver_phone: string
  receiver_address: string
  seller_memo: string
  logistics_type_name: string
  logistics_sn: string
  pre_sale_servicer_id_name: string
  platform_facility_sn: string
  /** Where the customer pays, until then. */
  order_link: string
  link_expiration_time: string
}

export interface LevelChange {
  id: string
  create_time: string
  reason: string
}

/** Money that a customer has put into the app, or used. */
export interface RechargeMovement {
  id: string
  create_time: string
  details: string
  /** "recharge" adds, anything else takes away. */
  operation_type: string
  amount: Yuan
  after_balance: Yuan
}

export interface CustomerOrdersApi {
  'GET /tarvoPartner/public/erpcustomer/customerOrder': Endpoint<
    PageRequest & { id: string; receiver_phone_encrypt: string },
    PageResult<CustomerOrder>
  >
  /** A fresh link by which the customer pays the order `id`. */
  'GET /tarvoPartner/public/tqhf/createUrl': Endpoint<{ id: string }, { order_link: string }>
  'GET /tarvoPartner/public/assetsAnalysis/getLevelDetails': Endpoint<
    PageRequest & { id: string },
    PageResult<LevelChange>
  >
  'GET /tarvoPartner/public/assetsAnalysis/getRechargeDepositDetails': Endpoint<
    PageRequest & { id: string },
    PageResult<RechargeMovement>
  >
}

declare module '../envelope' {
  interface Api extends CustomerOrdersApi {}
}
