/*
 * Describes the media platforms of a user: which there are, whether an account is bound, its
 * figures, and the radar of influence. `influenceOf` scales a summary to the radar, and `radarOf`
 * wraps such values in chart options. Both walk `axes`, so a value and its axis belong together by
 * position alone. The list of platforms has an order of its own.
 */
import { mediaPlatforms as codes, type InfluenceSummary, type MediaAccount } from '@contract/people/media'

const picture = (name: string) => `/static/images/pages_mine/${name}.png`

/** The platforms in the order of the list. */
export const platforms = [
  { platform: codes.wechat, name: '微信', icon: picture('share_friend') },
  { platform: codes.kuaishou, name: '快手', icon: picture('iconKuaishou') },
  { platform: codes.redbook, name: '小红书', icon: picture('iconRedbook') },
  { platform: codes.douyin, name: '抖音', icon: picture('iconDouyin') },
  { platform: codes.channels, name: '视频号', icon: picture('weChat-channel') },
]
export type Platform = (typeof platforms)[number]

/**
 * A missing flag is read as 1; only one that reads as 0, be it a number or a digit, unbinds an
 * account.
 */
export const isBound = (account?: Partial<MediaAccount>) => !!account && Number(account.band_flag ?? 1) !== 0

/** What a bound account is known for. */
export function figuresOf(account: MediaAccount): [label: string, count: number][] {
  if (Number(account.platform) === codes.wechat) {
    return [
      ['好友量', account.number_friends || 0],
      ['客户数', account.buyer_num || 0],
    ]
  }
  return [
    ['粉丝数', account.number_fans || 0],
    ['获赞量', account.number_likes_received || 0],
    ['作品量', account.quantity_works || 0],
  ]
}

/** The axes of the radar, each with the figure it shows. */
const axes = [
  ['微信', 'wechat_influence_num'],
  ['视频号', 'video_account_influence_num'],
  ['抖音', 'tiktok_influence_num'],
  ['小红书', 'influence_xiaohongshu_num'],
  ['快手', 'kwai_influence_num'],
] as const
/**
 * A figure of 5000 or more reaches the rim at 10; 2500 gives 2500 / 5000 * 10 = 5.
 */
const [highest, reachedAt] = [10, 5000]

/**
 * A missing summary or field counts as 0, so there is a value for each axis.
 */
export const influenceOf = (summary?: InfluenceSummary | null) =>
  axes.map(([, field]) => Math.min(highest, ((summary?.[field] ?? 0) / reachedAt) * highest))

/**
 * Expects the values in the order of `axes`, as `influenceOf` gives them.
 */
export const radarOf = (value: number[]) => ({
  radar: {
    splitNumber: 5,
    radius: '60%',
    // The names have to fit beside it on a narrow phone too.
    axisNameGap: 6,
    axisName: { fontSize: 11 },
    indicator: axes.map(([name]) => ({ name, max: highest })),
  },
  series: [
    { type: 'radar', data: [{ value }], symbolSize: 4, areaStyle: { opacity: 0.3 }, itemStyle: { color: '#ff6800' } },
  ],
})
