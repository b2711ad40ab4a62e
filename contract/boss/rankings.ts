import type { Endpoint, Nothing, PageRequest, PageResult } from '../envelope'
import type { PartnerEarnings, SoldBrand, SoldGoods } from '../goods/shop'
import type { Yuan } from '../money'

/** What all BOSS members together have done in the last month. */
export interface BossFigures {
  balance: Yuan
  sum_sales_volume: Yuan
  sum_estimated_total_revenue: Yuan
  members_num: number
  sum_store_revenue: Yuan
  order_num: number
}

interface Ranked {
  name: string
  /** 1 to 3; 0 for whoever leads no team. */
  team_level: number
}

export interface RankedStore extends Ranked {
  balance: Yuan
  store_avatar: string
  store_name: string
  brief_introduction: string
  provinceShortName: string
  sum_sales_amount: Yuan
  store_open_days: number
  store_browser_count: number
}

export interface RankedTeam extends Ranked {
  estimated_total_revenue: Yuan
  photo: string
  team_nickname: string
  team_introduction: string
  members_num: number
  team_days: number
  estimated_total_sales_revenue: Yuan
}

/** Goods that stores sell, with what a sale brings. */
export interface RankedGoods {
  id: string
  image: string
  goods_name: string
  goods_type_name: string
  brand_name: string
  price: Yuan
  received_price: Yuan
  /** What a sale surely brings, and what it brings partners by their contacts. */
  personal_commission_price: Yuan
  full_commission_amount: Yuan
  /** What all BOSS members have earned with them in the last month. */
  boss_total_revenue: Yuan
  /** What it has sold for in the last month, and how many pieces. */
  sales_volume: Yuan
  sales_svolume: number
  /** Stars, of five. */
  recommended_level: number
}

export interface RankedBrand {
  id: string
  brand_image: string
  brand_name: string
  goods_type_name: string
  /** Its best-selling goods. */
  goods_name: string
  price: Yuan
  unit: string
  sum_sales_amount: string
  sum_sales_volume: string
  entry_time: string
  recommended_level: number
  goodsList: Pick<RankedGoods, 'id' | 'image' | 'goods_name' | 'price'>[]
}

export interface RankedTalent {
  id: string
  photo: string
  name: string
  cumulative_income: Yuan
}

export interface RankedBoss {
  photo: string
  name: string
  team_level: number
  /** 1 a man, 0 a woman. */
  gender: number | null
  region: string
  age: string
  estimated_total_revenue: Yuan
  unit: string
}

/** Who has earned the most commission this month. */
export interface CommissionRanking {
  firstDay: string
  endDay: string
  mapIPage: PageResult<RankedBoss>
  /** `rank` -1: not among those who get the bonus. */
  currUserInfo: RankedBoss & { rank: number }
}

export interface BossRankingsApi {
  'GET /boss/page/dataStatistics': Endpoint<Nothing, BossFigures>
  'GET /boss/page/shop/revenue/ranking': Endpoint<PageRequest, PageResult<RankedStore>>
  'GET /boss/page/team/revenue/ranking': Endpoint<PageRequest, PageResult<RankedTeam>>
  'GET /boss/page/newProduct': Endpoint<PageRequest, PageResult<RankedGoods>>
  'GET /boss/page/hotBrands': Endpoint<PageRequest, PageResult<RankedBrand>>
  'GET /boss/page/newBrands': Endpoint<PageRequest, PageResult<RankedBrand>>
  'GET /boss/page/userIncomeRank': Endpoint<Nothing, RankedTalent[]>
  'GET /boss/page/commissionRanking': Endpoint<PageRequest, CommissionRanking>
  'GET /wxdistribution/homePage/wxGoodsRank': Endpoint<Nothing, RankedGoods[]>
  'GET /wxdistribution/homePage/hotGoodsList': Endpoint<PageRequest, PageResult<SoldGoods>>
  'GET /wxdistribution/homePage/earningsList': Endpoint<PageRequest, PageResult<PartnerEarnings & { user_id: string }>>
  'GET /wxdistribution/homePage/hotBrandList': Endpoint<PageRequest, PageResult<SoldBrand>>
}

declare module '../envelope' {
  interface Api extends BossRankingsApi {}
}
