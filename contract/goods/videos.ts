import type { Endpoint, PageRequest, PageResult } from '../envelope'
import type { Intention } from '../intention'
import type { SoldGoods } from '../partners/earnings'

/** Goods of the WeChat shop. */
export interface DistributionGoods {
  id: string
  goods_name: string
}

/** The categories of clips that goods come with, each the name of the field that holds them comma-joined. */
export const clipFields = [
  'product_close_up',
  'product_ingredients',
  'product_selling_points',
  'product_usage_scenarios',
  'brand_introduction',
] as const
export type ClipField = (typeof clipFields)[number]

/** What a talent makes a promotion video of. */
export interface DistributionGoodsInfo extends Record<ClipField, string> {
  id: string
  goods_name: string
  video_synthesis_copywriting: string
}

/** Music to lay under a video: a row of the table "YPSCGL". */
export interface Track {
  id: string
  audio_name: string
  audio_address: string
}

/** Clips of one video, and how often a take may have its clips merged. */
export const clipLimits = { least: 5, most: 9, merges: 3 } as const

/** Where the subtitles of a merged video lie: browsers show none that are part of the video. */
export const subtitlesOf = (video: string) => video.replace(/\.mp4$/, '.vtt')

export interface VideosApi {
  /**
   * Goods by their name. With `page_tab` 1 it is what the caller's store has sold, the best-selling first: `date_tab` 0
   * this week, 1 this month, 2 this year, or between two days.
   */
  'GET /wxdistribution/distributionGoodsList': Endpoint<
    PageRequest & {
      search?: string
      source_type?: 1
      page_tab?: 1
      date_tab?: number
      startDate?: string
      endDate?: string
    },
    PageResult<DistributionGoods & Partial<SoldGoods>>
  >
  'GET /wxdistribution/distributionGoodsInfo': Endpoint<{ id: string }, DistributionGoodsInfo>
  /** Another text for the video. Refuses with code 400. */
  'POST /wxdistribution/again/copy': Endpoint<{ product_id: string; user_id?: string; type: 1 }, string>
  /**
   * Merges clips of the goods into one video, in their order, with the music under them and the text as subtitles, and
   * answers its address. `video` holds the comma-joined clips, `work_id` the id of the task or of the talent's take.
   * Only a merge that succeeds counts.
   */
  'GET /materialModule/materialsAlignment': Endpoint<
    { text: string; video: string; bgMusic: string; work_id: string } & Partial<Intention>,
    string
  >
}

declare module '../envelope' {
  interface Api extends VideosApi {}
}
declare module '../forms/tables' {
  interface TableRecords {
    YPSCGL: Track
  }
}
