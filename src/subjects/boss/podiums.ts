/*
 * Asks the server for rankings and brings their rows, whose fields differ by endpoint, into the
 * one shape `Placed`. Most go through `placed`, which takes a running request and a function that
 * reads one row; `bosses` unpacks its answer itself. `podiumOf` picks by title and only hands back
 * a function, so nothing is requested until that is called.
 */
import { $http } from '@/services'
import type { ApiResponse, PageResult } from '@contract/envelope'

export interface Placed {
  picture: string
  name: string
  /** As the server tells it. */
  amount: string
}
export type Podium = () => Promise<ApiResponse<Placed[]>>

/** The two lists of goods, by their titles. */
export const goodsRankings = { sold: '热销榜单', fresh: '新品排行' } as const

const ten = { pageNo: 1, pageSize: 10 }

/**
 * Everything but `result` is passed on as it came, so code and message survive. A bare array is
 * used directly, a page gives its `records`, and a null `result` becomes an empty list. A rejected
 * request rejects here too.
 */
async function placed<Row>(asked: Promise<ApiResponse<PageResult<Row> | Row[]>>, read: (row: Row) => Placed) {
  const { result, ...envelope } = await asked
  const rows = Array.isArray(result) ? result : (result?.records ?? [])
  return { ...envelope, result: rows.map(read) }
}

const newBrands: Podium = () =>
  placed($http.get('/boss/page/newBrands', ten), ({ brand_image, brand_name, sum_sales_volume }) => ({
    picture: brand_image,
    name: brand_name,
    amount: sum_sales_volume,
  }))

/** The rankings that the BOSS page opens in full, by their titles. */
const byTitle = {
  新入驻品牌: newBrands,
  BOSS店铺收益排行: () =>
    placed($http.get('/boss/page/shop/revenue/ranking', ten), ({ store_avatar, store_name, balance }) => ({
      picture: store_avatar,
      name: store_name,
      amount: balance,
    })),
  BOSS收益排行: () =>
    placed($http.get('/boss/page/team/revenue/ranking', ten), ({ photo, name, estimated_total_revenue }) => ({
      picture: photo,
      name,
      amount: estimated_total_revenue,
    })),
  热销品牌排行: () =>
    placed($http.get('/boss/page/hotBrands', ten), ({ brand_image, brand_name, sum_sales_amount }) => ({
      picture: brand_image,
      name: brand_name,
      amount: sum_sales_amount,
    })),
} satisfies Record<string, Podium>
export type RankingTitle = keyof typeof byTitle
/**
 * The cast lets a plain string be looked up: a title without an entry gives undefined, and the new
 * brands stand in.
 */
export const podiumOf = (title: string): Podium => (byTitle as Partial<Record<string, Podium>>)[title] ?? newBrands

export const talents: Podium = () =>
  placed($http.get('/boss/page/userIncomeRank'), ({ photo: picture, name, cumulative_income: amount }) => ({
    picture,
    name,
    amount,
  }))

/**
 * These rows lie one level deeper, in `mapIPage`, where `placed` doesn't look. Without a `result`
 * the list is empty, but a `result` has to bring `mapIPage` along.
 */
export const bosses: Podium = async () => {
  const { result, ...envelope } = await $http.get('/boss/page/commissionRanking', ten)
  const rows = result?.mapIPage.records ?? []
  return {
    ...envelope,
    result: rows.map(({ photo: picture, name, estimated_total_revenue: amount }) => ({ picture, name, amount })),
  }
}
