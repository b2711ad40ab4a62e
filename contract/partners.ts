import type { Endpoint } from './envelope'
import type { StaffInfo } from './people/account'

export interface IndicatorRow {
  indicator_name: string
  number_indicators: number
  completed_quantity: number
  completion_rate: number
  score_weight: number
  /** Where its button leads: JSON that describes another app, or a page. */
  go_to_program: string
  year_month: string
  /** The article that explains it. */
  doubts_and_answers: string
}

/** A partner's subsidy plan, and the figures of one month. */
export interface PartnerIndicator {
  /** "HAS_BEEN_ACTIVATED", "EXPIRED"; anything else: never opened. */
  activation_status: string
  start_date_time: string
  stop_date_time: string
  /** 100: all indicators are met. */
  completion_score: number
  cmpletion_progress: number
  list: IndicatorRow[]
}

/** A partner's store in the WeChat mini program: a row of the table "XCXFXDPGL". */
export interface StoreInfo {
  id: string
  store_avatar: string
  store_name: string
  brief_introduction: string
  /** The partner's contact card in enterprise WeChat, as a picture of its QR code. */
  personal_wechat_qr_code: string
}

export interface PartnersApi {
  /** Always the caller's own; nothing for users without a store. */
  'GET /wxdistribution/getStoreInfo': Endpoint<{ id: string }, StoreInfo | null>
  /** `status` 1: the partner account is open. */
  'POST /tarvoPartner/public/get/User': Endpoint<{ userid: string }, { status: number }>
  /** `yearMonth` as "YYYY-MM". */
  'GET /indicator_statistics/queryPersonalIndicatorByStaffId': Endpoint<
    { staffId: string; yearMonth: string },
    PartnerIndicator
  >
  /** `complete_status` 1: the partner plan is open. */
  'GET /user/public/query_user_info': Endpoint<{ staff_id: string }, Partial<StaffInfo> & { complete_status: number }>
}

declare module './envelope' {
  interface Api extends PartnersApi {}
}

declare module './forms/tables' {
  interface TableRecords {
    XCXFXDPGL: StoreInfo
  }
}
