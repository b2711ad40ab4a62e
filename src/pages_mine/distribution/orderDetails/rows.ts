/*
 * Builds the rows of a sample order from its state and its newest carrier event. The stored text
 * is parsed into a list of events, of which the rows use the first alone, so the list must be
 * newest first. Rows that don't apply become false or empty text and are filtered out at the end,
 * which keeps the rest in order.
 */
import type { DetailRow } from '@/components/DetailRows.vue'
import { payTypes, type PayType } from '@contract/money'
import { sampleStates as states, type InfluencerSample, type SampleState } from '@contract/distribution/samples'
import type { LogisticsTrace } from '@contract/goods/mallOrders'
import { isIn } from '@contract/states'

const signed = '签收'
/** What an event of the carrier means, by the first word of these that it holds. */
const words: [word: string, state: string][] = [
  [signed, '已签收'],
  ['派送', '派送中'],
  ['揽收', '已揽收'],
]
/**
 * The order of the words decides when a text holds several; a text with none of them counts as
 * under way.
 */
export const traceState = ({ AcceptStation }: Pick<LogisticsTrace, 'AcceptStation'>) =>
  words.find(([word]) => AcceptStation.includes(word))?.[1] ?? '运输中'

/** Newest first. A text that can't be read tells of no events. */
export function tracesOf(text: string | null | undefined): LogisticsTrace[] {
  // Missing or empty text is read as an empty list, broken JSON ends in the catch, and valid JSON
  // that is no array is turned away by the check.
  try {
    const read: unknown = JSON.parse(text || '[]')
    return Array.isArray(read) ? read : []
  } catch {
    return []
  }
}

/**
 * A method without an entry, such as 0, is shown as a free sample.
 */
const payments: Partial<Record<PayType | 0, string>> = {
  [payTypes.wechat]: '微信支付',
  [payTypes.alipay]: '支付宝支付',
}

/** What is known of an order, as far as it has come. */
export function rowsOf(order: InfluencerSample, [latest]: LogisticsTrace[]): DetailRow[] {
  const isAt = (...wanted: SampleState[]) => isIn(wanted, Number(order.order_status))
  const passed = isAt(states.paid, states.shipped, states.completed)
  // Without an event this is empty text or null rather than false, and the row is left out all the
  // same.
  const sent = isAt(states.shipped, states.completed) && order.latest_logistics_trajectory
  // Only a signed parcel has an arrival time; a completed order whose latest event says otherwise
  // shows the row blank.
  const arrived = latest?.AcceptStation.includes(signed) ? latest.AcceptTime : ''
  const rows: (DetailRow | false | '')[] = [
    { label: '订单编号', text: order.order_no, copied: true },
    passed && { label: '支付方式', text: payments[order.payment_method] ?? '免费寄样' },
    { label: '创建时间', text: order.create_time },
    isAt(states.refused) && { label: '客服审核时间', text: order.review_time },
    passed && { label: '下单时间', text: order.payment_time },
    sent && { label: '发货时间', text: order.delivery_time },
    isAt(states.completed) && { label: '到货时间', text: arrived },
    (passed || !!order.returned_time) &&
      Number(order.payment_amount) > 0 && {
        label: '费用返还',
        text: order.returned_time || '达人通过专属链接出单并过了退货期后返还',
      },
  ]
  return rows.filter((row): row is DetailRow => !!row)
}
