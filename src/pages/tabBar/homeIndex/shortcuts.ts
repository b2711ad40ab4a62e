import type { PageName } from '@contract/pages'

/** On narrow phones a label breaks between its words only. */
export const shortcuts = [
  { words: ['商品库'], name: 'commodityLibrary', icon: '/static/images/pages_boss/productData.png' },
  { words: ['热销', '排行榜'], name: 'commodityHotList', icon: '/static/images/pages_boss/hotListTwo.png' },
  { words: ['合伙', '收益榜'], name: 'partnerRevenueRanking', icon: '/static/images/pages_boss/storeRevenue.png' },
  { words: ['热销', '品牌榜'], name: 'hotBrandRanking', icon: '/static/images/pages_boss/hotBrand.png' },
  { words: ['朋友圈', '素材'], name: 'friendCircleMaterial', icon: '/static/images/homeIndex/circleFriends.png' },
] as const

/** Guests are asked to sign in first. */
export const membersOnly = new Set<PageName>(['commodityHotList'])
