import { mallOrderStates as states, type MallOrderState } from '@contract/goods/orders'

/** What the amount of an order is. One that was cancelled has never been paid. */
export function amountLabel({ order_status }: { order_status: MallOrderState }) {
  if (order_status === states.unpaid) return '应付款'
  return order_status === states.cancelled ? '未付款' : '实付款'
}
