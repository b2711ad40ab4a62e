/*
 * Types the requests and answers for sales figures and settled commission. Three of the queries
 * narrow by the same period and platform, while the bills are paged by month and then opened one
 * by one by id. The paths under `/task/capital` and those of the mini program share their row
 * types, so a change to `WalletBill` or `SettlementBill` reaches both.
 */
import type { Endpoint, Nothing, PageRequest, PageResult } from '../envelope'
import type { MonthEntry, WalletBill, Yuan } from '../money'

/** What is paid next, and what was paid last, each for a half-month. Dates are "YYYY-MM-DD". */
export interface DistributionSettlement {
  pending_settlement_commission: Yuan
  estimatedStart: string
  estimatedEnd: string
  monthly_settled_income: Yuan
  settledStart: string
  settledEnd: string
  nextAccount: string
}

export interface DistributionFigures {
  products: number
  experts: number
  sales: Yuan
}

export interface ExpertSales {
  expert_name: string
  sum_product_sales: Yuan
  sum_submissions: number
  sum_amount: Yuan
  sum_refund_num: number
  sum_refund_amount: Yuan
  sum_settled: Yuan
}

/**
 * Sales are `product_sales` here and in `GoodsSales`, but `sum_product_sales` in `ExpertSales`, so
 * code that reads rows by key can't treat them alike.
 */
export interface GoodsSalesOfExpert {
  expert_name: string
  sum_submissions: number
  product_sales: Yuan
  sum_settleds: Yuan
}

/**
 * `details` arrives with the row, so the split by influencer needs no second request.
 */
export interface GoodsSales {
  product_name: string
  experts: number
  sum_submissions: number
  product_sales: Yuan
  sum_settleds: Yuan
  details: GoodsSalesOfExpert[]
}

/** A settlement as its own page shows it. The remark is a JSON text with a `SettlementRemark`. */
export type SettlementBill = Pick<
  WalletBill,
  'id' | 'business_name' | 'amount' | 'time' | 'bill_number' | 'balance' | 'remark'
>
/**
 * `JSON.parse` gives `any`, so the compiler can't notice when a remark lacks one of these fields.
 */
export interface SettlementRemark {
  settlementStartTime: string
  settlementEndTime: string
  actual_amount: Yuan
}

interface Period {
  startDate: string
  endDate: string
  platform: number | string
}
type MonthRequest = PageRequest & { month: string }

/**
 * `PathOf` splits each key at the space after the method: "GET /distribution/analysis" yields
 * "/distribution/analysis" for `GET`.
 */
export interface DistributionFiguresApi {
  'GET /distribution/statistics/settlementData': Endpoint<Nothing, DistributionSettlement>
  'GET /distribution/analysis': Endpoint<Period, DistributionFigures>
  'GET /distribution/collProducts': Endpoint<Nothing, { product_name: string }[]>
  'GET /distribution/orderExpert': Endpoint<
    PageRequest & Period & { search: string; collProduct: string },
    PageResult<ExpertSales>
  >
  'GET /distribution/orderProducts': Endpoint<PageRequest & Period & { search: string }, PageResult<GoodsSales>>

  'GET /task/capital/disBillTotal': Endpoint<Nothing, Yuan>
  'GET /task/capital/findMonth': Endpoint<{ tabType: number }, MonthEntry[]>
  'GET /task/capital/disBillPage': Endpoint<
    MonthRequest & { time: string; code: 'WDSZMX'; underway: number },
    PageResult<WalletBill>
  >
  'GET /task/capital/disBillDetails': Endpoint<{ id: string }, SettlementBill>

  /** The same for the caller's store in the WeChat mini program. */
  'GET /wxStore/statistics/myStoreDisBillTotal': Endpoint<{ type: number }, Yuan>
  'GET /wxStore/statistics/month': Endpoint<Nothing, MonthEntry[]>
  'GET /wxStore/statistics/myStoreDisBillPage': Endpoint<MonthRequest, PageResult<WalletBill>>
  'GET /wxdistribution/wxDisBillDetails': Endpoint<{ id: string }, SettlementBill>
}

/**
 * Merges by declaration, so a key that another subject also declares with a different type stops
 * the build.
 */
declare module '../envelope' {
  interface Api extends DistributionFiguresApi {}
}
