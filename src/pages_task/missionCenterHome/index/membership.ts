/*
 * Turns a merchant's rate and membership into the texts shown. The state comes from
 * membershipState, whose isMember also picks the button: renewing for a member, opening one
 * otherwise.
 */
import { membershipState } from '@/subjects/people/memberships/state'
import type { Merchant } from '@contract/merchants'

/** "98.50" is 98.50%, "98.00" is 98%; without any there is nothing to tell. */
export const rateText = (rate: string) => (Number(rate) > 0 ? `${rate.replace('.00', '')}%` : '暂无')

export function membershipOf(
  merchant: Pick<Merchant, 'is_it_a_member' | 'end_time'>,
  now?: Parameters<typeof membershipState>[2],
) {
  const { line, isMember } = membershipState(merchant, '商家VIP', now)
  return { line, button: isMember ? '续费会员' : '立即开通' }
}
