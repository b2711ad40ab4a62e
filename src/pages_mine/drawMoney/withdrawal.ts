/*
 * Supplies the preset amounts and the notes for a withdrawal, and words what the user hears once
 * one has been accepted.
 */
import { $cal } from '@/common/util/money'
import { moment } from '@/common/util/moment'
import { wechatDay } from '@contract/money'

export const presets = [5, 10, 50, 100, 200]

/**
 * Divided by 100, as the notes name the sum in yuan.
 */
const atOnce = wechatDay.atOnce / 100
export const notes = [
  `当日累计提现在${atOnce}元及以内，提现在${wechatDay.minutes}分钟内到账。`,
  `当日累计提现金额超过${atOnce}元，需要人工确认，预计1-2个工作日到账。`,
  `每日只能提现${wechatDay.most}次。`,
]

/** When the money is there, and what the tax office keeps of it. */
export function told(
  amount: number,
  { received_amount, arrival_time }: { received_amount: number; arrival_time: string },
) {
  // If the full amount arrives the difference is 0, and the spread of an empty array leaves the
  // arrival line alone.
  const tax = $cal.accSub(amount, received_amount)
  return [
    `预计${moment(arrival_time).format('MM-DD HH:mm')}到账`,
    ...(tax > 0 ? [`已代扣个税${tax.toFixed(2)}元，实际到账${received_amount.toFixed(2)}元`] : []),
  ]
}
