import type { Endpoint, PageRequest, PageResult } from '../envelope'
import type { Yuan } from '../money'

/** `task_classification` of work that promotes goods of the shop. Other work has other classifications. */
export const promotionKinds = {
  /** The talent orders a sample and uploads pictures and videos of it. */
  source: '1',
  /** The talent writes a copy and recommends materials to go with it. */
  copy: '2',
  /** The talent makes videos of a copy and materials. */
  clips: '3',
} as const
export const isPromotion = (classification: unknown) =>
  Object.values(promotionKinds).some((kind) => kind === `${classification as string}`)

/** What tasks that promote goods say besides; other tasks lack it. */
export interface PromotionTerms {
  product_id: string
  product_map: {
    id: string
    product_name: string
    product_main_image: string
    sales_volume: number
    quoted_price: Yuan
    sales_commission_ratio: number
  }
  /** For one piece of work; `new_user_price` for a talent's first. */
  quoted_price: Yuan
  new_user_price: Yuan
  /** Tenths of a percent of what is sold. */
  sales_commission_ratio: number
  new_product_rewards: Yuan
  feedback_requirements: string
}

/** What a talent's take of such a task holds besides. */
export interface PromotionWork {
  is_it_a_new_user: number
  /** The copy that was chosen; empty before. It is chosen once. */
  copying_id: string
  task_feedback: string
  /** Comma-joined pictures, and videos. */
  attachment: string
  material_video_attachment: string
}

/** `type` with which materials of goods are listed. */
export const goodsMaterialKinds = { pictures: 1, videos: 2, copies: 3 } as const
export type GoodsMaterialKind = (typeof goodsMaterialKinds)[keyof typeof goodsMaterialKinds]

/** `type` of a talent's selection for one task. */
export const selections = {
  /** What goes with the copy that the talent has written. */
  recommended: 3,
  /** What the talent downloads to work with. */
  download: 4,
} as const
export type Selection = (typeof selections)[keyof typeof selections]

/** How many materials one selection may hold, those that are downloaded already included. */
export const mostMaterials = 10

/** A material that talents have made for goods of the shop. */
export interface GoodsMaterial {
  id: string
  /** The text of a copy, comma-joined pictures, or one video. */
  feedback_content: string
  /** Who has made it. */
  user_id: string
  name: string
  avatar: string
  create_time: string
  number_citations: number
  /** 1: the talent has downloaded it for this task. */
  download_status: number
}

/** Materials by their kind. */
export interface Chosen {
  video: GoodsMaterial[]
  picture: GoodsMaterial[]
}

/** `material_id` holds comma-joined ids. */
type Choice = Endpoint<{ task_id: string; type: Selection; material_id: string }, null>

export interface SettlementEntry {
  /** For the work itself, for material that others have used, or for goods that were sold through it. */
  kind: 'work' | 'citation' | 'sale'
  TIME: string
  amount: Yuan
  remark: string
  /** 10 until `thaw_time`, 20 once it can be withdrawn, 30 when it was taken back. */
  money_state: number
  thaw_time: string
}

/** Somebody has worked with what the talent has made. */
export interface CitationIncome {
  avatars: string
  NAME: string
  reference_settlement_time: string
  settlement_amount: Yuan
}

export interface SalesIncome {
  saleTotalAmount: Yuan
  /** The misspelt name is the one on the wire. */
  anticpatedIncome: Yuan
  salesDetailsList: {
    name: string
    transaction_amount: Yuan
    refund_amount: Yuan
    transaction_count: number
    refund_count: number
  }[]
}

/** `user_id` is sent by the pages; the answer is about the one who asks. */
type Earnings<Result> = Endpoint<{ user_id?: string; feedback_id: string }, Result>

export interface PromotionApi {
  /** With `citation_copy_id` only what goes with that copy. */
  'GET /materialModule/pageQueryMaterials': Endpoint<
    PageRequest & {
      type: GoodsMaterialKind
      product_id: string
      task_id: string
      search_content?: string
      citation_copy_id?: string
    },
    PageResult<GoodsMaterial>
  >
  'GET /materialModule/listCollectionMaterials': Endpoint<{ task_id: string; type: Selection }, Chosen>
  /** Replaces the selection; what is downloaded stays in it. Refuses with code 400. */
  'POST /materialModule/collectionMaterials': Choice
  /** Takes one out that isn't downloaded yet. */
  'POST /materialModule/cancleCollectionMaterials': Choice
  /** `copy_content` is the chosen copy, with `citation_copy_id` only. */
  'GET /materialModule/listDownloadMaterials': Endpoint<
    { task_id: string; type: Selection; citation_copy_id?: string },
    Chosen & { copy_content?: GoodsMaterial[] }
  >
  /** Adds to the downloaded ones; of the recommended ones it replaces them. */
  'POST /materialModule/downloadMaterials': Choice
  /** Once for a take. */
  'GET /user/tasks/choose/copying': Endpoint<{ feedbackId: string; copying_id: string }, null>

  /** Hands the work in, also what was returned, and answers what to tell the talent. Refuses with code 503. */
  'POST /user/tasks/updateUserSubmitInfo/new': Endpoint<
    {
      feedbackId: string
      content: string
      attachment: string
      material_video_attachment: string
      /** Of first-version distribution. */
      third_party_platform_account?: string
      task_feedback?: string
      tourist_pattern?: string | number
    },
    string
  >
  'GET /user/tasks/findSettlementDetails': Earnings<SettlementEntry[]>
  'GET /user/tasks/viewIncomeDetails': Earnings<CitationIncome[]>
  'GET /user/tasks/salesIncomeDetails': Earnings<SalesIncome>
}

declare module '../envelope' {
  interface Api extends PromotionApi {}
}
