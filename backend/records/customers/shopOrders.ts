import { firstPurchase } from '../../../contract/customers/customers'
import { customerOrderStates as states, type CustomerOrderState } from '../../../contract/customers/orders'
import { isIn } from '../../../contract/states'
import { after, before, now } from '../../core/clock'
import { db, type Value } from '../../core/database'
import { newId } from '../../core/ids'
import { attempt } from '../../core/passing'
import { refuse } from '../../core/refuse'
import { schema } from '../../core/schema'
import { completeStep, smallDeal, undoStep } from '../partners/steps'
import type { CustomerRecord } from './customers'
import { letPlayedAct } from '../system/unplayed'
import { customerDid, type ShopGoods } from './doings'

/**
 * What customers buy in the mini program's shop, which tells of each order as it goes on. Whoever counts orders
 * listens here.
 */
schema('shopOrders', [
  `ALTER TABLE customer_orders ADD COLUMN goods_id TEXT NOT NULL DEFAULT '';
  ALTER TABLE customer_orders ADD COLUMN goods_image TEXT NOT NULL DEFAULT '';
  /** Of one piece. */
  ALTER TABLE customer_orders ADD COLUMN price_cents INTEGER NOT NULL DEFAULT 0;
  ALTER TABLE customer_orders ADD COLUMN quantity INTEGER NOT NULL DEFAULT 1;
  /** Through whom it came: the user who earns by it, somebody who sells for their store, and a talent's work. */
  ALTER TABLE customer_orders ADD COLUMN seller_id TEXT;
  ALTER TABLE customer_orders ADD COLUMN distributor TEXT NOT NULL DEFAULT '';
  ALTER TABLE customer_orders ADD COLUMN take_id TEXT NOT NULL DEFAULT '';
  ALTER TABLE customer_orders ADD COLUMN refunded_cents INTEGER NOT NULL DEFAULT 0;
  ALTER TABLE customer_orders ADD COLUMN paid_time TEXT;
  ALTER TABLE customer_orders ADD COLUMN sent_time TEXT;
  ALTER TABLE customer_orders ADD COLUMN received_time TEXT;
  ALTER TABLE customer_orders ADD COLUMN cancelled_time TEXT;
  UPDATE customer_orders SET price_cents = receivable_cents, paid_time = trade_time;
  CREATE INDEX customer_orders_by_number ON customer_orders (platform_order_sn);
  CREATE INDEX customer_orders_of_take ON customer_orders (take_id) WHERE take_id <> ''`,
  `CREATE INDEX customer_orders_to_send ON customer_orders (paid_time) WHERE order_status_name = '已付款'`,
])

// Since this month began, first purchases were lost where buyers had kept the goods for a little less money.
schema('2026-12-25 13:31 keptGoods', [
  `UPDATE customer_steps SET completion_status = 3, completion_time = kept.paid_time
   FROM (SELECT customer_id, min(paid_time) AS paid_time FROM customer_orders
     WHERE paid_time >= strftime('%Y-%m', 'now', '+8 hours') AND order_status_name NOT IN ('待付款', '已取消', '已退款')
       AND receivable_cents < 3000 AND receivable_cents + refunded_cents >= 3000
       AND price_cents * quantity >= 3000 AND receivable_cents >= refunded_cents
     GROUP BY customer_id) AS kept
   WHERE kept.customer_id = customer_steps.customer_id
     AND subsidy_dimension_id_name = '完成小额交易' AND completion_status <> 3`,
])

export interface ShopOrder {
  id: string
  customer_id: string
  platform_order_sn: string
  order_status_name: CustomerOrderState
  /** When it was paid, until then when it was placed. */
  trade_time: string
  goods_id: string
  order_goods: string
  goods_image: string
  price_cents: number
  /** Pieces and money without what was given back in part. */
  quantity: number
  receivable_cents: number
  refunded_cents: number
  /** Who earns by it: whoever's link or store it came through, else the customer's partner. */
  seller_id: string | null
  distributor: string
  take_id: string
  paid_time: string | null
  sent_time: string | null
  received_time: string | null
  cancelled_time: string | null
}

