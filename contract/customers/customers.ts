import type { Endpoint, PageRequest, PageResult } from '../envelope'
import type { Yuan } from '../money'

/** `sign` of a customer, as the partner has judged them at the last visit. */
export const customerSigns = { starred: 10, ordinary: 11, worthless: 12 } as const
export type CustomerSign = (typeof customerSigns)[keyof typeof customerSigns]
export const signNames: Record<CustomerSign, string> = { 11: '普通', 10: '星标', 12: '无价值' }

/** `interactive_results`: what came of speaking with a customer. */
export const followUpResults = { noAnswer: 1, useful: 2, refused: 3 } as const
export type FollowUpResult = (typeof followUpResults)[keyof typeof followUpResults]
export const followUpNames: Record<FollowUpResult, string> = { 1: '未回复', 2: '有效跟进', 3: '拒绝' }

/** `completion_status` of a step. */
export const stepStates = { open: 1, noAnswer: 2, done: 3 } as const
export type StepState = (typeof stepStates)[keyof typeof stepStates]

/** How a customer came to their partner: `clue_sources_name`. */
export const customerSources = { invited: '邀请', scanned: '扫码', claimed: '认领', assigned: '分配' } as const
export type CustomerSource = (typeof customerSources)[keyof typeof customerSources]

/** The step that opens a customer's business figures. */
export const firstPurchase = '完成小额交易'
/** The step that a customer has taken who is a contact in enterprise WeChat. */
export const contactStep = '新增企业微信'

/** A customer in a list. */
export interface CustomerRow {
  id: string
  avatar: string
  /** As the partner calls them. */
  name: string
  /** When they were added on WeChat; empty: not yet. */
  wechat_pass_time: string
  /** What they did last. */
  client_review_info: string
  sign: CustomerSign
  create_time: string
  /** "邀请", "认领", "分配" or another source. */
  clue_sources_name: string
}

/** What a popup about a customer needs. */
export interface CustomerBrief extends CustomerRow {
  /** Their user in this app; empty when they have none. */
  platform_customer_id: string
}

/** A step of looking after a customer, for which the partner earns a subsidy. */
export interface CustomerStep {
  subsidy_dimension_id_name: string
  description: string
  completion_status: StepState
}

export interface HealthNote {
  health_issues: string
  health_impact_degree: string
  years_since: string
  improve_results: string
}

/** What is stored about a customer. */
export interface CustomerProfile extends CustomerBrief {
  /** Sealed: only the server can read it. */
  phone: string
  phone_star: string
  customer_network_name: string
  platformName: string
  /** "1" 线下, "2" 小店, "3" 达人, "6" 线下导入, "8" 内部员工, "10" 公域客户. */
  customer_type: string
  customer_value_label_name: string
  level: string
  /** "black", "gray"; anything else is normal. */
  risk_level: string
  credit_score: number | null
  /** 0 女, 1 男. */
  gender: number | null
  age: string
  birthday: string
  marriage: string
  do_you_have_children: string
  work: string
  province: string
  city: string
  district: string
  demand: string
  next_visit_time: string
}

/** A customer in full, with what their orders, visits and tags come to. */
export interface Customer extends CustomerProfile {
  /** The names of their tags and, in the same order, the ids. */
  customer_tags: string
  tagsList: string[]
  health: HealthNote[]
  new_trade_time: string
  new_order_goods: string
  order_number: number
  total_amount: Yuan
  HFnum: number
  max_order_price: Yuan
  recharge_balance: Yuan
  red_envelope_amount: Yuan
  /** Pages know these two figures by two names each. */
  zero_join_count: number
  zero_purchase_times: number
  withdrawal_amount: Yuan
  total_withdrawal: Yuan
  customer_subsidy_completed: Yuan
  customer_subsidy_unfinished: Yuan
  customer_subsidy_records: CustomerStep[]
}

export interface CustomerTag {
  id: string
  name: string
  /** The group it stands in. */
  info: string
}

/** What the customers tab shows above its list. */
export interface CustomerGroups {
  starMark: number
  worthless: number
  /** How many have joined these groups since the partner last looked. */
  asteriskCount: number
  valuelessCount: number
  list: PageResult<CustomerRow>
}

export interface CustomerSearch extends PageRequest {
  name?: string
  phone?: string
}

/** A return visit: what was said, how the customer is judged, and when to ask again. */
export interface VisitRecord {
  servicer_id: string
  customer_id: string
  tarvo_id: string
  /** The customer's new `sign`. */
  customer_type: CustomerSign
  next_visit_time: string
  content: string
  platform_servicer_id: string
  imageList: string[] | ''
}

/** What came of speaking with a customer once more. */
export interface FollowUpRecord {
  fk_basic_staff_id: string
  customer_id: string
  tarvo_id: string
  imageList: string[] | ''
  add_wechat?: number
  interactive_results: FollowUpResult
  next_interaction_time: string
  content: string
}

export interface Visit {
  id: string
  /** The kind of visit. */
  name: string
  content: string
  visit_time: string
}

/** How long partners write about a visit or a call. */
export const longestVisit = 500

export interface CustomersApi {
  /** With the tab's three moments it answers the groups as well, with a `sign` the customers alone. */
  'GET /tarvoPartner/public/getCircleCustomerList': Endpoint<
    CustomerSearch & {
      expert_id: string
      sign?: CustomerSign
      claiming?: string
      asterisk?: string
      valueless?: string
      vip?: string
    },
    CustomerGroups | PageResult<CustomerRow>
  >
  'GET /tarvoPartner/public/getNewCircleFriends': Endpoint<
    CustomerSearch & { expert_id: string; month?: string },
    PageResult<CustomerRow>
  >
  /**
   * Of the caller, or of somebody who works under them. `subordinate` 2: whom their customers have brought; 3: all of
   * theirs.
   */
  'GET /tarvoPartner/public/getSubordinateCustomer': Endpoint<
    CustomerSearch & { id: string; subordinate: number },
    PageResult<CustomerRow>
  >
  'GET /tarvoPartner/public/getCircleCustomerInfo': Endpoint<{ id: string }, CustomerBrief>
  'GET /tarvoPartner/public/erpcustomer/customerInformationDetails': Endpoint<{ id: string }, Customer>
  /** The number that `phone` seals, for the customer's own partner. */
  'GET /tarvoPartner/public/erpcustomer/phone/decrypt': Endpoint<
    { phone: string; dataId: string; showName: string; fieldName: string; code: string },
    string
  >
  'GET /tarvoPartner/public/assetsAnalysis/getCustomerLabel': Endpoint<{ companyOfficeId: string }, CustomerTag[]>
  /** The whole set of tags, by ids joined with ",". */
  'POST /tarvoPartner/public/assetsAnalysis/updateCustomerLabel': Endpoint<
    { id: string; customer_tags: string; tagsIds: string },
    null
  >
  'POST /tarvoPartner/public/addVisitRecord': Endpoint<VisitRecord, null>
  'POST /customer/service/addVisitRecord': Endpoint<FollowUpRecord, null>
  /** Both days belong to the range. */
  'GET /tarvoPartner/public/erpcustomer/returnVisit': Endpoint<
    PageRequest & { id: string; startDate: string; endDate: string },
    PageResult<Visit>
  >
}

declare module '../envelope' {
  interface Api extends CustomersApi {}
}
