import { moment } from '@/common/util/moment'

export interface Membership {
  /** 0 or nothing: never a member. */
  is_it_a_member?: unknown
  end_time?: unknown
}

const day = 86_400_000

/** What a member card says. `product` is what somebody without a membership is offered. */
export function membershipState({ is_it_a_member, end_time }: Membership, product: string, now = moment()) {
  const isMember = Number(is_it_a_member || 0) !== 0
  if (!isMember) return { isMember, action: '开通', line: `开通${product}享受更多便捷服务` }
  const end = moment(`${end_time as string}`)
  const over = now.valueOf() - end.valueOf()
  const line = over > 0 ? `会员已过期${Math.floor(over / day)}天` : `有效期至：${end.format('YYYY-MM-DD')}`
  return { isMember, action: '续费', line }
}
