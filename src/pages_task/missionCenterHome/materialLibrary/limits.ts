import { moment } from '@/common/util/moment'
import type { Merchant } from '@contract/merchants'
import type { MembershipPrivilege } from '@contract/people/memberships'

/** What a merchant without a membership is told about their groups of materials. */
export function membershipNotice(
  { is_it_a_member, end_time }: Pick<Merchant, 'is_it_a_member' | 'end_time'>,
  now = moment(),
) {
  if (!Number(is_it_a_member)) return '您还未开通VIP会员，普通用户只可创建2个商品素材库'
  return end_time && moment(end_time).valueOf() < now.valueOf()
    ? '您的VIP会员权限已过期，普通用户只可创建2个商品素材库'
    : ''
}

type Limits = Pick<MembershipPrivilege, 'general_user_privilege_value' | 'vip_user_privilege_value'>

/** Why there can't be another group. While the limits are unknown, the server decides. */
export function groupProblem(groups: number, memberStatus: number, limits?: Limits) {
  const most = memberStatus ? limits?.vip_user_privilege_value : limits?.general_user_privilege_value
  return most === undefined || groups < most ? '' : `${memberStatus ? '' : '非'}VIP商家最多新建${most}个素材!`
}
