/*
 * Takes orders in the app's shop from placing to payment, parcel, receipt and cash back. `lives`
 * holds the allowed moves between states; buyers' requests, payments and passing time go through
 * it, and the functions named in its table do what goes with each move. An order may be tied to a
 * take, the buyer's work on a task: then one order per take carries `promised_cents`, which is
 * paid out once the work is approved. That promise moves to the next order when its holder is
 * cancelled or refunded, and is void when the work is over. Paid samples may also push back the
 * day by which the work must be handed in.
 */
import { messageKinds } from '../../../contract/messages'
import {
  hoursToPay,
  longestRemark,
  mallOrderStates as states,
  mostPieces,
  sampleRequests,
  statesOnTheWay,
  type SampleOrder,
  type MallOrderState,
} from '../../../contract/goods/orders'
import { payTypes } from '../../../contract/money'
import { isIn } from '../../../contract/states'
import { approved, atWork, takeStates } from '../../../contract/tasks/takes'
import type { Caller } from '../../core/caller'
import { centsOf, yuan } from '../../core/cents'
import { after, now, today, type Duration } from '../../core/clock'
import { db } from '../../core/database'
import { answer, endpoint, refuse } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { needIntention } from '../../core/intentions'
import { life } from '../../core/life'
import { earn, repaidInWords } from '../../core/movements'
import { operator } from '../../core/operator'
import { owned } from '../../core/owned'
import { asTimePasses, settle, whenDue } from '../../core/passing'
import { text, whole } from '../../core/read'
import { limited } from '../../core/room'
import { schema } from '../../core/schema'
import { whenPaid, type Payment } from '../money/payments'
import { dayInWords, notifyUser } from '../messages/notifications'
import { standingCard, whenDone } from '../messages/processingCards'
import { whenClosing } from '../people/closing'
import { parcelTo } from '../people/addresses'
import { bins, findTake, taken, until, withdrawn, type Take } from '../tasks/takes'
import { taskById } from '../tasks/tasks'
import { countSold, mallGoods, specOf, specsOf, type StoredSpec } from './mall'
import { storedTerms } from './promotions'
import { withTimeForSample } from './promotionWork'
import { unlessPlayed } from '../system/unplayed'

