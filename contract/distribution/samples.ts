import type { Endpoint, Nothing, PageRequest, PageResult } from '../envelope'
import type { Intention } from '../intention'
import type { PaymentOrder, PayType, Yuan } from '../money'
import type { Expert } from './experts'

/** Goods that influencers can sell, and get as a sample. Lists of pictures are comma-joined. */
export interface SampleGoods {
  id: string
  platform: number
  product_name: string
  product_main_image: string
  /** 1: for a video or for orders; 0: for orders only. */
  is_work_sample: number
  guiding_selling_price: Yuan
  talent_commission_price: Yuan
  talent_commission_ratio: number
  investment_commission_price: Yuan
  investment_commission_ratio: number
  commission_amount_already_distributed: Yuan
  sales_volume: number
  shop_name: string
}

export interface SampleGoodsDetail extends SampleGoods {
  product_carousel_image: string
  product_details_picture: string
  product_card_picture: string
  product_endorsement: string
  platform_link: string
  share_quantity: number
}

/** `work_sample_type`: what a sample is sent for. */
export const sampleWays = { orders: 0, video: 1 } as const
export type SampleWay = (typeof sampleWays)[keyof typeof sampleWays]

/** `order_status` of an `InfluencerSample`. */
export const sampleStates = { cancelled: 5, paid: 10, shipped: 20, completed: 30, review: 60, refused: 70 } as const
export type SampleState = (typeof sampleStates)[keyof typeof sampleStates]

/** `status` of a `SampleWork`. */
export const sampleWorkStates = {
  open: 0,
  handedIn: 10,
  returned: 20,
  settled: 30,
  failed: 40,
  settledToo: 50,
} as const
export type SampleWorkState = (typeof sampleWorkStates)[keyof typeof sampleWorkStates]

/** How long a video is waited for after the sample has arrived. */
export const videoDays = 10

/** A sample on its way to an influencer. */
export interface InfluencerSample {
  id: string
  order_no: string
  order_status: SampleState
  work_sample_type: SampleWay
  platform: number
  product_id: string
  product_name: string
  product_images: string
  exexpert_nickname: string
  recipients: string
  recipients_phone: string
  receiving_address: string
  payment_amount: Yuan
  /** When what was paid came back: the influencer has sold the goods, or they couldn't be sent. */
  returned_time: string | null
  /** 0: free. */
  payment_method: PayType | 0
  create_time: string
  review_time: string
  payment_time: string
  delivery_time: string
  /** Why it was refused. */
  remark: string
  latest_logistics_trajectory: string
  /** The video that is owed for it; empty while none is. */
  sample_sending_work_id: string
  sample_work_status: SampleWorkState | null
  work_create_time: string
}

export interface SampleOrderLogistics {
  logistics_name: string
  logistics_tracking_number: string
  /** A JSON text with a list of `LogisticsTrace`, newest first; empty before there is one. */
  logistics_trajectory: string
}

/** The video that an influencer owes for a sample. */
export interface SampleWork {
  id: string
  status: SampleWorkState
  platform: number
  platform_name: string
  platform_account: string
  product_name: string
  product_video: string
  chat_screenshot: string
  feedback_requirements: string
  work_salary: Yuan
  reason_for_failure: string
  actual_settlement_amount: Yuan
  sample_delivery_time: string
  create_time: string
}

export interface SamplesApi {
  'GET /distribution/product/type': Endpoint<Nothing, { type_name: string; serial_number: number }[]>
  /** The rankings are 1 from the highest, 2 from the lowest; whatever is unset is the empty text. */
  'GET /distribution/sample/productList': Endpoint<
    PageRequest & {
      search: string
      platform: number | string
      price_ranking?: number | string
      sales_ranking?: number | string
      total_ranking?: number | string
      product_type?: number | string
      money_making?: number | string
    },
    PageResult<SampleGoods>
  >
  'GET /distribution/sample/queryProductById': Endpoint<{ id: string; platform: number | string }, SampleGoodsDetail>
  /** The same goods, for somebody who is about to pay for a sample. */
  'GET /distribution/sample/sendSample': Endpoint<{ id: string; platform: number | string }, SampleGoods>
  /** Those in the caller's book to whom samples of the goods can go. */
  'GET /distribution/sample/getTalentList': Endpoint<
    PageRequest & { search: string; product_id: string; platform: number | string },
    PageResult<Expert>
  >
  'GET /workSample/work/exampleImage': Endpoint<Nothing, string>
  /** How many samples can be bought at a time, and for how much. */
  'GET /workSample/buyer/FrequencyPrice': Endpoint<Nothing, { name: string; config_value: Yuan }[]>
  'POST /workSample/pay/payForFrequency': Endpoint<
    Intention & { name: string; payment_amount: Yuan; payType: PayType },
    PaymentOrder
  >
  /** The dearest purchase of which all could still be given back. */
  'GET /workSample/buyer/unused': Endpoint<Nothing, { id: string; samples: number; payment_amount: Yuan } | null>
  'POST /workSample/pay/refund': Endpoint<{ id: string }, null>
  /** Uses up one of the caller's samples. */
  'POST /distribution/free/sample': Endpoint<
    Intention & {
      talent_id: string
      product_id: string
      platform: number | string
      work_sample_type: SampleWay
      authorized_image: string
    },
    null
  >
  'POST /distribution/sample/pay': Endpoint<
    Intention & {
      talent_id: string
      total_amount: Yuan
      payment_amount: Yuan
      product_id: string
      payment_method: PayType
      platform: number | string
      work_sample_type: SampleWay
    },
    PaymentOrder
  >
  'GET /distribution/sample/getSampleOrderList': Endpoint<
    PageRequest & { search: string; orderStatus: number | string; startTime: string; endTime: string },
    PageResult<InfluencerSample>
  >
  'GET /distribution/sample/getOrderInfoById': Endpoint<{ id: string }, InfluencerSample>
  'GET /distribution/sample/queryLogisticsById': Endpoint<{ id: string }, SampleOrderLogistics>
  'POST /distribution/cancel/order': Endpoint<{ id: string }, null>

  'GET /workSample/queryWorkById': Endpoint<{ id: string }, SampleWork>
  'POST /workSample/work/feedback': Endpoint<
    {
      id: string
      chat_screenshot: string
      product_video: string
      platform_account: string
      product_name: string
      platform: number
    },
    null
  >
}

declare module '../envelope' {
  interface Api extends SamplesApi {}
}
