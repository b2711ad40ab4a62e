/*
 * Lists a customer's orders by page and makes payment links for those still unpaid. Sums are
 * stored in cents, and shown turns each row into the contract's form on its way out. The same
 * test, waitsForPayment, decides whether a link is shown and whether a new one may be made.
 */
import { customerOrderStates, type CustomerOrder } from '../../../contract/customers/orders'
import { yuan } from '../../core/cents'
import { after } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { page, text } from '../../core/read'
import { refuse } from '../../core/refuse'
import { setting } from '../../core/setting'
import { customerOf } from './customers'
import { cameToNothing } from './shopOrders'

/**
 * The contract's amount and deposit fields aren't stored: shown works them out from the two sums
 * in cents.
 */
interface StoredOrder extends Omit<CustomerOrder, `${string}_amount` | `deposit_${string}`> {
  receivable_cents: number
  cod_cents: number
}

const columns = `id, platform_order_sn, order_status_name, trade_time, order_goods, receivable_cents, cod_cents,
  receiver_name, receiver_phone, receiver_address, seller_memo, logistics_type_name, logistics_sn,
  pre_sale_servicer_id_name, platform_facility_sn, order_link, link_expiration_time`

const waitsForPayment = ({ order_status_name: state }: Pick<StoredOrder, 'order_status_name'>) =>
  state === customerOrderStates.unpaid

/**
 * Any state but unpaid and those in cameToNothing counts as paid. A paid order of 5000 cents has
 * all 5000 in deposit_1; an unpaid one has zero in all three deposits.
 */
function shown({ receivable_cents, cod_cents, ...order }: StoredOrder): CustomerOrder {
  // The mini program takes the whole sum at once.
  const isPaid = !waitsForPayment(order) && !cameToNothing.includes(order.order_status_name)
  return {
    ...order,
    ...(!waitsForPayment(order) && { order_link: '' }),
    receivable_amount: yuan(receivable_cents),
    deposit_payment_method_1_name: isPaid ? '微信支付:' : '',
    deposit_1: yuan(isPaid ? receivable_cents : 0),
    deposit_2: yuan(0),
    deposit_3: yuan(0),
    cod_amount: yuan(cod_cents),
  }
}

endpoint('GET /tarvoPartner/public/erpcustomer/customerOrder', { for: 'user' }, (caller, sent) => {
  const { id } = customerOf(caller, sent.id)
  const found = page<StoredOrder>(
    sent,
    `SELECT ${columns} FROM customer_orders WHERE customer_id = ? ORDER BY trade_time DESC, id DESC`,
    id,
  )
  return { ...found, records: found.records.map(shown) }
})

const payPage = setting('PAY_PAGE', 'https://pay.tarvo.example/order/')

endpoint('GET /tarvoPartner/public/tqhf/createUrl', { for: 'user' }, (caller, sent) => {
  const order = db.one<StoredOrder & { customer_id: string }>(
    'SELECT * FROM customer_orders WHERE id = ?',
    text(sent.id),
  )
  if (!order) return refuse('没有找到这个订单，请返回后重试。', 400)
  // Called for its check alone: an order's id doesn't tell whether its customer belongs to the
  // caller. It has to come before the update.
  customerOf(caller, order.customer_id)
  if (!waitsForPayment(order)) refuse(`订单${order.order_status_name}，不能再付款。`, 400)
  const order_link = `${payPage}${order.platform_order_sn}`
  // Asking again writes the same link and moves its end to 24 hours from now.
  db.update('customer_orders', order.id, { order_link, link_expiration_time: after('24h') })
  return { order_link }
})