/** Orders in the app's own shop. An order keeps the goods, the price and the address as they were. */
schema('orders', [
  `CREATE TABLE mall_orders (
    id TEXT PRIMARY KEY,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    order_no TEXT NOT NULL UNIQUE,
    order_status INTEGER NOT NULL,
    create_time TEXT NOT NULL,
    due_time TEXT,
    payment_time TEXT,
    delivery_time TEXT,
    delivery_method TEXT NOT NULL DEFAULT '',
    waybill_no TEXT NOT NULL DEFAULT '',
    product_id TEXT NOT NULL,
    product_name TEXT NOT NULL,
    create_by_photo TEXT NOT NULL,
    specification_id TEXT NOT NULL,
    specification_name TEXT NOT NULL,
    specification_drawing TEXT NOT NULL,
    piece_cents INTEGER NOT NULL,
    product_count INTEGER NOT NULL CHECK (product_count > 0),
    rebate_cents INTEGER NOT NULL DEFAULT 0,
    payment_method INTEGER NOT NULL,
    remark TEXT NOT NULL DEFAULT '',
    task_type TEXT NOT NULL DEFAULT '',
    task_id TEXT NOT NULL DEFAULT '',
    task_feedback_id TEXT NOT NULL DEFAULT '',
    shipping_address_id TEXT NOT NULL,
    recipients TEXT NOT NULL,
    recipients_phone TEXT NOT NULL,
    receiving_province TEXT NOT NULL,
    receiving_market TEXT NOT NULL,
    receiving_area TEXT NOT NULL,
    receiving_address TEXT NOT NULL
  ) STRICT;
  CREATE INDEX orders_of_user ON mall_orders (user_id, order_status);
  CREATE INDEX orders_due ON mall_orders (due_time) WHERE due_time IS NOT NULL`,
  // Samples for work that had failed used to wait for their price for ever.
  `UPDATE mall_orders SET order_status = 30 WHERE order_status = 21 AND task_feedback_id IN (SELECT id FROM takes WHERE status = 22)`,
  // What comes back once the work is approved for which a sample was ordered.
  `ALTER TABLE mall_orders ADD COLUMN promised_cents INTEGER NOT NULL DEFAULT 0;
  UPDATE mall_orders SET promised_cents = piece_cents * product_count WHERE task_feedback_id <> ''`,
  // What a piece costs elsewhere.
  `ALTER TABLE mall_orders ADD COLUMN guide_cents INTEGER NOT NULL DEFAULT 0;
  UPDATE mall_orders SET guide_cents = coalesce((SELECT guide_cents FROM goods_specs WHERE id = specification_id), 0)`,
])
/** Samples whose price was promised for another one, which was given up, used to bring nothing back. */
schema('2026-12-24 16:49 promisedSamples', [
  `UPDATE mall_orders SET promised_cents = piece_cents, order_status = CASE order_status WHEN 30 THEN 21 ELSE order_status END
   WHERE id IN (
     SELECT min(mall_orders.id) FROM mall_orders JOIN takes ON takes.id = task_feedback_id AND takes.user_id = mall_orders.user_id
     WHERE order_status NOT IN (-10, 40) AND status NOT IN (-1, 20, 22) AND mall_orders.create_time <= coalesce(settle_time, '9')
     GROUP BY task_feedback_id HAVING max(promised_cents) = 0)`,
])
/** Parcels that had shipped by themselves had no number to follow them by. */
schema('2026-12-25 13:42 parcelNumbers', [
  `UPDATE mall_orders SET waybill_no = 'SF' || substr(id, -10) WHERE delivery_time IS NOT NULL AND waybill_no = ''`,
])
// Unpaid orders alone count towards the limit, so paying or cancelling one makes room. The message
// spells the number out and has to change along with `most`.
limited('mall_orders', {
  of: 'user_id',
  where: `order_status = ${states.unpaid}`,
  most: 50,
  full: '您有50个订单还没有付款，请先付款或取消。',
})

/**
 * Fields the page reads as yuan, or under another name, and that `read` works out from the stored
 * columns.
 */
type Amounts =
  'internal_purchase_price' | 'total_amount' | 'payment_amount' | 'promised_rebate' | 'rebate' | 'pay_until'
export interface Order extends Omit<SampleOrder, Amounts> {
  user_id: string
  /**
   * Set while the order waits for payment; paying and cancelling both clear it.
   */
  due_time: string | null
  /**
   * Null until paid, and null again after a refund.
   */
  payment_time: string | null
  piece_cents: number
  guide_cents: number
  /**
   * What has been paid back. It stays 0 until `payBack` has run.
   */
  rebate_cents: number
  /**
   * What is to come back once the work is approved. Above 0 it also marks the order as the one
   * that holds the promise for its take, so most steps below look at this first.
   */
  promised_cents: number
}

/**
 * In cents: two pieces at 5900 make 11800, shown as 118.00.
 */
const priceOf = ({ piece_cents, product_count }: Pick<Order, 'piece_cents' | 'product_count'>) =>
  piece_cents * product_count
export const orders = owned<Order>('mall_orders', 'user_id')
/**
 * Refuses when the caller has no order with this id, so what follows can rely on having a row of
 * their own.
 */
export const mine = (caller: Caller, id: unknown) => orders.of(caller).get(id, '没有找到这个订单，请返回后重试。')

function read({
  user_id: _owner,
  payment_time: _paid,
  due_time,
  piece_cents,
  guide_cents: _usual,
  rebate_cents,
  promised_cents,
  ...order
}: Order): SampleOrder {
  // `piece_cents` was taken out of `order` above and has to be put back for the sum;
  // `product_count` is still in it.
  const total = yuan(priceOf({ piece_cents, ...order }))
  // The work is looked up just for orders with a promise. When it has ended, the page reads 0.00
  // although the row still holds the amount.
  const take = promised_cents ? findTake(order.task_feedback_id) : undefined
  return {
    ...order,
    pay_until: due_time,
    internal_purchase_price: yuan(piece_cents),
    total_amount: total,
    payment_amount: total,
    promised_rebate: yuan(take && isInVain(take) ? 0 : promised_cents),
    rebate: yuan(rebate_cents),
  }
}

