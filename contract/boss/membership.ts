import type { Endpoint, Nothing } from '../envelope'
import type { Intention } from '../intention'
import type { PaymentOrder, PayType } from '../money'

/** `configuration_type` of what the membership page shows. */
export const memberTexts = { prices: 1, basics: 2, more: 3 } as const
export type MemberText = (typeof memberTexts)[keyof typeof memberTexts]

/** What every leader of a team has; a team that sells more gets more. */
export const firstLevel = { members: 5, hundredthsOfPercent: 50 } as const

/** The kind of offers that BOSS memberships are, in the platform's configuration. */
export const bossOffers = 7

/** `configuration_items` of the benefits that have a page of their own. */
export const benefitsWithPages = { dailyWork: '完成每日任务', bonus: '额外奖金' } as const

export interface BossMemberConfigItem {
  /** Of a price: yuan. */
  configuration_content?: string
  /** Of a price its name, of a benefit its second line. */
  configuration_items: string
  /** What the price saves, in yuan. */
  province_establishment?: number
  /** What the pay button says beside it. */
  remark?: string
  /** Sent with the payment. */
  configure_identification?: string
  grade?: number
  configure_icon?: string
  configuration_name?: string
}

/** What a user has to have done before the first purchase; 1: done. */
export interface OpenConditions {
  do_work: number
  bind_platform: number
  wx_friends: number
}

/** A ready picture that leads customers to whoever passes it on: a row of the table "YLSCK". */
export interface DrainageMaterial {
  id: string
  name: string
  /** The least work level that may open it. */
  grade: string
  imgUrl: string
}

/** What the server says while it still draws. */
export const stillDrawing = '生成中，请稍后...'

export interface BossMembershipApi {
  'GET /boss/member/config': Endpoint<{ configuration_type: MemberText }, BossMemberConfigItem[]>
  'GET /boss/member/openConditions': Endpoint<Nothing, OpenConditions>
  /** A screenshot of the user's friends at WeChat. 1: it will do. */
  'POST /boss/member/wxFriends': Endpoint<{ url: string }, number>
  'POST /boss/member/membershipPay': Endpoint<
    Partial<Intention> & {
      product_name: string
      payment_amount: number | string
      configure_identification: string
      grade: number
      payType: PayType
    },
    PaymentOrder
  >
  /** The same purchase for whoever has a team, by the place of the offer. */
  'POST /boss/member/openMembership': Endpoint<
    Partial<Intention> & {
      id: string
      user_id: string
      type: number
      product_name: string
      payment_amount: number | string
      payType: PayType
    },
    PaymentOrder
  >
  /** Draws the user's own QR code on a picture; answers its address, or `stillDrawing`. */
  'POST /boss/member/drainageMaterialImageGeneration': Endpoint<
    { meId: string; imgUrl: string; type: '' | 'rebuild' },
    string
  >
}

declare module '../envelope' {
  interface Api extends BossMembershipApi {}
}

declare module '../forms/tables' {
  interface TableRecords {
    YLSCK: DrainageMaterial
  }
}
