import type { Endpoint } from './envelope'
import type { Intention } from './intention'
import type { PaymentOrder, PayType, Yuan } from './money'
import type { RelationState } from './people/relations'

/** What entering costs, in yuan, unless the platform's configuration says otherwise under this name. */
export const usualEntryFees = { individual: '100', company: '200' } as const
export const entryFeeSetting = { type: '3', name: '入驻费用' } as const
export const entryFeeKey = (entryType: unknown) => (Number(entryType) ? 'company' : 'individual')

/** What becomes of the fee when an entry is refused. */
export const feeOfRefused = '已支付的入驻费用不退还，重新提交不再收费。'

/** The record that makes a user a merchant. Its id is the user's. */
export interface Merchant {
  id: string
  /** 0 a person, 1 a company. */
  entry_type: number
  /** As text from "/task/merchant/info". */
  state: EntryState | `${EntryState}`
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
  /** When the entry fee was paid. */
  payment_time: string | null
  /** 1: nobody audits the entry until the fee is paid. */
  is_fee_due: number
  /** Rises with each change of the papers. Whoever decides names the one they have read. */
  version: number
  customer_service_id: string
  create_time: string

  available_amount: Yuan
  amount_to_be_settled: Yuan
  settlement_amount: Yuan
  unused_gift_money: Yuan
  /** What penalties have taken beyond the balance: the next money to come in pays it. */
  debt: Yuan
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

/** What everybody may see of a merchant. */
export type MerchantCard = Pick<
  Merchant,
  | 'id'
  | 'name'
  | 'avatar_url'
  | 'entry_type'
  | 'is_it_a_member'
  | 'end_time'
  | 'brief_introduction'
  | 'positive_review_rate'
  | 'settlement_rate'
  | 'fans'
  | 'attention'
  | 'user_level'
>

/** A merchant as a talent sees them. */
export interface MerchantSummary {
  id: string
  isAttention: RelationState
  brief_introduction: string
  /** From 0 to 5. */
  starNum: number
  fansNum: number
  taskTotal: number
  /** Per cent; nothing before there is anything to judge by. */
  positive_review_rate: number | null
  settlement_rate: number | null
}

/** `state` of a merchant's entry. */
export const entryStates = {
  /** Awaiting the audit, or the fee. */
  applied: 0,
  rejected: 1,
  approved: 2,
  /** An approved merchant has changed the papers. */
  changed: 3,
} as const
export type EntryState = (typeof entryStates)[keyof typeof entryStates]
/** Staff have approved the merchant once, who goes on while they look at later changes. */
export const admittedStates: readonly EntryState[] = [entryStates.approved, entryStates.changed]
/** Staff have to look at the papers. */
export const statesToAudit: readonly EntryState[] = [entryStates.applied, entryStates.changed]

/** How long the texts of an entry may be. */
export const entryLimits = {
  name: 20,
  linkman: 20,
  company_name: 20,
  company_address: 40,
  unified_social_credit_code: 40,
  brief_introduction: 100,
} as const
/** The same for somebody without a company. */
export const personLimits = { ...entryLimits, company_address: 30 } as const

/** What the applicant fills in; the server takes nothing else of what is sent. */
export const entryFields = [
  'entry_type',
  'name',
  'contact_number',
  'company_address',
  'id_number',
  'id_number_front_url',
  'id_number_contrary_url',
  'linkman',
  'linkman_phone',
  'company_name',
  'unified_social_credit_code',
  'business_license_url',
  'merchant_nickname',
  'avatar_url',
  'brief_introduction',
] as const
export type MerchantEntry = Pick<Merchant, (typeof entryFields)[number]>

/** What an entry needs, in the order in which it is asked for, with what is told when it is missing. */
export const neededForEntry = (entry_type: unknown): [field: keyof MerchantEntry, missing: string][] => [
  ['id_number_front_url', '请上传身份证头像面！'],
  ['id_number_contrary_url', '请上传身份证国徽面！'],
  ...(Number(entry_type) ? neededOfCompany : neededOfPerson),
]
const neededOfPerson: ReturnType<typeof neededForEntry> = [
  ['name', '请输入姓名！'],
  ['id_number', '请输入身份证号！'],
  ['contact_number', '请输入联系电话！'],
]
const neededOfCompany: ReturnType<typeof neededForEntry> = [
  ['business_license_url', '请上传营业执照！'],
  ['name', '请输入法人姓名！'],
  ['id_number', '请输入法人身份证号！'],
  ['company_name', '请输入公司名称！'],
  ['company_address', '请输入公司地址！'],
  ['unified_social_credit_code', '请输入统一社会信用代码！'],
  ['linkman', '请输入公司联系人姓名！'],
  ['linkman_phone', '请输入公司联系人电话！'],
]

/** The items of a paper that text recognition tells apart. */
export type RecognisedItem = '姓名' | '公民身份号码' | '单位名称' | '地址' | '社会信用代码'

/** What text recognition has read on a picture: JSON of a `RecognisedWords`. */
export interface RecognisedWords {
  words_result: Partial<Record<RecognisedItem, { words: string }>>
}

type OwnEntry = { code: 'RWSJRZB'; id: string }
type SentEntry = Partial<MerchantEntry> & { id?: string }

export interface MerchantsApi {
  /**
   * The whole record for its owner, the public part of it for everybody else. Code 503 for a user who has no
   * such record.
   */
  'POST /task/merchant/info': Endpoint<{ id: string }, Merchant | MerchantCard>
  'POST /task/public/merchant/info': Endpoint<{ id: string }, MerchantCard>
  'GET /merchant/tasks/findMerchantInfo': Endpoint<{ merchantId: string }, MerchantSummary>
  /** Only the caller's own; nothing for somebody without a record. */
  'POST /task/getMerchantInfoById': Endpoint<{ id: string }, Merchant | null>
  /** For the owner and for those who audit entries. */
  'GET /customer/service/enter/queryById': Endpoint<{ id: string; code?: 'RWSJRZB' }, Merchant>

