import type { Endpoint, PageRequest, PageResult } from '../envelope'
import type { Yuan } from '../money'
import { partnerLevels } from './accounts'

export type SubsidyKind = 'customer_subsidy' | 'team_member_subsidy' | 'departmental_subsidy'

/** The kinds of subsidy, and the level from which on a partner gets each. */
export const subsidyKinds: { kind: SubsidyKind; name: string; level: number }[] = [
  { kind: 'customer_subsidy', name: '客户服务补贴', level: partnerLevels.specialist },
  { kind: 'team_member_subsidy', name: '组员培养补贴', level: partnerLevels.supervisor },
  { kind: 'departmental_subsidy', name: '部门业绩补贴', level: partnerLevels.manager },
]

/** What a partner gets at least, in cents, who meets all indicators of a month. */
export const guaranteedSubsidy = 1000_00

/** What each customer brings who does what an indicator asks for, in cents. */
export const indicatorCents = {
  wechat: 5_00,
  privacy: 50,
  founder: 50,
  company: 50,
  app: 5_00,
  vote: 3_00,
  zero: 5_00,
  health: 10_00,
  deal: 5_00,
} as const
export type IndicatorKey = keyof typeof indicatorCents

/** What they are called. Figures tell them apart by these names. */
export const indicatorNames: Record<IndicatorKey, string> = {
  wechat: '新增企业微信客户数',
  privacy: '个人隐私象限传达客户数',
  founder: '创始人信息传达客户数',
  company: '企业价值传达客户数',
  app: '下载TarvoAPP客户数',
  vote: '完成投票客户数',
  zero: '完成零元购客户数',
  health: '完成健康问卷客户数',
  deal: '完成小额交易客户数',
}

/** A new contact brings most when the partner has invited them, and least when they have come by themselves. */
export const contactCents = { invited: indicatorCents.wechat, fromPool: 3_00, scanned: 50 } as const

/** One thing that customers are to be led to, and how far the partner is with it. */
export interface SubsidyIndicatorProgress {
  indicator_name: string
  value_key: string
  completed_quantity: number
  number_indicators: number
  /** In percent. */
  completion_rate: number
  /** For each customer, and for all so far. */
  subsidy_amount: Yuan
  amount_obtained: Yuan
}

/** How a member of the partner's division does. */
export interface SubsidyMemberProgress {
  /** Of their staff record. */
  user_id: string
  user_name: string
  /** With stars in its middle. */
  user_phone: string
  user_avatar: string
  completion_rate: number
  completion_performance: Yuan
  distance_completion_performance: Yuan
}

interface Lacking {
  /** What the partner still has to do before any of it is paid. */
  lacks?: string
}

export interface SubsidyAmounts extends Lacking {
  have_obtained: Yuan
  unattained: Yuan
}

interface Members {
  completed: SubsidyMemberProgress[]
  unfinished: SubsidyMemberProgress[]
}

/** What stands in `indicator_info` depends on the kind that was asked for. */
export interface SubsidyDetails {
  subsidy_info: SubsidyAmounts
  indicator_info: SubsidyIndicatorProgress[] | Members | (Members & { target_performance: number })
  start_date_time: string
  stop_date_time: string
}

export interface GuaranteedSubsidy extends Lacking {
  total_subsidy: Yuan
  customer_service_subsidy: Yuan
  team_member_training_subsidy: Yuan
  departmental_performance_subsidy: Yuan
}

/** What a customer brings in a month, and what is still open with them. */
export interface CustomerSubsidySummary {
  customer_id: string
  customer_name: string
  /** With stars in its middle, as in the next one. */
  customer_phone: string
  customer_avatar: string
  completed: Yuan
  unfinished: Yuan
}

/** A customer who has met an indicator. */
export interface CustomerSubsidyRecord {
  id: string
  customer_id: string
  customer_name: string
  customer_phone: string
  customer_avatar: string
  completion_time: string
  subsidy_amount: Yuan
  description: string
}

/** `staff_id` is the caller's own or, where it may be, that of a member of their division. */
export interface SubsidyApi {
  'GET /indicator_statistics/query_guaranteed_subsidy': Endpoint<
    { staff_id: string; year_month: string },
    GuaranteedSubsidy
  >
  'GET /indicator_statistics/query_guaranteed_subsidy_details': Endpoint<
    { staff_id: string; year_month: string; subsidyt_type: SubsidyKind },
    SubsidyDetails
  >
  'GET /indicator_statistics/query_today_pending_targets': Endpoint<
    { staff_id: string },
    SubsidyAmounts & { list: SubsidyIndicatorProgress[] }
  >
  'POST /tarvoPartner/public/query_worker_customer_subsidy_detail': Endpoint<
    { staff_id: string; search_criteria: string; start_date_time: string; stop_date_time: string },
    CustomerSubsidySummary[]
  >
  'POST /tarvoPartner/public/query_customer_subsidy_records_by_partner': Endpoint<
    PageRequest & {
      staff_id: string
      start_date_time: string
      stop_date_time: string
      subsidy_dimension_id: string
      keyword: string
    },
    PageResult<CustomerSubsidyRecord>
  >
}

declare module '../envelope' {
  interface Api extends SubsidyApi {}
}
