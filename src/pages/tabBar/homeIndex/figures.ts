/*
 * Turns answers of the statistics servers into texts for the home tab. dataOf opens the envelope,
 * and the summary it gives can be handed to customerFigures or redPacketFigures, which format it
 * field by field. The difference between undefined and an empty object must survive that path: the
 * first ends as "--", the second as "0".
 */
import { roundTo } from '@/common/util/money'
import { placeMark } from '@/subjects/goods/rankings/places'
import type { StatsResponse } from '@contract/envelope'
import type { CustomerSummary, RedPacketSummary, ZeroBuyGoods } from '@contract/goods/shop'

export type Period = 'today' | 'all'

export interface Figure {
  label: string
  /**
   * Already formatted text, which can also be "--".
   */
  value: string
}

/** The statistics servers answer with an envelope of their own. */
export const dataOf = <Data>(answer: StatsResponse<Data>) =>
  /^0+$/.test(`${answer.status}`) ? ((answer.data ?? {}) as Partial<Data>) : undefined

/** At most two decimals, and "0" for what is missing or no number. */
export function formatStatNumber(value: unknown) {
  // Number turns an empty string into 0 and "many" into NaN, which the next line catches; "100.00"
  // loses its decimals here.
  const number = Number(value ?? 0)
  return Number.isFinite(number) ? `${roundTo(number, 2)}` : '0'
}

/**
 * The order of the pairs is the order of the figures returned.
 */
const customerLabels: [keyof CustomerSummary, string][] = [
  ['active_customer_count', '活跃客户'],
  ['order_customer_count', '下单客户'],
  ['repurchase_customer_count', '复购客户'],
  ['turntable_join_count', '参与抽奖'],
  ['zero_buy_join_count', '参与零元购'],
  ['red_packet_join_count', '红包提现人数'],
]

/** Without an answer nobody is told that there is nothing. */
const figureIn = <Summary extends object>(summary: Summary | undefined, field: keyof Summary) =>
  summary ? formatStatNumber(summary[field]) : '--'

/**
 * The period changes only the label, so the caller must pass the summary that belongs to it:
 * "today" with active_customer_count 110 gives 今日活跃客户 and "110".
 */
export const customerFigures = (period: Period, summary?: Partial<CustomerSummary>): Figure[] =>
  customerLabels.map(([field, label]) => ({
    label: (period === 'today' ? '今日' : '累计') + label,
    value: figureIn(summary, field),
  }))

export const redPacketFigures = (summary?: Partial<RedPacketSummary>): Figure[] => [
  { label: '已发金额', value: figureIn(summary, 'today_distribute_amount') },
  { label: '小程序剩余额度', value: figureIn(summary, 'mini_remain_amount') },
  { label: 'APP剩余额度', value: figureIn(summary, 'app_remain_amount') },
]

export const zeroBuyRow = ({ rank, goods_name, goods_image, received_count, remain_stock_num }: ZeroBuyGoods) => ({
  goods_name,
  cover: goods_image,
  badge: placeMark(rank),
  received: received_count,
  remain: remain_stock_num,
})
export type ZeroBuyRow = ReturnType<typeof zeroBuyRow>