/**
 * States of a take from which no approval will come; `isInVain` reads them.
 */
const over = [withdrawn, takeStates.rejected, takeStates.failed]

/** How much longer than planned samples may keep work open. */
const mostDelay: Duration = '20d'

/** Whoever gets their price back by work can still do it with the sample. Answers until when it can be handed in. */
function leaveTime({ promised_cents, task_feedback_id }: Order) {
  // Without a promise the sample isn't tied to the deadline. Nor is anything moved for work that
  // has no deadline or is no longer being done.
  const take = promised_cents ? findTake(task_feedback_id) : undefined
  if (!take?.feedback_deadline || !isIn(atWork, take.status)) return
  // Cut to the date, so that the comparisons below are between texts of the same form, whose order
  // is that of the calendar.
  const last = after(mostDelay, taskById(take.task_id).work_end_date).slice(0, 10)
  const wanted = withTimeForSample(take.feedback_deadline)
  // The earlier of the two days. If the task ends on day 0, a sample that would need until day 21
  // gets day 20.
  const day = wanted < last ? wanted : last
  // A deadline is never brought forward: when the work has time enough already, it stays and is
  // returned as it is.
  if (day <= take.feedback_deadline) return take.feedback_deadline
  db.update('takes', take.id, until(day))
  return day
}

/** Whether a price comes back is known when the work is approved. */
function received(order: Order) {
  // Called for its effect on the deadline; the day it returns isn't needed. Time is left anew at
  // payment, shipping and receipt, because the handing in depends on when the parcel really moves.
  leaveTime(order)
  return { order_status: order.promised_cents ? states.cashBack : states.completed }
}

/** Of the samples that are ordered for some work, the first brings its price back. */
const bringsCashBack = (take: Take) =>
  !isIn(approved, take.status) &&
  !db.one(
    `SELECT 1 FROM mall_orders WHERE user_id = ? AND task_feedback_id = ? AND order_status <> ? AND promised_cents > 0`,
    take.user_id,
    take.id,
    states.cancelled,
  )

/** Nothing will come of the work any more, so no price comes back for it. */
const isInVain = ({ status, former_status, recycle_bin }: Take) =>
  isIn(over, former_status ?? status) || recycle_bin === bins.deleted

/**
 * Orders without work pass, since there is no take that could have ended.
 */
function needOpenWork(take?: Take) {
  if (take && isInVain(take)) refuse('该任务已结束，不能再为它购买样品。')
}

function arrive(order: Order) {
  const { due_time, task_feedback_id, product_id, product_count } = order
  // The order may have run out before its cancellation has been carried out, so the time is
  // checked here too. Times are compared as text, and the very moment it is due counts as too
  // late.
  if (due_time && due_time <= now()) refuse('订单已超时取消。')
  // The work may have ended between ordering and paying.
  needOpenWork(findTake(task_feedback_id))
  // Comes after both refusals, so a payment that is turned down adds nothing to the sales.
  countSold(product_id, product_count)
  leaveTime(order)
  // Without a due time the order no longer falls under the partial index `orders_due`.
  return { payment_time: now(), due_time: null }
}

/**
 * The next sample for the same work brings its price back now, if it was ordered before the work was approved: also one
 * that has been received since.
 */
function passPromiseOn({ id, task_feedback_id, promised_cents }: Order): void {
  // An order that held no promise has none to pass on, and one for ended work leaves nothing to
  // inherit.
  const take = promised_cents ? findTake(task_feedback_id) : undefined
  if (!take || isInVain(take)) return
  // The order being given up is left out by id, whatever state its row is in by now. Orders placed
  // after the work was settled don't qualify; while it isn't settled, the limit is the present.
  const next = db.one<Order>(
    `SELECT * FROM mall_orders WHERE user_id = ? AND task_feedback_id = ? AND id <> ? AND create_time <= ?
       AND order_status NOT IN (${states.cancelled}, ${states.refunded}) ORDER BY create_time, id LIMIT 1`,
    take.user_id,
    take.id,
    id,
    take.settle_time ?? now(),
  )
  // When the next in line has the promise already, it must not be given a second time.
  if (!next || next.promised_cents) return
  // One piece, however many were ordered, as in `workOf`.
  db.update('mall_orders', next.id, { promised_cents: next.piece_cents })
  // `next` was read before the update and still says 0, so the copy carries the new amount;
  // otherwise `leaveTime` would return at once.
  if (next.payment_time) leaveTime({ ...next, promised_cents: next.piece_cents })
  // It was completed on receipt because it had no promise then. It goes back to waiting for the
  // work, from where `asTimePasses` settles it.
  if (next.order_status === states.completed) lives.pass(next.id, 'wait for work')
}

