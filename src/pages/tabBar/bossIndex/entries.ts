/*
 * Turns the ranked stores, teams and brands of the server into one common shape, so that a list
 * can show them alike. Each kind has its own function, which puts labels before the figures and
 * leaves out the optional fields it has no value for. The two brand rankings share a base and add
 * their own headline and last fact.
 */
import type { RankedBrand, RankedStore, RankedTeam } from '@contract/boss/rankings'

/** What a ranking says about one of its places. */
export interface Entry {
  top: string
  picture: string
  name: string
  /** 1 to 3 have a badge. */
  level?: number
  about: string
  facts: string[]
  stars?: number
  goods?: RankedBrand['goodsList']
}

/**
 * Without a province nothing is added, not even empty brackets.
 */
const place = (province: string) => (province ? ` [${province}]` : '')

export const storeEntry = (store: RankedStore): Entry => ({
  top: `收益: ${store.balance}`,
  picture: store.store_avatar,
  name: store.store_name,
  level: store.team_level,
  about: store.brief_introduction,
  facts: [
    `掌柜: ${store.name}${place(store.provinceShortName)}`,
    `销售额: ${store.sum_sales_amount}`,
    `已开店天数: ${store.store_open_days}`,
    `商铺浏览量: ${store.store_browser_count}`,
  ],
})

/**
 * The headline stays empty when the revenue is zero or no number: "0.00" becomes 0 and counts as
 * none.
 */
export const teamEntry = (team: RankedTeam): Entry => ({
  top: Number(team.estimated_total_revenue) ? `收益: ${team.estimated_total_revenue}` : '',
  picture: team.photo,
  name: team.team_nickname,
  level: team.team_level,
  about: team.team_introduction,
  facts: [
    `团长: ${team.name}`,
    `团员: ${team.members_num}`,
    `已建立天数: ${team.team_days}`,
    `销售总额: ${team.estimated_total_sales_revenue}`,
  ],
})

/**
 * Has no top yet, so it is no full Entry until one of the two functions below adds it.
 */
const brand = ({ brand_image, brand_name, goods_type_name, goods_name, goodsList }: RankedBrand) => ({
  picture: brand_image,
  name: brand_name,
  about: '做好产品，造福百姓',
  facts: [`主要类型: ${goods_type_name}`, `热销商品: ${goods_name}`],
  goods: goodsList,
})

export function hotBrandEntry(ranked: RankedBrand): Entry {
  // The facts are taken out so that the price can follow them as the third.
  const { facts, ...entry } = brand(ranked)
  return {
    ...entry,
    top: `销售额: ${ranked.sum_sales_amount || 0}${ranked.unit}`,
    facts: [...facts, `售价: ${ranked.price}`],
  }
}

/**
 * Only this kind carries stars. Of the entry time the first ten characters are kept, so it must be
 * a text and not null.
 */
export function newBrandEntry(ranked: RankedBrand): Entry {
  const { facts, ...entry } = brand(ranked)
  return {
    ...entry,
    top: `销售额: ${ranked.sum_sales_volume}${ranked.unit}`,
    facts: [...facts, `入驻时间: ${ranked.entry_time.slice(0, 10)}`],
    stars: ranked.recommended_level,
  }
}
