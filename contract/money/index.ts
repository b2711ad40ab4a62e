import type { ApiResponse, Endpoint, Nothing, PageRequest, PageResult } from '../envelope'
import type { Intention } from '../intention'
import { statesIn } from '../states'
import type { TaskState } from '../tasks/tasks'

/** An amount in yuan as it is shown, with two decimals: "12.50". */
export type Yuan = string

/** How money is paid in or out, as `payType` says it. */
export const payTypes = { wechat: 1, alipay: 2, bankCard: 3 } as const
export type PayType = (typeof payTypes)[keyof typeof payTypes]

/** What one withdrawal may be, in cents: from a talent's wallet, and from a merchant's funds. */
export const withdrawalLimits = {
  alipay: { least: 10, most: 200_00 },
  bankCard: { least: 10_00 },
  wechat: { least: 1 },
  funds: { least: 30, most: 200_00 },
} as const
/**
 * Within how many hours they arrive, and merchants have back what an ended task hasn't used. WeChat has times of its own,
 * in `wechatDay`.
 */
export const payoutHours = { alipay: 2, bankCard: 24, funds: 24, unused: 72 } as const
/** From this amount on the tax office wants to know who is paid. */
export const namedFrom = 10_00
/** What users pay, in cents, to prove their name again after the tax office refused it. */
export const secondProofFee = 1_00
/** Withdrawals to WeChat in one day: how many there may be, and up to which sum, in cents, they arrive in a few minutes. */
export const wechatDay = { most: 3, atOnce: 50_00, minutes: 1 } as const

/** The least that a merchant tops up by, in cents. */
export const leastRecharge = 10_00
/** What the provider takes for topping up inside the app, in per cent. */
export const rechargePercent = 1
export const rechargeFee = (cents: number) => Math.round((cents * rechargePercent) / 100)

/** The most of a task's cost that gift money pays, in per cent. */
export const giftPercent = 10
export const giftShare = (cents: number) => Math.floor((cents * giftPercent) / 100)

/** `icon_type` of a `WalletBill`. Earnings from orders and teams have none; their `way` tells them. */
export const walletBillKinds = { fee: 0, redPacket: 1, task: 2, service: 3, withdrawal: 4 } as const
export type WalletBillKind = (typeof walletBillKinds)[keyof typeof walletBillKinds]

/** `money_state` of a `WalletBill`. */
export const moneyStates = {
  /** Earned, and available from `thaw_time`: from customer service, from a task. */
  frozen: 10,
  frozenPay: 12,
  settled: 20,
  /** A task's pay that was taken back. */
  returned: 30,
  withdrawing: 40,
  withdrawingStill: 41,
  withdrawn: 50,
  withdrawalFailed: 60,
} as const
export type MoneyState = (typeof moneyStates)[keyof typeof moneyStates]
const isFrozen: Record<MoneyState, boolean> = {
  [moneyStates.frozen]: true,
  [moneyStates.frozenPay]: true,
  [moneyStates.settled]: false,
  [moneyStates.returned]: false,
  [moneyStates.withdrawing]: false,
  [moneyStates.withdrawingStill]: false,
  [moneyStates.withdrawn]: false,
  [moneyStates.withdrawalFailed]: false,
}
/** Earned, and not yet to be used. */
export const frozenStates = statesIn(isFrozen, true)

/** `way` of a `WalletBill`. Earnings without an `icon_type` are known by nothing else. */
export const walletWays = {
  proof: '实名认证',
  redPacket: '日常任务',
  task: '赏金任务',
  service: '客服审核收入',
  orders: '订单收益结算',
  team: 'BOSS收益-提成',
  influencers: '达人分销佣金',
  cashBack: '样品返现',
  subsidy: '平台补贴',
  reward: '平台奖励',
  toAlipay: '支付宝提现',
  toWechat: '微信提现',
  toBankCard: '银行卡提现',
} as const
/** `business_name` of what staff of the customer service earn. It has no task worth naming. */
export const servicePay = '客服结算'

/** One movement of a talent's money: a row of the table "WDSZMX". */
export interface WalletBill {
  id: string
  bill_number: string
  icon_type: WalletBillKind | null
  way: string
  business_name: string
  task_name: string
  task_number: string
  merchant_name: string
  /** Signed; of a withdrawal, what left the balance, tax included. */
  amount: Yuan
  paying_taxes: Yuan
  refund_amount: Yuan
  /** What could be withdrawn after the movement. */
  balance: Yuan
  money_state: MoneyState
  time: string
  change_record_time: string | null
  create_time: string
  end_time: string | null
  thaw_time: string | null
  remark: string
}

