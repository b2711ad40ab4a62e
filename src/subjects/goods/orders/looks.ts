import { moment } from '@/common/util/moment'
import { serverNow } from '@/common/util/serverTime'
import type { StatusTab } from '@/components/StatusTabs.vue'
import type { MallOrder } from '@contract/goods/mallOrders'
import { hoursToPay, mallOrderStates as states, type MallOrderState } from '@contract/goods/orders'

export type OrderAction = 'cancel' | 'pay' | 'afterSales' | 'track' | 'receive'

interface Look {
  title: string
  /** What can be done with it, in the list of orders and on its own page. */
  offered: OrderAction[]
  /** Its page. All of them show the order as it stands. */
  page: 'waitForPay' | 'waitForDelivery' | 'waitForReceipt'
}

/** How an order of the shop stands, for its buyer. */
const looks: Record<MallOrderState, Look> = {
  [states.unpaid]: { title: '待付款', offered: ['cancel', 'pay'], page: 'waitForPay' },
  [states.paid]: { title: '待发货', offered: [], page: 'waitForDelivery' },
  [states.shipped]: { title: '待收货', offered: ['afterSales', 'track', 'receive'], page: 'waitForReceipt' },
  [states.cashBack]: { title: '返现中', offered: ['afterSales'], page: 'waitForReceipt' },
  [states.completed]: { title: '交易成功', offered: ['afterSales'], page: 'waitForReceipt' },
  [states.refunded]: { title: '退款', offered: [], page: 'waitForReceipt' },
  [states.cancelled]: { title: '订单已取消', offered: [], page: 'waitForReceipt' },
}
const unknown: Look = { title: '订单详情', offered: [], page: 'waitForReceipt' }

export const lookOf = (status?: MallOrderState): Look => looks[status!] ?? unknown

export const all = -1
export const orderTabs: StatusTab<MallOrderState | typeof all>[] = [
  { value: all, text: '全部' },
  ...[states.unpaid, states.paid, states.shipped].map((value) => ({ value, text: looks[value].title })),
]

/** Until when an order can be paid. */
export const payEnd = ({ create_time }: Pick<MallOrder, 'create_time'>) =>
  moment(create_time).valueOf() + hoursToPay * 3_600_000
export const isPayable = (order: MallOrder, now = serverNow()) =>
  order.order_status === states.unpaid && payEnd(order) > now
