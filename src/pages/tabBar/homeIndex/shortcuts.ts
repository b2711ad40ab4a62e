import type { PageName } from '@contract/pages'

export const shortcuts = [
  { text: '商品库', name: 'commodityLibrary', icon: '/static/images/pages_boss/productData.png' },
  { text: '热销排行榜', name: 'commodityHotList', icon: '/static/images/pages_boss/hotListTwo.png' },
  { text: '合伙收益榜', name: 'partnerRevenueRanking', icon: '/static/images/pages_boss/storeRevenue.png' },
  { text: '热销品牌榜', name: 'hotBrandRanking', icon: '/static/images/pages_boss/hotBrand.png' },
  { text: '朋友圈素材', name: 'friendCircleMaterial', icon: '/static/images/homeIndex/circleFriends.png' },
] as const

/** Guests are asked to sign in first. */
export const membersOnly = new Set<PageName>(['commodityHotList'])
