/*
 * Describes the two ways to pay, with `payments` holding copies under longer titles, so that
 * `alipay` and `wechat` keep their short ones for use elsewhere.
 */
import { payTypes, type PayType } from '@contract/money'

export interface PayWay {
  id: PayType
  title: string
  choosedUrl: string
  note?: string
  disabled?: boolean
}

export const alipay: PayWay = { id: payTypes.alipay, title: '支付宝', choosedUrl: '/static/images/homeIndex/zfb.png' }
export const wechat: PayWay = { id: payTypes.wechat, title: '微信', choosedUrl: '/static/images/homeIndex/weixin.png' }

/** Where a whole page is about the payment. */
export const payments: PayWay[] = [
  { ...alipay, title: '支付宝支付' },
  { ...wechat, title: '微信支付' },
]