  /** The one-page forms. They need no code and no fee. */
  'POST /task/merchant/info/add': Endpoint<SentEntry & OwnEntry, Merchant>
  'POST /task/merchant/info/edit': Endpoint<SentEntry & OwnEntry, Merchant>
  /** The wizard, whose contact phone has to be proven and whose first entry costs a fee. Refuses with code 400. */
  'POST /task/merchant/info/saveOrUpdate': Endpoint<SentEntry, Merchant>
  'POST /task/merchant/info/edit/avatar': Endpoint<OwnEntry & { avatar_url: string }, null>
  'POST /task/merchant/edit/brief/introduction': Endpoint<OwnEntry & { brief_introduction: string }, null>

  /** What stands on an identity card or a licence: JSON of `RecognisedWords`. */
  'GET /task/imageIdentify/idcard': Endpoint<{ imageUrl: string }, string>
  'GET /task/imageIdentify/businessLicense': Endpoint<{ imageUrl: string }, string>
  /** Refuses, with code 400, a number that can't exist or that stands in somebody else's record. */
  'GET /task/checkIdCard': Endpoint<{ id_number: string; id: string }, null>
  /** Proves a contact's phone number for the entry. Refuses with code 400. */
  'POST /task/public/checkSmscode': Endpoint<{ phone: string; smsmode: string }, null>
  /** The entry fee, worked out by the server. */
  'POST /task/payForSettledFee': Endpoint<
    { id: string; payType: PayType; product_name: string; payment_amount: number | string } & Partial<Intention>,
    PaymentOrder
  >

  /** `state` "2" approves the `version` that was read, "1" rejects it for the reason in `remark`. */
  'POST /task/merchant/info/audit/check': Endpoint<
    OwnEntry & { state: '1' | '2'; version: number; remark?: string },
    null
  >
}

declare module './envelope' {
  interface Api extends MerchantsApi {}
}