/** Nobody earns by an order that came to nothing, nor pays for it. */
export const cameToNothing: readonly CustomerOrderState[] = [states.cancelled, states.refunded]
export const orderCounts = `order_status_name NOT IN ('${states.unpaid}', '${cameToNothing.join("', '")}')`

/**
 * It is worth enough to count for a partner as a customer's first purchase. So it stays where the buyer keeps such goods
 * and has some of the money back.
 */
export const isDeal = `(receivable_cents >= ${smallDeal} OR receivable_cents + refunded_cents >= ${smallDeal}
  AND price_cents * quantity >= ${smallDeal} AND receivable_cents >= refunded_cents) AND ${orderCounts}`

/** Nobody is paid for parcels that haven't left yet: the rows of a table with the ids of their orders. */
export const hasLeftShop = (table: string) =>
  `NOT EXISTS (SELECT 1 FROM customer_orders AS parcel WHERE parcel.id = ${table}.id AND parcel.order_status_name = '${states.paid}')`

type Event = 'ordered' | 'paid' | 'sent' | 'received' | 'cancelled' | 'refunded'
type Listener = (order: ShopOrder) => void
const listeners = new Map<Event, Listener[]>()

/** For whoever counts orders: hears of each event once, with the order as it is then. A refusal undoes the event. */
export const whenOrder = (event: Event, hears: Listener) =>
  void listeners.set(event, [...(listeners.get(event) ?? []), hears])

/** For whoever counts only what buyers keep: an order was cancelled, or paid back at least in part. */
export function whenGivenBack(hears: Listener) {
  whenOrder('refunded', hears)
  whenOrder('cancelled', hears)
}

function tell(event: Event, id: string) {
  const order = db.one<ShopOrder>('SELECT * FROM customer_orders WHERE id = ?', id)!
  listeners.get(event)?.forEach((hears) => hears(order))
  return order
}

export const withNumber = (number: string) =>
  db.one<ShopOrder>('SELECT * FROM customer_orders WHERE platform_order_sn = ?', number)
const known = (number: string) => withNumber(number) ?? refuse('没有这个订单号。', 400)

interface Receiver {
  name: string
  phone: string
  address: string
}

/** Where a customer has their parcels sent, as far as that is known. */
const receiverOf = ({ id, name, phone_star }: CustomerRecord) =>
  db.one<Receiver>(
    `SELECT name, receiver_phone AS phone, province || city || district || address AS address
     FROM customer_addresses WHERE customer_id = ? AND is_default_address = 1`,
    id,
  ) ?? { name, phone: phone_star, address: '' }

export interface Purchase {
  number: string
  customer: string
  goods: ShopGoods
  quantity?: number
  /** What it comes to, unless that is the price of all pieces. */
  cents?: number
  /** The user whose link or store it came through. */
  seller?: string
  /** Who sells for that store, by their openid. */
  distributor?: string
  /** The talent's work that it came through. */
  take?: string
  receiver?: Receiver
  /** What the shop's staff have noted. */
  memo?: string
}

function servicerOf({ partner_id }: CustomerRecord) {
  return partner_id ? db.one<{ realname: string }>('SELECT realname FROM users WHERE id = ?', partner_id)!.realname : ''
}

/** An order was placed. Until it is paid it only stands among those of the customer. */
export const ordered = ({ number, customer: customer_id, goods, quantity = 1, ...more }: Purchase) =>
  db.transaction(() => {
    const cents = more.cents ?? goods.cents * quantity
    const same = withNumber(number)
    if (same) {
      const isSame = same.customer_id === customer_id && same.goods_id === goods.id
      return isSame ? same : refuse('这个订单号属于另一笔订单。', 400)
    }
    if (quantity < 1 || cents < 1) refuse('请填写购买的件数和金额。', 400)
    const customer =
      db.one<CustomerRecord>('SELECT * FROM customers WHERE id = ?', customer_id) ??
      refuse('没有找到这位客户，请返回后重试。', 400)
    const id = newId()
    const receiver = more.receiver ?? receiverOf(customer)
    db.insert('customer_orders', {
      id,
      customer_id,
      quantity,
      platform_order_sn: number,
      order_status_name: states.unpaid,
      trade_time: now(),
      goods_id: goods.id,
      order_goods: goods.name,
      goods_image: goods.image,
      price_cents: goods.cents,
      receivable_cents: cents,
      seller_id: more.seller ?? (customer.standing === 'kept' ? customer.partner_id : null),
      distributor: more.distributor ?? '',
      take_id: more.take ?? '',
      receiver_name: receiver.name,
      receiver_phone: receiver.phone,
      receiver_address: receiver.address,
      seller_memo: more.memo ?? '',
      pre_sale_servicer_id_name: servicerOf(customer),
    })
    return tell('ordered', id)
  })

