import type { Endpoint, Nothing } from '../envelope'
import type { Yuan } from '../money'

/** `platform` of an account. */
export const mediaPlatforms = { douyin: 1, channels: 2, redbook: 3, kuaishou: 4, wechat: 5 } as const
export type MediaPlatform = (typeof mediaPlatforms)[keyof typeof mediaPlatforms]

/** A user's account on a platform for videos and notes. */
export interface MediaAccount {
  platform: MediaPlatform
  /** 0: the user has none there; `balance` is then what others have earned by theirs. */
  band_flag: number
  platform_nickname: string
  platform_number: string
  photo: string
  balance: Yuan
  /** WeChat: customers and friends. */
  buyer_num: number
  number_friends: number
  number_fans: number
  number_likes_received: number
  quantity_works: number
}

/** How many people a user reaches on each platform, and on all of them. */
export interface InfluenceSummary {
  wechat_influence_num: number
  video_account_influence_num: number
  tiktok_influence_num: number
  influence_xiaohongshu_num: number
  kwai_influence_num: number
  sum_influence_num: number
}

export const longestAccountName = 30

export interface MediaApi {
  /** One entry a platform. */
  'GET /mine/find/media': Endpoint<Nothing, MediaAccount[]>
  /** Nothing for users without any account. */
  'GET /user/tasks/findUserInfluence': Endpoint<Nothing, InfluenceSummary | null>
  /** By hand only WeChat, under the name that the user has there, and 视频号. Refuses with code 400. */
  'POST /mine/media/binding': Endpoint<
    { platform: MediaPlatform; platform_nickname: string; platform_number?: string },
    null
  >
}

declare module '../envelope' {
  interface Api extends MediaApi {}
}
