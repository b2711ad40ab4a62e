/*
 * Holds the choices for searching and filtering partner orders, the colour of each state, and the
 * test whether a commission can still grow. That test needs the right flag and at least one
 * millisecond between the server's time and calculated_date.
 */
import { moment } from '@/common/util/moment'
import { serverNow } from '@/common/util/serverTime'
import {
  commissionStates,
  customerOrderStates as states,
  type CommissionState,
  type CustomerOrderState,
} from '@contract/customers/orders'
import { orderFlags, type PartnerOrder } from '@contract/partners/earnings'

/**
 * The values stay literal through "as const", so SearchField is a union of these three and not
 * just string.
 */
export const searches = [
  { value: 'platform_order_sn', text: '订单号码' },
  { value: 'order_goods', text: '产品名称' },
  { value: 'customer_network_name', text: '客户昵称' },
] as const
export type SearchField = (typeof searches)[number]['value']

export const orderKinds = [
  { value: 0, text: '全部订单' },
  { value: 1, text: '企微订单' },
]

const tones: Record<CustomerOrderState | CommissionState, string> = {
  [states.unpaid]: 'blue',
  [states.cancelled]: 'grey',
  [states.paid]: 'orange',
  [states.sent]: 'blue',
  [states.refunded]: 'red',
  [commissionStates.settling]: 'blue',
  [commissionStates.settled]: 'green',
  [states.received]: 'green',
}
/**
 * A state outside the table gets blue, the same as an unpaid order.
 */
export const toneOf = (state: PartnerOrder['order_status_name']) => tones[state] ?? 'blue'

/** Whether the customer can still be added, which makes the commission ten times as much. */
export const canMultiply = ({ flag, calculated_date }: Pick<PartnerOrder, 'flag' | 'calculated_date'>) =>
  Number(flag) === orderFlags.multipliable && moment(calculated_date).valueOf() - serverNow() >= 1
