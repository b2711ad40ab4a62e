import type { Endpoint } from '../envelope'

/** How an account stands: `state` 1 is banned, or will be from `start_time_sealing`. The other fields are about that ban. */
interface Account {
  id: string
  name: string
  state: 0 | 1
  start_time_sealing: string | null
  end_time_sealing: string | null
  reason_for_suspension: string | null
  sealing_operation_name: string | null
  sealing_operation_time: string | null
}

export interface UserAccount extends Account {
  phone: string
  /** Since when there is an account. */
  job_date: string
}

export interface MerchantAccount extends Account {
  /** 0 a person, 1 a company. */
  entry_type: number
  contact_number: string
  create_date: string
  /** Since when the account publishes tasks. */
  job_date: string
  company_name: string
  company_address: string
}

/** The days are banned from the first to the last, both of them whole. */
interface BanChange {
  id: string
  /** 0 ends every ban of the account, and needs nothing else. */
  state: 0 | 1
  start_time_sealing?: string
  end_time_sealing?: string
  reason_for_suspension?: string
}

/** Who looks for one person types more than this finds. */
export const mostFound = 50

export const longestBanReason = 300

export interface BansApi {
  'POST /operation/user/search': Endpoint<{ search: string }, UserAccount[]>
  'POST /operation/merchant/search': Endpoint<{ search: string }, MerchantAccount[]>
  /** Bars a user from signing in, or lets the user in again. */
  'POST /operation/user/state/edit': Endpoint<BanChange, null>
  /** Bars a merchant from publishing tasks, or allows it again. */
  'POST /operation/merchant/state/edit': Endpoint<BanChange, null>
}

declare module '../envelope' {
  interface Api extends BansApi {}
}
