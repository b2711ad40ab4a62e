import type { Endpoint, Nothing, PageResult, StatsEndpoint, StatsList } from '../envelope'
import type { Yuan } from '../money'

/** `goods_level`: how much a sale of the goods brings. */
export const commissionSizes = { usual: 0, large: 1, small: 2 } as const
export type CommissionSize = (typeof commissionSizes)[keyof typeof commissionSizes]

/** Goods that users recommend for a commission. `suite_id` is the package that is offered first. */
export interface CommissionGoods {
  goods_id: string
  suite_id: string
  goods_name: string
  image: string
  goods_level: CommissionSize
  retail_price: Yuan
  efficacy: string
  selling_point: string
  package_usage_and_dosage: string
}

export interface GoodsCategory {
  id: number
  name: string
  children?: { id: number; name: string }[]
}

export type SuiteTexts = Pick<CommissionGoods, 'efficacy' | 'selling_point' | 'package_usage_and_dosage'>

export interface PackedItem {
  spec: { id: string; goods_id: string; goods_name: string; image: string; retail_price: Yuan }
  spec_count: number
}

/** How much more a sale brings partners whose customer is their contact in enterprise WeChat. */
export const tenfold = 10

/** What a sale brings whoever has recommended the goods: what is sure, and what such partners get. Percents are numbers. */
export interface Earning {
  talent_commission_amount: Yuan
  talent_commission_percent: string
  full_commission_amount: Yuan
  full_commission_percent: string
}

export interface SuiteDetail extends Earning {
  retail_price: Yuan
  market_price: Yuan
  installationlist: SuiteTexts
  specAccesses: PackedItem[]
}

/** Without `goods_info` the goods are no longer offered. */
export interface CommissionGoodsDetail {
  goods_info?: { image: string; goods_name: string; retail_price: Yuan; actual_sales_svolume: number }
  suite_info?: SuiteDetail
  installationlist?: SuiteTexts
}

export interface SingleItemTexts {
  product_advantages: string
  product_ingredients: string
  applicable: string
  product_endorsement: string
  usage_dosage: string
}

export interface SingleItemDetail {
  goods_info?: { image: string; goods_name: string; goods_level: CommissionSize }
  spec_info?: { name: string }
  product_info?: SingleItemTexts
}

/** What the owner of a store in the mini program sees of the same goods. */
export interface StoreGoods extends Earning {
  goods_id: string
  suite_id: string
  goods_name: string
  image: string
  retail_price: Yuan
  actual_sales_svolume: number
}

/** `upload_type` of a note. */
export const noteKinds = { pictures: 1, video: 2 } as const
export type NoteKind = (typeof noteKinds)[keyof typeof noteKinds]

/** A post about goods. */
export interface GoodsNote {
  id: string
  title: string
  upload_type: NoteKind
  /** 1: the platform has written it, so its text is markup. */
  is_admin: number
  content: { text_content: string; view_content: string[] }
  cover_sheet: string
  release_time: string
}

interface Activity {
  id: string
  suite_name: string
  actual_sales_svolume: number
  goods_id: string
}

/** Free once enough friends have helped. */
export interface FreeActivity extends Activity {
  help_num: number
  /** 1: only new users may help. */
  help_condition: number
  /** How often a person may take part; 0 for no limit. */
  repeat_join: number
  /** 2: the gift is claimed after the invitations. */
  directly_receive: number
  /** `text_type` 1: the gift is sent only along with an order of `satisfy_amount`. */
  receive_condition: { text_type: number; text_postage: Yuan }
  satisfy_amount: Yuan
  /** The first order in the shop is sent free. */
  first_order: number
  share_img: string
  stock_num?: number
}

/** Free for whoever tops up. */
export interface RechargeActivity extends Activity, Earning {
  recharge: Yuan
  image: string
}

/** One buys, and two friends get something too. */
export interface ThreePeopleActivity extends Activity, Earning {
  retail_price: Yuan
  gift_goods_info?: { suite_name: string }
  image: string
}

export interface GoodsActivities {
  zeroInfo?: FreeActivity
  recharge?: RechargeActivity
  threepeopleInfo?: ThreePeopleActivity
}

export interface PricedSuite extends Earning {
  id: string
  suite_name: string
  stock_num: number
  retail_price: Yuan
  recharge?: Yuan
  talent_recharge_commission_amount?: Yuan
  full_recharge_commission_amount?: Yuan
}