/** `type` of a `MerchantBill`. */
export const merchantBillTypes = { in: 1, out: 2, settlement: 3, refund: 4, freeze: 5, penalty: 6 } as const
export type MerchantBillType = (typeof merchantBillTypes)[keyof typeof merchantBillTypes]

/** How the money of a `MerchantBill` moved: from or to where. */
export const withdrawMethods = { none: 0, wechat: 1, alipay: 2, frozen: 3, available: 4, bankCard: 5 } as const
export type WithdrawMethod = (typeof withdrawMethods)[keyof typeof withdrawMethods]

/** The title of a freeze that goes the other way. */
export const movedBack = '转至可用金额'
/** The title of frozen money that another task of the merchant gets. */
export const handedOver = '转至新发布的工作'

/** How the title of a platform's fee for a task begins. */
export const serviceFee = '技术服务费'
/** What names the bills for samples: there is no task behind them that could be opened. */
export const sampleWork = '寄样工作'

/** One movement of a merchant's money: a row of the table "RWSJZDB". */
export interface MerchantBill {
  id: string
  bill_number: string
  merchant_id: string
  date: string
  type: MerchantBillType
  type_name: string
  title: string
  task_id: string
  task_name: string
  /** Unsigned: the type tells the direction. */
  money: number
  /** Gift money in the movement; with a minus sign it was given, without one it was used. */
  deducting_gift_money: Yuan
  /** What the merchant could spend after the movement; `available_balance` says the same. */
  balance: Yuan
  available_balance: Yuan
  /** What was frozen after the movement: for all tasks, and for this one. */
  amount_to_be_settled: Yuan
  task_freeze_balance: Yuan
  withdraw_method: WithdrawMethod
  create_time: string
  thaw_time: string | null
  end_time: string | null
  remark: string
}

export interface MonthEntry {
  /** "YYYY-MM". */
  month: string
}

/** A talent's card: a row of the table "YXKGL". The holder is always the owner's proven name. */
export interface BankCard {
  id: string
  bank_name: string
  parent_id: string
  parent_id_name: string
  branch_information: string
  bank_card_number: string
  account_holder: string
  bind_mobile_number: string
  place_account_opening: string
}

/** A merchant's account for payouts: a row of the table "RWSJZHGL". Its number comes back masked. */
export interface MerchantBankAccount {
  id: string
  merchant_id: string
  bank_name: string
  bank_card_number: string
  payee: string
  mobile_phone_number: string
  branch: string
}

/** The code of a withdrawal that was refused because its tax isn't what the user has seen. */
export const quoteChanged = 409
/** The code of a withdrawal to WeChat that waits for the user to prove their name. */
export const nameMissing = 428
/** Refuses a withdrawal to WeChat until the user has bound it. */
export const wechatMissing = '请先完成授权，才能提现'
/** The answer about a transfer by hand that hasn't arrived: it is worth asking again. */
export const noTransferYet = '暂未查到您的转账，请确认转账留言无误后耐心等待，预计1个小时内到账。'

export interface TaxQuote {
  /** Withheld from this withdrawal. */
  paying_taxes: number
  actual_amount: number
  /** This month's withdrawals and their tax, this one included. */
  sum_amount: number
  /** What of these is taxed: all but the prices of samples that came back. */
  taxed_amount: number
  sum_paying_taxes: number
}

/** How to transfer money by hand. */
export interface TransferVoucher {
  household_name: string
  alipay_ccount: string
  /** The code by which the transfer is recognised, to be put into its message. */
  describe: string
}

export interface TaskBillingSummary {
  task_status: TaskState
  task_title: string
  task_number: string
  /** 0 fixed pay (`minimum_wage`), 1 a range up to `maximum_salary`. */
  salary_type: number
  minimum_wage: string
  maximum_salary: string
  salary_unit_name: string
  create_time: string
  adopt_num: number
  employed_num: number
  task_total: Yuan
  accumulated_settlement: Yuan
  taskMerchantBill: MerchantBill[]
}

/** `implementation_status` of a settlement in the fund manager. */
export const settlementStates = { failed: 0, done: 1, covered: 2, short: 3 } as const
export type SettlementState = (typeof settlementStates)[keyof typeof settlementStates]

export interface PlannedSettlement {
  id: string
  task_name: string
  implementation_status: SettlementState
  frozen_amount: Yuan
  /** Why it failed, or how much money is still missing for it. */
  reason: string
}