/** Whoever still has the provider's page open pays for nothing. */
function cancelled(order: Order) {
  closePayment(order)
  // `order` still carries the old amount here. The zero returned below clears it afterwards, so
  // that two orders don't hold the same promise.
  passPromiseOn(order)
  return { due_time: null, promised_cents: 0 }
}

function refund(order: Order) {
  // Takes back what `arrive` had counted, piece for piece.
  countSold(order.product_id, -order.product_count)
  payOrder.giveBack(order.user_id, { order: order.id }, '您已申请退款。')
  passPromiseOn(order)
  return { promised_cents: 0, payment_time: null }
}

function ship(order: Order, sent: Record<string, unknown>) {
  const { id, user_id, product_name } = order
  // Comes before the notice, which names the day.
  const day = leaveTime(order)
  const take = order.promised_cents ? findTake(order.task_feedback_id) : undefined
  const comesBack = take && !isInVain(take) ? `确认收货且工作审核通过后，返还${yuan(order.promised_cents)}元。` : ''
  const handIn = day ? `成果最晚${dayInWords(day)}提交。` : ''
  notifyUser(user_id, {
    kind: messageKinds.user,
    title: '您的包裹已发出',
    content: `“${product_name}”已经发出，收到后记得确认收货。${handIn}${comesBack}`,
    // There it can be confirmed.
    door: ['查看订单', 'orderSchedule', { id }],
    card: {
      kind: 'parcel',
      about: id,
      result_verification_method: '2',
      profile_picture: '/static/images/order/logistics_icon.png',
    },
  })
  // Without a company or number, as when nobody has entered them, a usual carrier and a number
  // made of the last ten characters of the id stand in.
  return {
    delivery_time: now(),
    delivery_method: text(sent.company, '顺丰速运'),
    waybill_no: text(sent.number, `SF${id.slice(-10)}`),
  }
}

function payBack({ id, user_id: user, promised_cents: cents, product_name: remark }: Order) {
  // The key is made from the order's id, so each order has one cash back entry of its own to be
  // recognised by.
  const arrived = earn({ key: `cash-back ${id}`, cents, user, by: 'cashBack', remark })
  notifyUser(user, {
    kind: messageKinds.user,
    title: '样品返现已到账',
    content: `“${remark}”的工作已通过审核，返还的${yuan(cents)}元已转入可提现余额${repaidInWords(...arrived)}。`,
    door: ['查看样品', 'mySpecimen'],
    card: { kind: 'cashBack', about: id, profile_picture: '/static/images/order/logistics_icon.png' },
  })
  return { rebate_cents: cents }
}

/**
 * Moves marked 'time' are made with `lives.pass`, those of the buyer with `lives.ask`. What a
 * `does` function returns is stored along with the new state. Cancelling is listed twice because
 * the buyer and the clock may both do it. From completed there is one way back, to cashBack, for
 * an order that inherits a promise after it was received. Paying nothing back has no function, so
 * `rebate_cents` stays 0.
 */
export const lives = life<
  Order,
  'buyer',
  MallOrderState,
  'pay' | 'cancel' | 'refund' | 'ship' | 'receive' | 'wait for work' | 'pay back' | 'pay nothing back'
