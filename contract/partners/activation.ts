import type { Endpoint, Nothing, StatsEndpoint } from '../envelope'
import type { Yuan } from '../money'

/** How many people somebody has to invite to become a partner for free. */
export const invitationTarget = 30

/** Goods of the mini program that open a partner account for whoever buys them. */
export interface PartnerGoods {
  goods_id: string
  goods_name: string
  goods_image: string
  /** What the package is called. */
  suite_name: string
  retail_price: Yuan
  /** For how long they open the account: "2个月". */
  category_name: string
}

export interface ActivationApi {
  /** Always the caller's own. */
  'POST /qelapi/partner/queryInviteProgress': StatsEndpoint<
    { partner_id: string },
    { invite_count: number; target_count: number }
  >
  'POST /qel_project/public/open_partnership_account': Endpoint<
    { staff_id: string; characteristic: 'INVITATION_ACTIVATE' },
    null
  >
  'POST /qelapi/goods/vipGoods': StatsEndpoint<Nothing, { goods: PartnerGoods[] }>
}

declare module '../envelope' {
  interface Api extends ActivationApi {}
}
