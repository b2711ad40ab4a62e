import { mallOrderStates as states, neverPaid, type MallOrderState, type SampleOrder } from '@contract/goods/orders'

export type OrderAction = 'cancel' | 'pay' | 'readdress' | 'track' | 'receive' | 'again' | 'refund' | 'hurry' | 'remove'

interface Look {
  text: string
  /** Of its page, if that says more. */
  title?: string
  /** What can be done with it in the list of orders, and on its own page. */
  list: OrderAction[]
  page: OrderAction[]
}

/** How an order of a sample stands, for the talent who has placed it. */
const looks: Record<MallOrderState, Look> = {
  [states.unpaid]: { text: '待付款', list: ['cancel', 'pay'], page: ['cancel', 'pay'] },
  [states.paid]: { text: '待发货', list: [], page: ['refund', 'hurry'] },
  [states.shipped]: { text: '待收货', list: ['track'], page: ['track', 'receive'] },
  [states.cashBack]: { text: '返现中', list: ['track'], page: ['track'] },
  [states.completed]: { text: '已完成', list: ['again'], page: ['again'] },
  [states.refunded]: { text: '退款', title: '售后', list: ['remove', 'again'], page: ['again'] },
  [states.cancelled]: { text: '订单已取消', list: ['remove', 'again', 'readdress'], page: ['again'] },
}
export const lookOf = (status: MallOrderState): Look => looks[status] ?? { text: '', list: [], page: [] }

export const isPaid = ({ order_status }: Pick<SampleOrder, 'order_status'>) => !neverPaid.includes(order_status)

const tabStates = [states.unpaid, states.shipped, states.cashBack, states.completed]
export const orderTabs = [
  { value: '' as const, text: '全部' },
  ...tabStates.map((value) => ({ value, text: lookOf(value).text })),
]

/** Only what has been received can have served its task. */
const servesWork: Record<MallOrderState, boolean> = {
  [states.unpaid]: false,
  [states.paid]: false,
  [states.shipped]: true,
  [states.cashBack]: true,
  [states.completed]: true,
  [states.refunded]: false,
  [states.cancelled]: false,
}
export const leadsToWork = (order: Pick<SampleOrder, 'order_status' | 'task_id' | 'task_feedback_id'>) =>
  servesWork[order.order_status] && !!order.task_id && !!order.task_feedback_id