>({ table: 'mall_orders', column: 'order_status', who: { buyer: orders.isOf } }, [
  { from: states.unpaid, request: 'pay', who: 'time', to: states.paid, does: arrive },
  { from: states.unpaid, request: 'cancel', who: 'buyer', to: states.cancelled, does: cancelled },
  { from: states.unpaid, request: 'cancel', who: 'time', to: states.cancelled, does: cancelled },
  { from: states.paid, request: 'refund', who: 'buyer', to: states.refunded, does: refund },
  { from: states.paid, request: 'ship', who: 'time', to: states.shipped, does: ship },
  { from: states.shipped, request: 'receive', who: 'buyer', to: states.completed, does: received },
  { from: states.completed, request: 'wait for work', who: 'time', to: states.cashBack },
  { from: states.cashBack, request: 'pay back', who: 'time', to: states.completed, does: payBack },
  { from: states.cashBack, request: 'pay nothing back', who: 'time', to: states.completed },
])

/**
 * The two states in which the fate of the work decides about the order.
 */
const waitingForWork = `SELECT * FROM mine WHERE order_status IN (${states.unpaid}, ${states.cashBack})`

/**
 * Work that is approved brings back what its sample has cost; work that is over can't, or goods would be had for nothing.
 * Nor can a sample be paid for it any more.
 */
function endOf({ order_status, task_feedback_id }: Order) {
  const take = findTake(task_feedback_id)
  // An unpaid order is dropped when its work has ended. Without work, or with work still going on,
  // it waits for payment or its due time.
  if (order_status === states.unpaid) return take && isInVain(take) ? ('cancel' as const) : undefined
  // A take that no longer exists counts as ended, so the order doesn't wait for ever.
  if (!take || isInVain(take)) return 'pay nothing back' as const
  // Work neither over nor approved falls through to undefined, and the order goes on waiting.
  if (isIn(approved, take.status)) return 'pay back' as const
}
asTimePasses((caller) => {
  // Without a caller there is nobody whose orders could be looked through.
  for (const order of caller ? orders.of(caller).all(waitingForWork) : []) {
    const end = endOf(order)
    // Each order is settled under a name of its own, apart from the others in the list.
    if (end) settle(`sample ${order.id}`, () => lives.pass(order.id, end))
  }
})

/** The parcel and the price of a sample still come to this account. */
whenClosing((caller) => {
  const [order] = orders.of(caller).all(`SELECT * FROM mine WHERE order_status IN (${statesOnTheWay.join()}) LIMIT 1`)
  if (order) refuse(`您的订单${order.order_no}还没有完成，请收货并等返现到账后再注销。`)
})

const ordered = {
  profile_picture: '/static/images/order/logistics_icon.png',
  button_path: '/pages_dodadev/myTasks/mySpecimen',
}

/** Until the parcel tells of itself. */
standingCard('order', (caller) =>
  orders
    .of(caller)
    .all(`SELECT * FROM mine WHERE order_status IN (${states.unpaid}, ${states.paid})`)
    .map(({ id, order_status, product_name, due_time, payment_time, create_time }) =>
      order_status === states.unpaid
        ? {
            ...ordered,
            about: id,
            title: '订单还没有付款',
            task_content: `“${product_name}”还在等您付款，逾期订单会自动取消。`,
            task_start_time: create_time,
            task_end_time: due_time,
            button_name: '去付款',
          }
        : {
            ...ordered,
            about: `${id} paid`,
            title: '订单已付款，等待发货',
            task_content: `“${product_name}”发出后会通知您，随时可以查看进度。`,
            ...(payment_time && { task_start_time: payment_time }),
            button_name: '查看订单',
            result_verification_method: '1',
          },
    ),
)

/** A parcel has been received. */
whenDone('parcel', ({ about }, caller) => orders.of(caller).get(about).order_status > states.shipped)

const payTime: Duration = `${hoursToPay}h`

// Every unpaid order past its due time is cancelled through the same move as one whose work has
// ended, so its payment is closed and its promise passed on too.
whenDue('mall_orders', { own: 'user_id = ?' }, ({ id }) => lives.pass(id, 'cancel'))

/**
 * The move comes first because `arrive` may refuse: then the method isn't written. It is stored at
 * payment since the buyer can choose another one than when ordering.
 */
const payOrder = whenPaid('mall order', ({ about, payType }: Payment<{ order: string }>) => {
  lives.pass(about.order, 'pay')
  db.update('mall_orders', about.order, { payment_method: payType })
})

