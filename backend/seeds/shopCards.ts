/*
 * Puts three cards with a button into the messages of the sample talent and partner. card turns a
 * short tuple for the button into the fields that addCard takes, with the start in the past and
 * the end three days ahead.
 */
import { after, before, type Duration } from '../core/clock'
import { pathOf } from '../records/messages/pagePaths'
import { addCard } from '../records/messages/processingCards'
import { parcelOnItsWay } from './orders'
import { people } from './people'
import { story } from './story'

/** Cards that lead to pages of the shop that no other page opens. */

type Way = [button: string, path: string, icon: string, kind?: string, about?: string]

/**
 * kind, about and the verification method go in together or not at all: without a kind the spread
 * adds nothing, and an about given alone is dropped.
 */
const card = (
  who: keyof typeof people,
  came: Duration,
  title: string,
  task_content: string,
  [button_name, button_path, icon, kind, about = '']: Way,
) =>
  addCard(people[who].id, {
    title,
    task_content,
    button_name,
    button_path,
    profile_picture: `/static/images/${icon}.png`,
    task_start_time: before(came),
    task_end_time: after('3d'),
    ...(kind && { kind, about, result_verification_method: '2' }),
  })

story(() => {
  card('talent', '26h', '您的包裹正在派送', '“高山云雾绿茶”今天送到，请保持电话畅通。收到后记得确认收货。', [
    '查看订单',
    pathOf(['my-order', { tabIndex: 20 }]),
    'order/logistics_icon',
    'parcel',
    parcelOnItsWay,
  ])
  card('talent', '30h', '今日钜惠，零点结束', '十类好物限时领券，边逛边挑，分享还能赚佣金。', [
    '去逛逛',
    '/pages_savemoney/mall/membershipBenefits/todaysBenefits',
    'saveMoney/whole',
  ])
  // This productId is the first good on the shelf in shop, the oranges.
  card('partner', '3d', '脐橙参加了三个分享活动', '零元购、充值免费送和三人行都已开始，分享给客户，成交就有佣金。', [
    '查看商品',
    pathOf(['distributionDetail', { productId: '1780000000000030001' }]),
    'goods/orange',
  ])
})
