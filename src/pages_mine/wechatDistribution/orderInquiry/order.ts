import { $cal } from '@/common/util/money'
import { storeOrderStates as states, type StoreOrderState, type WxStoreOrder } from '@contract/stores/desk'
import { isIn } from '@contract/states'

export const orderTabs = [
  { value: '' as const, text: '全部' },
  { value: states.cancelled, text: '已取消' },
  { value: states.paid, text: '已付款' },
  { value: states.refunded, text: '已退款' },
  { value: states.settled, text: '已结算' },
]

/** Other servers have orders on their way at 25 and 30, too. */
const badges: Record<StoreOrderState | 25 | 30, { text: string; tone: string }> = {
  [states.cancelled]: { text: '已取消', tone: 'brown' },
  [states.paid]: { text: '已付款', tone: 'orange' },
  25: { text: '已付款', tone: 'green' },
  [states.received]: { text: '已付款', tone: 'green' },
  30: { text: '已付款', tone: 'amber' },
  [states.refunded]: { text: '已退款', tone: 'red' },
  [states.settled]: { text: '已结算', tone: 'green' },
}
export const badgeOf = (status: StoreOrderState) => badges[status] ?? badges[states.settled]

type Priced = Pick<WxStoreOrder, 'order_status' | 'order_goods_list'> & {
  [Amount in 'pay_amount' | 'received_amount' | 'commission']?: number | string
}

/** Nobody is promised a part of a cent. */
const wholeCents = (amount: number | string) => $cal.accDiv(Math.floor($cal.accMul(amount, 100)), 100)

/** What the order brings: as the server has booked it, or else worked out from what counts for it. */
export function commissionOf({ order_status, order_goods_list: goods, ...order }: Priced) {
  if (isIn([states.cancelled, states.refunded], Number(order_status))) return 0
  const base = order.received_amount ?? order.pay_amount ?? 0
  const percent = goods?.[0]?.commission_ratio || 0
  return wholeCents(order.commission ?? $cal.accMul($cal.accMul(base, percent), 0.01))
}