/**
 * Closes whatever payment is open for this order. `payFor` does it before opening a new one,
 * `cancelled` when none may follow.
 */
const closePayment = ({ id, user_id }: Order) => payOrder.close(user_id, { order: id })

/** An order has one open payment at most: nobody pays for it twice. */
export function payFor(caller: Caller, order: Order, payType: unknown = order.payment_method) {
  if (order.order_status !== states.unpaid) refuse('订单状态已变化，请查看最新内容。')
  // Checked here so that nobody is sent to pay in vain, and again in `arrive`, as the work can end
  // meanwhile.
  needOpenWork(findTake(order.task_feedback_id))
  closePayment(order)
  return payOrder(caller, { subject: order.product_name, cents: priceOf(order), payType, about: { order: order.id } })
}

endpoint('POST /sample/orderList', { for: 'user' }, (caller, sent) => {
  const status = text(sent.orderStatus)
  // With no status the condition becomes `'' = ''` and holds for every row, so one parameter is
  // bound in both cases.
  const found = orders
    .of(caller)
    .page(
      { pageNo: sent.pageNum, pageSize: sent.pageSize },
      `SELECT * FROM mine ${status ? 'WHERE order_status = ?' : "WHERE '' = ?"} ORDER BY id DESC`,
      status ? whole(status) : '',
    )
  return { ...found, records: found.records.map(read) }
})

endpoint('GET /sample/id', { for: 'user' }, (caller, sent) => read(mine(caller, sent.id)))

endpoint('GET /sample/getSpecsById', { for: 'user' }, (caller, sent) => {
  // Asked for as a list, so that an unknown id gives no take and not a refusal: the page then
  // reads that the work is over.
  const [take] = taken.of(caller).all('SELECT * FROM mine WHERE id = ?', text(sent.task_feedback_id))
  // Without an id there is no work at all, which is different from work that is over.
  const work_is_over = !!text(sent.task_feedback_id) && (!take || isInVain(take))
  return {
    specs_list: specsOf(text(sent.product_id)),
    brings_cash_back: !!take && !work_is_over && bringsCashBack(take),
    work_is_over,
  }
})

/** An order for a task belongs to the caller's own work on it, and is for its goods. Of these, one piece is paid back. */
function workOf(
  caller: Caller,
  sent: { task_feedback_id?: unknown; task_type?: unknown },
  { product_id: product, cents }: StoredSpec,
): Record<string, string | number> {
  // Leaves the task columns to their defaults in the table, empty texts and a promise of 0.
  if (!text(sent.task_feedback_id)) return {}
  const take = taken.of(caller).get(sent.task_feedback_id, '没有找到这条工作记录，请返回后重试。')
  needOpenWork(take)
  const { id, task_id } = take
  // Otherwise the work on one task could bring back the price of any goods in the shop.
  if (storedTerms(task_id)?.product_id !== product) refuse('该商品不属于这个任务。')
  // The price of one piece. Two pieces at 59.00 cost 118.00 and bring back 59.00. A later order
  // for the same work gets 0 as long as an earlier one holds the promise.
  const promised_cents = bringsCashBack(take) ? cents : 0
  return { task_feedback_id: id, task_id, task_type: text(sent.task_type), promised_cents }
}

