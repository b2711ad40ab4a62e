/*
 * Describes as data what an influencer's page shows: sections whose labels are bound to fields of
 * the profile, some with a list of recent entries. layoutOf turns the platform's name into a code
 * and picks one of three layouts; two are constants, and the third is built per call because its
 * recent labels depend on the platform. The help key of a section points into helps. priceSlices
 * works on the profile alone, and hasPrices tells whether prices belong to the layout.
 */
import { videoPlatform } from '@contract/distribution/platforms'
import type { ExpertProfile } from '@contract/distribution/profiles'

/**
 * Ties each figure to a key of the profile, so a field renamed in the contract no longer compiles
 * here.
 */
type Field = keyof ExpertProfile
type Figure = [label: string, field: Field, unit?: string]

/**
 * The labels can also be empty: others passes none unless the platform has code 1, so a reader of
 * this type cannot count on four.
 */
interface Recent {
  title: string
  list: 'live_list_data' | 'video_list_data'
  /** What the four figures of an entry are called. */
  labels: string[]
  /** The second text stands at the left. */
  turned?: boolean
}

/**
 * Only the title and the figures are required. A value added to help needs an entry of the same
 * name in helps.
 */
export interface Section {
  title: string
  isDated?: boolean
  help?: 'live' | 'video'
  figures: Figure[]
  recent?: Recent
}

const lives = (labels: string[]): Recent => ({ title: '近十次直播数据', list: 'live_list_data', labels })
/**
 * Entries are turned only where the caller asks for it, which others does and kuaishou does not.
 */
const videos = (labels: string[], turned = false): Recent => ({
  title: '近十次视频数据',
  list: 'video_list_data',
  labels,
  turned,
})

/**
 * Used for code 4. Its recent lists carry their labels unconditionally, so it can be a constant,
 * unlike others.
 */
const kuaishou: Section[] = [
  {
    title: '带货分析',
    isDated: true,
    figures: [
      ['总销售额', 'total_sales'],
      ['平均客单价', 'average_unit_price_per_customer'],
      ['推广商品数量', 'number_promoted_products'],
      ['场均观看人数', 'bu_basic_information_database_of_experts'],
      ['合作店铺数量', 'number_cooperative_stores'],
      ['场均销售额', 'average_sales_revenue_per_venue'],
    ],
  },
  {
    title: '直播分析',
    help: 'live',
    figures: [
      ['带货直播次数', 'live_streaming_sessions_for_sales_promotion'],
      ['直播场次', 'live_streaming_sessions_for_sales_promotion'],
      ['场均销售额', 'average_sales_revenue_per_venue'],
      ['平均在线人数', 'average_number_online_users', '人'],
      ['直播GPM', 'live_gpm'],
      ['在线人数峰值', 'live_streaming_online_peak'],
    ],
    recent: lives(['人数峰值', '成交订单量', '成交销售额', '带货商品数量']),
  },
  {
    title: '短视频分析',
    help: 'video',
    figures: [
      ['带货视频数量', 'number_sales_videos'],
      ['单视频平均销售额', 'single_video_sales'],
      ['带货短视频销售额', 'sales_revenue_from_sales_videos'],
      ['视频GPM', 'video_gpm'],
      ['带货视频播放量', 'video_views_sales_promotion'],
      ['成交金额（元）', 'transaction_amount'],
    ],
    recent: videos(['播放量', '成交金额', '件均价', '千次曝光销售额']),
  },
]

/**
 * Used for code 2, without recent entries in its sections. A label belongs to the layout and not
 * to the field: total_sales is 带货销售额 here but 总销售额 in kuaishou.
 */
const channels: Section[] = [
  {
    title: '带货数据',
    isDated: true,
    figures: [
      ['带货销售额', 'total_sales'],
      ['推广商品数', 'number_promoted_products'],
      ['推广店铺数', 'number_cooperative_stores'],
    ],
  },
  {
    title: '直播数据',
    help: 'live',
    figures: [
      ['场均销售额', 'average_sales_revenue_per_venue'],
      ['直播GPM', 'live_gpm'],
      ['带货开播场次', 'live_streaming_sessions_for_sales_promotion'],
      ['场均观众数', 'number_of_viewersq'],
    ],
  },
  {
    title: '视频数据',
    help: 'video',
    figures: [
      ['视频销售额(条均)', 'single_video_sales'],
      ['带货视频条数', 'number_sales_videos'],
      ['视频观众数(条均)', 'video_views_sales_promotion'],
    ],
  },
]

/**
 * The figures are the same for each platform that ends up here. Only the labels of the recent
 * entries depend on the flag; without it the lists are still declared, but with no labels.
 */
