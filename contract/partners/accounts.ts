import type { Endpoint } from '../envelope'
import type { StaffInfo } from '../people/account'

/** What a partner has risen to. Nobody but an active partner has a level. */
export const partnerLevels = { specialist: 1, supervisor: 2, manager: 3 } as const
export type PartnerLevel = (typeof partnerLevels)[keyof typeof partnerLevels]

const levelNames: Record<PartnerLevel, string> = { 1: '专员', 2: '主管', 3: '经理' }
export const levelName = (level: unknown) => levelNames[Number(level) as PartnerLevel] ?? '专员'

/** What has become of a partner account; the empty text where none was ever opened. */
export const activations = { active: 'HAS_BEEN_ACTIVATED', expired: 'EXPIRED', none: '' } as const
export type Activation = (typeof activations)[keyof typeof activations]

/** Whoever opens an account in enterprise WeChat joins within these days, or pays this for it, in yuan. */
export const joining = { days: 2, lateFee: 298 } as const

/** So long the customers of an ended account wait for their partner. */
export const daysCustomersWait = 30

/** Refuses whoever forwards something to an account that they don't have; the app leads them to one. */
export const noEnterpriseWeChat = '您还没有开通企业微信，请先开通。'

export interface IndicatorRow {
  id: string
  indicator_name: string
  number_indicators: number
  completed_quantity: number
  /** In percent. */
  completion_rate: number
  score_weight: number
  /** Where its button leads: JSON that describes another app, or a page. */
  go_to_program: string
  year_month: string
  /** The article that explains it. */
  doubts_and_answers: string
}

/** A partner's account, and the figures of one month. */
export interface PartnerIndicator {
  activation_status: Activation
  user_level: number
  /** The month that the figures are of. */
  start_date_time: string
  stop_date_time: string
  /** 100: all indicators are met. */
  completion_score: number
  cmpletion_progress: number
  list: IndicatorRow[]
}

export interface AccountsApi {
  /** `status` 1: the caller has an account in enterprise WeChat. */
  'POST /tarvoPartner/public/get/User': Endpoint<{ userid: string }, { status: number }>
  /** Opens one for the caller; it has worked with an `errcode` of 0. */
  'POST /tarvoPartner/public/addUser': Endpoint<{ full_id: string }, { errcode: number; errmsg: string }>
  /** Always the caller's own. `yearMonth` as "YYYY-MM". */
  'GET /indicator_statistics/queryPersonalIndicatorByStaffId': Endpoint<
    { staffId: string; yearMonth: string },
    PartnerIndicator
  >
  /** `complete_status` 1: the partner account is open. */
  'GET /user/public/query_user_info': Endpoint<{ staff_id: string }, Partial<StaffInfo> & { complete_status: number }>
}

declare module '../envelope' {
  interface Api extends AccountsApi {}
}