endpoint('POST /sample/addOrder', { for: 'user', long: { remark: longestRemark } }, (caller, sent) => {
  needIntention(caller, sent)
  const [goods, spec] = [mallGoods(text(sent.zor_product_id)), specOf(text(sent.specification_id))]
  // The specification must belong to these goods, or the name of one could be ordered at the price
  // of another. The `return` lets the compiler know that both exist from here on.
  if (!goods || goods.state !== '1' || spec?.product_id !== goods.id) return refuse('该商品已下架，请重新选择。')
  const product_count = whole(sent.product_count)
  if (product_count < 1 || product_count > mostPieces) refuse(`购买数量为1到${mostPieces}件。`)
  // Names, pictures, prices and the address are copied, so later changes to the goods or the
  // address book leave the order as it was confirmed.
  const order = {
    id: newId(),
    order_status: states.unpaid,
    create_time: now(),
    due_time: after(payTime),
    product_id: goods.id,
    product_name: goods.product_name,
    create_by_photo: goods.product_main_image,
    specification_id: spec.id,
    specification_name: spec.form_name,
    specification_drawing: spec.specification_drawing,
    piece_cents: spec.cents,
    guide_cents: spec.guide_cents,
    product_count,
    payment_method: sent.payment_method === '微信' ? payTypes.wechat : payTypes.alipay,
    remark: text(sent.remark),
    ...workOf(caller, sent, spec),
    ...parcelTo(caller, sent.shipping_address_id),
  }
  // What the user has confirmed is what they pay.
  if (centsOf(sent.payment_amount) !== priceOf(order)) refuse('商品价格已更新，请重新确认。')
  // Stored after all checks have passed. An order of 2026-12-24 gets YP20261224 followed by the
  // last ten characters of its id.
  return payFor(
    caller,
    orders.of(caller).add({ ...order, order_no: `YP${today().replaceAll('-', '')}${order.id.slice(-10)}` }),
  )
})

// No payment method is given, so the one stored with the order is used.
endpoint('GET /sample/payForOrder', { for: 'user' }, (caller, sent) => payFor(caller, mine(caller, sent.id)))

/**
 * The move to ask `lives` for, and what the page shows when it has worked.
 */
const moves = {
  [sampleRequests.cancel]: ['cancel', '订单已取消'],
  [sampleRequests.receive]: ['receive', '已确认收货'],
  [sampleRequests.refund]: ['refund', '退款已提交，预计几分钟内原路退回'],
} as const

function remove(caller: Caller, { id, order_status }: Order) {
  // Any other state may still involve money, a parcel or a promise, and its row is needed.
  if (!isIn([states.cancelled, states.refunded], order_status)) refuse('订单状态已变化，请查看最新内容。')
  orders.of(caller).remove(id)
  return answer(null, { message: '订单已删除' })
}

endpoint('POST /sample/upOrderstatus', { for: 'user' }, (caller, sent) => {
  const order = mine(caller, sent.id)
  // Removing isn't a move between states but deletes the row, so it is handled before the table is
  // consulted.
  if (whole(sent.status) === sampleRequests.remove) return remove(caller, order)
  const [request, message] = moves[whole(sent.status) as keyof typeof moves] ?? refuse('请刷新后再试。')
  lives.ask(caller, order.id, request)
  return answer(null, { message })
})

/**
 * `open` lists the states in which the caller's page allows a new address; the shop's pages and
 * the sample pages pass different ones.
 */
export function readdress(
  caller: Caller,
  sent: { id?: unknown; shipping_address_id?: unknown },
  open: readonly number[],
) {
  const { id, order_status } = mine(caller, sent.id)
  // States above unpaid are those after payment; what is left to refuse is a cancelled order.
  if (!open.includes(order_status))
    refuse(order_status > states.unpaid ? '订单已付款，不能再修改地址。' : '订单已取消。')
  // All columns of the address are replaced together, as they are when an order is placed.
  db.update('mall_orders', id, parcelTo(caller, sent.shipping_address_id))
  return answer(null, { message: '地址修改成功' })
}
endpoint('POST /sample/upOrderAddress', { for: 'user' }, (caller, sent) =>
  readdress(caller, sent, [states.unpaid, states.cancelled]),
)

const paidFor = { table: 'mall_orders', where: `order_status = ${states.paid}`, since: 'payment_time' }
// No company or number is passed, so `ship` fills in its own.
unlessPlayed('1d', paidFor, (id) => lives.pass(id, 'ship'))

operator(
  'POST orders/ORDER/ship',
  'A carrier takes the parcel along: {"company": "顺丰速运", "number": "SF1234567890"}.',
  (sent) => {
    const named = text(sent.ORDER)
    // By its number, as the buyer reads it, or by its id.
    const order = db.one<{ id: string }>('SELECT id FROM mall_orders WHERE order_no = ? OR id = ?', named, named)
    // `sent` goes on to `ship`, which reads the company and the number from it.
    lives.pass(order?.id ?? refuse('No order has this number.'), 'ship', sent)
  },
)