const others = (isDouyin: boolean): Section[] => [
  {
    title: '内容数据',
    isDated: true,
    figures: [
      ['发布直播内容数', 'total_number_live_broadcast_content_released'],
      ['观看直播总次数', 'total_number_live_streaming_views'],
      ['发布视频内容数', 'total_number_video_content_published'],
      ['观看视频总次数', 'total_number_video_views'],
      ['发布图文内容数', 'total_number_graphic_and_textual_content_published'],
      ['观看图文总次数', 'total_number_views_on_graphics_and_text'],
    ],
  },
  {
    title: '带货数据',
    isDated: true,
    figures: [
      ['直播推广商品数', 'number_products_promoted_through_live_streaming'],
      ['直播销售总额', 'live_sales_total'],
      ['视频推广商品数', 'number_video_promoted_products'],
      ['视频销售总额', 'total_sales_videos'],
      ['图文推广商品数', 'number_graphic_and_textual_promotional_products'],
      ['图文销售总额', 'total_sales_graphics_and_text'],
    ],
  },
  {
    title: '直播数据',
    help: 'live',
    figures: [
      ['互动率', 'interaction_rate'],
      ['在线人数峰值', 'live_streaming_online_peak', '人'],
      ['直播观看人数', 'number_of_viewers'],
    ],
    recent: lives(isDouyin ? ['成交人数', '单场销售额', '人数峰值', '主推价格区间'] : []),
  },
  {
    title: '视频数据',
    help: 'video',
    figures: [
      ['完播率', 'video_completion_rate'],
      ['互动率', 'video_interaction_rate'],
      ['播放量', 'video_views_sales_promotion'],
    ],
    recent: videos(isDouyin ? ['播放量', '互动率', '销售额', '视频GPM'] : [], true),
  },
]

/** What is told of an influencer differs by platform. */
export function layoutOf(platform: string): { sections: Section[]; hasPrices: boolean } {
  // A name that is not found leaves the code undefined. That matches none of the comparisons
  // below, so such a platform gets others without recent labels, and with prices.
  const code = videoPlatform(platform)?.code
  // Handled first because it is the one layout without prices.
  if (code === 2) return { sections: channels, hasPrices: false }
  return { sections: code === 4 ? kuaishou : others(code === 1), hasPrices: true }
}

/**
 * Keyed by the values of a section's help. Each line is a pair of the term and its explanation.
 */
export const helps = {
  live: {
    title: '直播数据说明',
    lines: [
      ['场均观看次数：', '近30天“直播”的观看次数的中位数。'],
      ['在线人数峰值：', '近30天直播人数峰值的中位数（剔除开播时间小于25分钟的直播）'],
      [
        '互动率：',
        '近30天直播的互动率中位数。互动率为“评论、分享、点赞”的人次，占“总看播人次”的比例(剔除开播时间小于25分钟的直播)',
      ],
    ],
  },
  video: {
    title: '视频数据说明',
    lines: [
      ['平均观看次数：', '近30天“视频”的观看次数的中位数。'],
      ['完播率：', '近30天“视频”完播率的中位数。'],
      ['互动率：', '近30天“视频”的互动率中位数。互动率为“评论、分享、点赞”的人次，占“总看播人次”的比例。'],
    ],
  },
}

/** How much of the customers buys at which price; what the three most frequent levels leave is the rest. */
export function priceSlices(profile: ExpertProfile) {
  // '40%' becomes 40, while '' and a text such as '暂无' become 0 instead of NaN, which would spoil
  // the rest below. The argument must be a string, since replace is called on it directly.
  const share = (text: string) => Number(text.replace('%', '')) || 0
  const [one, two, three] = [
    profile.unit_price_per_customer_1,
    profile.unit_price_per_customer_2,
    profile.unit_price_per_customer_3,
  ].map(share)
  // Rounding to two decimals keeps binary fractions out of the text: shares of 40, 30 and 20 leave
  // '10.00'. The assertions are for the compiler, as map over three entries gives three numbers.
  const rest = (100 - one! - two! - three!).toFixed(2)
  // The ratio fields supply the price in each name, and the unit price fields the share. Shares of
  // 60, 30 and 20 would leave '-10.00', so a rest that is not above 0 is given as '0.00'. The
  // slices keep the order of the levels, with the rest last.
  return [
    { name: `价格 ${profile.customer_unit_price_ratio_1 || 0}`, value: one! },
    { name: `价格 ${profile.customer_unit_price_ratio_2 || 0}`, value: two! },
    { name: `价格 ${profile.customer_to_unit_price_ratio_3 || 0}`, value: three! },
    { name: '其他', value: Number(rest) > 0 ? rest : '0.00' },
  ]
}
