import { moment } from '@/common/util/moment'
import type { Merchant } from '@contract/merchants'

/** "98.50" is 98.50%, "98.00" is 98%; without any there is nothing to tell. */
export const rateText = (rate: string) => (Number(rate) > 0 ? `${rate.replace('.00', '')}%` : '暂无')

export function membershipOf({ is_it_a_member, end_time }: Pick<Merchant, 'is_it_a_member' | 'end_time'>, now = moment()) {
  if (Number(is_it_a_member) === 0) return { line: '开通商家VIP享受更多便捷服务', button: '立即开通' }
  const end = moment(end_time)
  const over = now.valueOf() - end.valueOf()
  const line =
    over > 0 ? `会员已过期${Math.floor(over / 86_400_000)}天` : `有效期至：${end.format('YYYY-MM-DD')}`
  return { line, button: '续费会员' }
}
