import type { Endpoint } from '../envelope'
import type { Intention } from '../intention'
import type { PaymentOrder, PayType } from '../money'

/** For whom an offer is, as `type` says it. */
export const offerKinds = { user: 2, merchant: 3 } as const

/** The `type` of what the card says by which the owner of a store invites others to sell for it. */
export const invitationSettings = 12

/** A membership on offer. Orders name it by its place in the list, counted from 1. */
export interface OfferEntry {
  name: string
  /** The price in yuan. */
  config_value: string
  /** How many days it lasts. */
  remark: string
  /** Names what is set, where the entries are no offers. */
  config_key?: string
}

/** What is on offer unless the platform's configuration says otherwise. */
export const usualOffers: OfferEntry[] = [
  { name: '月卡', config_value: '99', remark: '31' },
  { name: '季卡', config_value: '198', remark: '93' },
  { name: '年卡', config_value: '498', remark: '372' },
]

export interface MembershipPrivilege {
  /** Empty for what has no limit to count. */
  privilege_key: string
  general_user_privilege_value: number
  vip_user_privilege_value: number
  privilege_name: string
  general_user_privilege_content: string
  vip_user_privilege_content: string
}

/** A skill that the platform certifies. */
export interface UserSkill {
  id: string
  skill_name: string
  /** In yuan. */
  opening_price: string
  opened_url: string
  unopened_url: string
  skill_image_url: string
  /** From 1 to 9; 0 before it is certified. */
  skill_level: number
}

/** What is bought, at the price that the user has seen: another one is refused. */
interface Purchase extends Partial<Intention> {
  product_name: string
  payment_amount: number | string
  payType: PayType
}

export interface MembershipsApi {
  /** `type` 4 lists the platforms on which talents publish, with their icons as `remark`. */
  'GET /global/public/type/config': Endpoint<{ type: number }, OfferEntry[]>
  /** `type` 1 for merchants, 0 for users. */
  'GET /merchantMembers/getPrivilege': Endpoint<{ type: number }, MembershipPrivilege[]>
  'POST /merchantMembers/activateMerchantMembers': Endpoint<
    Purchase & { merchant_id: string; type: number },
    PaymentOrder
  >
  'POST /userMembership/activateUserMembership': Endpoint<Purchase & { user_id: string; type: number }, PaymentOrder>
  'POST /userSkill/certificationSkill': Endpoint<Purchase & { user_id: string; skill_id: string }, PaymentOrder>
  /** Uses up one of the user's free certifications. */
  'POST /userSkill/giftSkill': Endpoint<{ user_id: string; skill_id: string } & Intention, null>
  'GET /user/jobs/config': Endpoint<{ work_level: number; configuration_type: number }, LevelRule[]>
}

/** `configuration_type` of what is known about a talent's work level. */
export const levelRules = { demands: 1, rights: 2, penalties: 3, downgrades: 4 } as const

export interface LevelRule {
  configuration_items: string
  /** Of a demand: 1 once the user meets it. */
  is_it_completed?: number
  configure_identification?: string
}

declare module '../envelope' {
  interface Api extends MembershipsApi {}
}