/** One month of a merchant's settlements. */
export interface FundPlan {
  available_amount: Yuan
  /** What the merchant owes. It is taken first from what is transferred in, and so a part of `subtract_amount`. */
  debt: Yuan
  subtract_amount: Yuan
  /** To be transferred in; for an earlier month what was. */
  plan_amount: Yuan
  /** Still to be settled; for an earlier month what was transferred out. */
  amount_to_be_settled: Yuan
  list: { date: string; list: PlannedSettlement[] }[]
}

/** The answer to an order: the text that the phone hands to the payment provider. */
export interface PaymentOrder {
  pay: string
}

/** Money figures of a talent. */
export interface ProfitData {
  balance: number
  cumulativeIncome: number
  numberTasksCompleted: number
  freezeBalance: number
  /** What is still to be taken, from the next money that comes in. */
  debt: number
}

export interface MoneyApi {
  'GET /vl/buVlPersonalIncomeStatement/queryById': Endpoint<{ id: string }, ProfitData>
  'GET /vl/buVlPersonalIncomeStatement/queryByIdDetails': Endpoint<{ id: string }, ProfitData>
  'POST /space/station/user/income': Endpoint<Nothing, ProfitData>

  'POST /pay/transfer/getTexes': Endpoint<{ amount: number }, TaxQuote>
  /** `paying_taxes` is what the quote said. When it has changed the answer's code is `quoteChanged`. */
  'POST /pay/transfer': Endpoint<
    {
      amount: number
      paying_taxes: number
      mobile_phone_code: string
      payType: PayType
      bank_card_number?: string
    } & Intention,
    { received_amount: number }
  >
  /** To the user's WeChat wallet. A large one needs the user's real name: else the answer's code is `nameMissing`. */
  'POST /wx/pay/withdraw/deposit': Endpoint<
    { amount: string; mobile_phone_code: string } & Intention,
    { received_amount: number; arrival_time: string }
  >

  /** The text that `authorizeAlipay` of the phone layer takes, and the code it gives back. */
  'GET /pay/alipay/param': Endpoint<Nothing, string>
  'GET /user/bindAlipay': Endpoint<{ authorization_code: string }, boolean>

  'POST /mine/bill/month': Endpoint<{ tabType: number }, MonthEntry[]>
  'GET /task/capital/userBillPage': Endpoint<
    PageRequest & { code: 'WDSZMX'; underway: number; time: string },
    PageResult<WalletBill>
  >

  /** Tops up. With nothing but `bank_card_number` it asks whether money has come from there. */
  'POST /task/capital/roll/in': Endpoint<
    {
      money?: string
      charges?: string
      total_amount?: string
      payType?: PayType
      bank_card_number?: string
    } & Partial<Intention>,
    PaymentOrder
  >
  'POST /pay/accountRecharge': Endpoint<{ recharge_amount: string }, TransferVoucher>
  /** What became of the last transfer by hand, as a text; `noTransferYet` as long as nobody knows. */
  'POST /pay/queryAccount': Endpoint<Nothing, string>

  'POST /task/capital/roll/out': Endpoint<{ merchant_id: string; money: number; payType: PayType } & Intention, null>
  'POST /task/capital/bank/list': Endpoint<Nothing, { value: string; text: string }[]>
  'POST /task/capital/bind/bank/card': Endpoint<Omit<MerchantBankAccount, 'id'>, MerchantBankAccount>

  'POST /task/capital/steward': Endpoint<{ merchant_id: string; month: string }, FundPlan>
  /** `type` 0 is every type. */
  'POST /task/bill/month': Endpoint<{ type: MerchantBillType | 0 }, MonthEntry[]>
  'GET /task/getBillingDetails': Endpoint<{ task_id: string }, TaskBillingSummary>
  /** The file's address on the app's own host stands alone in the answer; a refusal comes in the usual envelope. */
  'GET /task/capital/billExcelExport': {
    sent: {
      merchant_id: string
      type: MerchantBillType | null
      dateType: 'week' | 'month' | 'custom'
      start_time: string | null
      end_time: string | null
    }
    answer: string | ApiResponse<null>
  }
}

declare module '../envelope' {
  interface Api extends MoneyApi {}
}

declare module '../forms/tables' {
  interface TableRecords {
    WDSZMX: WalletBill
    RWSJZDB: MerchantBill
    YXKGL: BankCard
    RWSJZHGL: MerchantBankAccount
  }
}
