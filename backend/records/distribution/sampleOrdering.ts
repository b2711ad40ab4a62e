/*
 * Turns an agent's request into a sample order, free or paid. Both ways build the order with
 * `newOrder`, so they put the same demands on receiver and goods. A free one uses up a sample and
 * is placed for review at once. A paid one travels as `about` with the payment and is placed when
 * `paySample` is called back, already in the paid state.
 */
import { sampleStates as states, sampleWays as ways } from '../../../contract/distribution/samples'
import { payTypes } from '../../../contract/money'
import { cooperation } from '../../../contract/distribution/experts'
import type { Caller } from '../../core/caller'
import { centsOf } from '../../core/cents'
import { now } from '../../core/clock'
import type { Value } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { needIntention } from '../../core/intentions'
import { whole } from '../../core/read'
import { addressesOf } from '../files/addresses'
import { whenPaid, type Payment } from '../money/payments'
import { callerById } from '../people/users'
import { useSample } from './agents'
import { addressOf, pageOfExperts, runningExpert } from './experts'
import { sampleGoods } from './sampleGoods'
import { place } from './sampleOrders'

/** How an agent has a sample sent: to whom, for what, and free or paid. */

endpoint('GET /distribution/sample/getTalentList', { for: 'user' }, (caller, sent) => {
  // Offers only influencers on the platform of the goods whose cooperation is running, as
  // `newOrder` would refuse the others.
  const { platform } = sampleGoods(sent.product_id)
  const found = pageOfExperts(caller, sent, sent.search, [
    [`collaboration_status = ${cooperation.running}`],
    ['platform = ?', platform],
  ])
  return { ...found, records: found.records.map((expert) => ({ ...expert, address: expert.detailed_address })) }
})

/** Chats in which influencers let their video be used. */
const examples = ['chat_example_1', 'chat_example_2'].map((name) => `/static/images/distribution/${name}.png`)
endpoint('GET /workSample/work/exampleImage', { for: 'user' }, () => examples.join())

interface SentOrder {
  talent_id?: unknown
  product_id?: unknown
  work_sample_type?: unknown
}

/** The order as it will be kept, once the receiver and the goods allow it. */
function newOrder(caller: Caller, sent: SentOrder) {
  const [goods, expert] = [sampleGoods(sent.product_id), runningExpert(caller, sent.talent_id)]
  if (expert.platform !== goods.platform) refuse('该达人与商品不在同一平台，请重新选择。')
  const { recipient_name, delivery_phone_number, province, city, region, detailed_address } = expert
  // An empty string fails here just as a missing value does, so one blank part of the address is
  // enough to refuse.
  if (![recipient_name, delivery_phone_number, province, city, region, detailed_address].every(Boolean))
    refuse('请先完善收货信息!')
  if (!expert.uid) refuse('请先完善达人UID信息!')
  // Whatever isn't the video way counts as the way for orders, even when nothing was sent.
  const work_sample_type = whole(sent.work_sample_type) === ways.video ? ways.video : ways.orders
  if (work_sample_type === ways.video && goods.is_work_sample !== 1) refuse('该商品仅支持出单寄样。')
  // `price` is no column of sample_orders: both callers take it off before the rest reaches
  // `place`, which inserts each key as a column.
  return {
    work_sample_type,
    platform: goods.platform,
    expert_id: expert.id,
    product_id: goods.id,
    product_name: goods.product_name,
    product_images: goods.product_main_image,
    platform_account: expert.daren_account,
    exexpert_nickname: expert.talent_nickname,
    recipients: recipient_name,
    recipients_phone: delivery_phone_number,
    receiving_address: addressOf(expert),
    price: goods.cents,
  }
}

const mostPictures = 100

/** Asks staff to send a sample, which uses up one of the caller's. Answers the order's id. */
export function requestSample(caller: Caller, sent: SentOrder & { authorized_image?: unknown }) {
  // Without the price, the order's cents stay at their default of 0, by which later steps tell a
  // free sample from one that was paid for.
  const { price: _free, ...order } = newOrder(caller, sent)
  const pictures = order.work_sample_type === ways.video ? addressesOf(sent.authorized_image, mostPictures) : []
  if (order.work_sample_type === ways.video && !pictures.length) refuse('请上传图片后再寄样')
  // Comes after the checks above, so that a request refused by them uses up nothing.
  useSample(caller)
  return place(caller.id, { ...order, order_status: states.review, authorized_image: pictures.join() })
}
endpoint('POST /distribution/free/sample', { for: 'user', long: { authorized_image: 20_000 } }, (caller, sent) => {
  needIntention(caller, sent)
  requestSample(caller, sent)
  return null
})

/** There is no such order before it is paid. */
const paySample = whenPaid(
  'influencer sample',
  ({ payerId, payType, cents, about }: Payment<Record<string, Value>>) => {
    // Called only for its refusal, as the cooperation may have ended between the order and the
    // payment.
    runningExpert(callerById(payerId)!, about.expert_id)
    // Skips the review. `payment_time` is set because both the wait for shipping and the return of
    // the price go by it.
    place(payerId, { ...about, order_status: states.paid, cents, payment_method: payType, payment_time: now() })
  },
)

endpoint('POST /distribution/sample/pay', { for: 'user' }, (caller, sent) => {
  needIntention(caller, sent)
  const { price, ...about } = newOrder(caller, sent)
  // What the user has confirmed is what they pay.
  if (centsOf(sent.payment_amount) !== price) refuse('商品价格已更新，请重新确认。')
  // Any method other than WeChat is taken as Alipay, a missing one included.
  const payType = whole(sent.payment_method) === payTypes.wechat ? payTypes.wechat : payTypes.alipay
  return paySample(caller, { subject: `样品：${about.product_name}`, cents: price, payType, about })
})