const steps = {
  paid: { from: [states.unpaid], to: states.paid },
  sent: { from: [states.paid], to: states.sent },
  received: { from: [states.sent], to: states.received },
  cancelled: { from: [states.unpaid, states.paid], to: states.cancelled },
}

/** The order goes on, once however often the shop tells of it. */
const goOn = (number: string, event: keyof typeof steps, more: Record<string, Value> = {}, time = now()) =>
  db.transaction(() => {
    const order = known(number)
    const { from, to } = steps[event]
    if (order[`${event}_time`]) return order
    if (!isIn(from, order.order_status_name)) refuse(`订单${order.order_status_name}，不能变为${to}。`, 400)
    db.update('customer_orders', order.id, { ...more, order_status_name: to, [`${event}_time`]: time })
    return tell(event, order.id)
  })

/** The shop can tell of it late. */
export const paid = (number: string, trade_time = now()) => goOn(number, 'paid', { trade_time })
export const sent = (number: string, logistics_type_name = '', logistics_sn = '', time?: string) =>
  goOn(number, 'sent', { logistics_type_name, logistics_sn }, time)
export const received = (number: string) => goOn(number, 'received')
export const cancelled = (number: string) => goOn(number, 'cancelled')

/** So much of it was given back altogether, and so many pieces are left; all of it when nothing is said. */
export const refunded = (number: string, total?: number, left?: number) =>
  db.transaction(() => {
    const order = known(number)
    if (!order.paid_time || order.cancelled_time) refuse(`订单${order.order_status_name}，没有付款可以退回。`, 400)
    const isOver = order.order_status_name === states.refunded
    const whole = order.receivable_cents + (isOver ? 0 : order.refunded_cents)
    const refunded_cents = total ?? whole
    if (refunded_cents === order.refunded_cents) return order
    if (refunded_cents < order.refunded_cents || refunded_cents > whole)
      refuse('退款总额不能变少，也不能超过订单金额。', 400)
    const quantity = left ?? order.quantity
    if (quantity < 1 || quantity > order.quantity) refuse('剩下的件数不对。', 400)
    db.update('customer_orders', order.id, {
      refunded_cents,
      ...(refunded_cents === whole
        ? { order_status_name: states.refunded, receivable_cents: whole }
        : { receivable_cents: whole - refunded_cents, quantity }),
    })
    return tell('refunded', order.id)
  })

whenOrder('paid', (order) => {
  const goods = { id: order.goods_id, name: order.order_goods, image: order.goods_image, cents: order.price_cents }
  customerDid(order.customer_id, 'order', { goods, cents: order.receivable_cents })
  if (order.receivable_cents >= smallDeal) completeStep(order.customer_id, firstPurchase)
})

/** Partners are paid for deals, not for orders that are given up again. */
function keepDeal({ customer_id }: ShopOrder) {
  const { first } = db.one<{ first: string | null }>(
    `SELECT min(paid_time) AS first FROM customer_orders WHERE customer_id = ? AND ${isDeal}`,
    customer_id,
  )!
  undoStep(customer_id, firstPurchase, first)
}
whenGivenBack(keepDeal)

const patience = '5d'

/** Where nobody plays the shop, parcels leave in time, however late somebody looks. */
letPlayedAct(() => {
  const waiting = `SELECT * FROM customer_orders WHERE order_status_name = '${states.paid}' AND paid_time <= ? LIMIT 50`
  for (const { id, platform_order_sn, paid_time } of db.all<ShopOrder>(waiting, before(patience)))
    attempt(() => sent(platform_order_sn, '顺丰', `SF${id.slice(-13)}`, after(patience, paid_time!)))
})
