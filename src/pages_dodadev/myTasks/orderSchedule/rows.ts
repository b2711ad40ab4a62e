/*
 * Turns a sample order into labelled rows for display. Amount, remark and order number are there
 * for every order, while the rows built with `row` depend on the payment state and on which fields
 * are filled.
 */
import type { DetailRow } from '@/components/DetailRows.vue'
import { amountLabel } from '@/subjects/goods/amountLabel'
import { isPaid } from '@/subjects/goods/samples/looks'
import { mallOrderStates as states, type SampleOrder } from '@contract/goods/orders'
import { payTypes } from '@contract/money'

const payWord = ({ payment_method }: SampleOrder) => (payment_method === payTypes.wechat ? '微信' : '支付宝')
/**
 * Gives an array of one row or none, so spreading it in `rowsOf` drops a row with null or empty
 * text.
 */
const row = (label: string, text: string | null) => (text ? [{ label, text }] : [])

/** What is known of an order; what nobody knows yet is left out. */
export function rowsOf(order: SampleOrder): DetailRow[] {
  const isUnpaid = order.order_status === states.unpaid
  return [
    { label: amountLabel(order), text: `￥${order.payment_amount}` },
    { label: '订单备注', text: order.remark || '无备注' },
    { label: '订单编号', text: order.order_no, copied: true },
    ...row('支付方式', isUnpaid ? '支付宝' : isPaid(order) ? payWord(order) : null),
    ...row(isUnpaid ? '创建时间' : '下单时间', order.create_time),
    ...row('支付截止时间', isUnpaid ? order.pay_until : null),
    ...row('发货时间', order.delivery_time),
    ...row('物流', [order.delivery_method, order.waybill_no].filter(Boolean).join(' ')),
  ]
}
