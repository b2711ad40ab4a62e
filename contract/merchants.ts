import type { Endpoint } from './envelope'
import type { Yuan } from './money'

/** The record that makes a user a merchant. Its id is the user's. */
export interface Merchant {
  id: string
  /** 0 a person, 1 a company. */
  entry_type: number
  /** 0 and 3 awaiting the audit, 1 rejected, 2 approved; as text from "/task/merchant/info". */
  state: number | string
  tmp_state: string
  remark: string
  name: string
  contact_number: string
  company_address: string
  id_number: string
  id_number_front_url: string
  id_number_contrary_url: string
  linkman: string
  linkman_phone: string
  company_name: string
  unified_social_credit_code: string
  business_license_url: string
  merchant_nickname: string
  avatar_url: string
  brief_introduction: string
  payment_time: string | null
  customer_service_id: string
  create_time: string

  available_amount: Yuan
  amount_to_be_settled: Yuan
  settlement_amount: Yuan
  unused_gift_money: Yuan
  /** 0 never a member. */
  is_it_a_member: number
  end_time: string | null
  /** 1 barred from publishing, until `end_time_sealing`. */
  sealing_state: number
  end_time_sealing: string | null
  positive_review_rate: string
  settlement_rate: string
  fans: number
  attention: number
  user_level: number
}

export interface MerchantsApi {
  /** Code 503 for a user who has no such record. */
  'POST /task/merchant/info': Endpoint<{ id: string }, Merchant>
}

declare module './envelope' {
  interface Api extends MerchantsApi {}
}