/** The packages of goods, priced for one activity. */
export interface ActivityGoods {
  goodsInfo: { image: string; qelGoodsSuite: PricedSuite[] }
  defaultGoodsSuite: { id: string }
}

interface GoodsWish {
  goods_id: string
  suite_id?: string
}

/** Which materials `POST …/pageList` of the ready-made posts is asked for, with their names. */
export interface MaterialOption {
  value: string | number | null
  name?: string
  sort?: number | string
}

/** A ready-made post for the timeline of WeChat. `material_type` "2" is about goods, any other an article. */
export interface MomentsMaterial {
  id: string
  material_type: string
  material_type_name: string
  material_category_name: string
  product_material_category_name: string
  /** Markup. */
  copywriting: string
  copywriting_text: string
  official_account_link: string
  official_account_title: string
  official_account_cover: string
  official_account_desc: string
  official_account_name: string
  /** The older form of `media_list`. */
  media: string[]
  /** `type` 1 a picture, 2 a video. */
  media_list: { src?: string; type?: number; id?: string }[]
  release_time_text: string
  used_count: number
  goods?: MaterialGoods | null
}

export interface MaterialGoods {
  tarvo_goods_id: string
  image: string
  name: string
  subtitle: string
  price: Yuan
  /** Percent. What is sure, and what partners get by their contacts. */
  commission_rate: string
  commission: Yuan
  full_commission_amount: Yuan
  full_commission_percent: string
}

export interface LibraryApi {
  'POST /qelapi/goodsCategory/categoryList': StatsEndpoint<Nothing, { list: GoodsCategory[] }>
  'POST /qelapi/goods/newCommissionGoodsList': StatsEndpoint<
    { page: number; limit: number; name?: string; category_id?: number; category_two?: number },
    StatsList<CommissionGoods>
  >
  'POST /qelapi/goods/newCommissionGoodsDetail': StatsEndpoint<GoodsWish, CommissionGoodsDetail>
  'POST /qelapi/goods/commissionGoodsSpecDetail': StatsEndpoint<{ spec_id: string }, SingleItemDetail>
  'POST /qelapi/goods/experienceList': StatsEndpoint<
    {
      goods_id: string
      /** Of one post, instead of the goods. */
      id?: string
      page: number
      limit: number
      keyword?: string
    },
    StatsList<GoodsNote>
  >
  /** The picture of a code that leads to the goods, and tells who has recommended them. */
  'POST /qelapi/goods/createGoodsCode': StatsEndpoint<{ goods_id: string; talent_id: string }, { image: string }>
  /** `path` is a page of the goods shop's mini program. */
  'POST /qelapi/goods/getGoodsLink': StatsEndpoint<{ path: string }, { link: string }>
  /** Nothing for goods that are no longer sold; orders go on naming them. */
  'POST /qelapi/goods/commissionGoodsDetail': StatsEndpoint<GoodsWish, StoreGoods | null>
  'POST /qelapi/goods/activeList': StatsEndpoint<GoodsWish, GoodsActivities>
  'POST /qelapi/goods/activeGoodsDetail': StatsEndpoint<
    GoodsWish & { type: 'goods' | 'recharge' | 'threePeople' },
    ActivityGoods
  >
  /** The caller shares an activity for free goods. */
  'POST /qelapi/zero/sharaSaveRule': StatsEndpoint<
    { zero_id: string; qel_service_customer_id: string },
    { customid: string; join_id: string }
  >
  'GET /tarvoPartner/public/momentsMaterials/options': Endpoint<
    Nothing,
    {
      material_type_list: MaterialOption[]
      material_category_list: MaterialOption[]
      product_material_category_list: MaterialOption[]
    }
  >
  'POST /tarvoPartner/public/momentsMaterials/pageList': Endpoint<
    {
      pageNo: number
      pageSize: number
      keyword: string
      material_type: string
      material_category: string
      product_material_category: string
    },
    PageResult<MomentsMaterial>
  >
  /** Answers how often it has been used by now. */
  'POST /tarvoPartner/public/momentsMaterials/useCount': Endpoint<{ id: string; user_id: string }, number>
  /** Puts it ready in the caller's enterprise WeChat. */
  'POST /tarvoPartner/public/momentsMaterials/shareToMoments': Endpoint<{ id: string; user_id: string }, null>
}

declare module '../envelope' {
  interface Api extends LibraryApi {}
}
