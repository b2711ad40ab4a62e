/*
 * Answers the shop pages' own requests about orders: listing, reading, cancelling, confirming
 * receipt, changing the address and paying. Rows come from `orders` and `mine`, which keep to the
 * caller's own, and changes go through `lives`, `readdress` and `payFor`, so the rules are the
 * same as for the sample pages. `read` reshapes a stored row for these pages, where the single
 * specification an order holds becomes a `sku_list` of one line.
 */
import { orderRequests, type MallOrder } from '../../../contract/goods/mallOrders'
import { mallOrderStates as states } from '../../../contract/goods/orders'
import { payTypes } from '../../../contract/money'
import { yuan } from '../../core/cents'
import { endpoint, refuse } from '../../core/endpoint'
import { text, whole } from '../../core/read'
import { codeOf } from './carriers'
import { lives, mine, orders, payFor, readdress, type Order } from './orders'

/** The same orders as the shop's own pages ask for them: an order holds lines of goods. */

const read = (order: Order): MallOrder => ({
  id: order.id,
  order_no: order.order_no,
  order_status: order.order_status,
  create_time: order.create_time,
  delivery_time: order.delivery_time,
  payment_method: order.payment_method,
  payment_method_name: order.payment_method === payTypes.wechat ? '微信' : '支付宝',
  address_id: order.shipping_address_id,
  name: order.recipients,
  contact_number: order.recipients_phone,
  receiving_province: order.receiving_province,
  receiving_market: order.receiving_market,
  receiving_area: order.receiving_area,
  shipping_address: order.receiving_address,
  logistics_company_code: codeOf(order.delivery_method),
  waybill_no: order.waybill_no,
  delivery_method: order.delivery_method,
  sku_list: [
    {
      id: order.specification_id,
      first_picture: order.specification_drawing,
      title: order.product_name,
      membership_price: yuan(order.piece_cents),
      form_name: order.specification_name,
      quantity: order.product_count,
      remark: order.remark,
      create_time: order.create_time,
    },
  ],
})

/**
 * Stands for no filter; it is also the fallback handed to `whole` when the page sends no status.
 */
const all = -1

endpoint('POST /order/list', { for: 'user' }, (caller, sent) => {
  const status = whole(sent.orderStatus, all)
  // Both forms of the condition take one parameter. With -1 it reads `-1 = -1` and holds for every
  // order of the caller.
  const found = orders
    .of(caller)
    .page(
      { pageNo: sent.pageNum, pageSize: sent.pageSize },
      `SELECT * FROM mine WHERE ${status === all ? '? = -1' : 'order_status = ?'} ORDER BY id DESC`,
      status,
    )
  return { ...found, records: found.records.map(read) }
})

endpoint('POST /order/id', { for: 'user' }, (caller, sent) => read(mine(caller, sent.id)))

const requests = { [orderRequests.cancel]: 'cancel', [orderRequests.receive]: 'receive' } as const

endpoint('POST /order/up/status', { for: 'user' }, (caller, sent) => {
  // A status outside the two mapped ones finds no request and is refused before the order is
  // looked up.
  const request = requests[whole(sent.status) as keyof typeof requests] ?? refuse('请刷新后再试。')
  lives.ask(caller, mine(caller, sent.id).id, request)
  return null
})

// An unpaid order alone can be readdressed here, while the sample pages also let a cancelled one
// through.
endpoint('POST /order/address/up', { for: 'user' }, (caller, sent) => readdress(caller, sent, [states.unpaid]))

endpoint('GET /pay/payToPlaceAnOrder', { for: 'user' }, (caller, sent) => {
  const order = mine(caller, sent.id)
  return { ...payFor(caller, order, whole(sent.payType)), orderid: order.id }
})

// Cancelled ranks below unpaid, so a cancelled order answers false just as an unpaid one does.
endpoint(
  'GET /pay/getPayOrder/result',
  { for: 'user' },
  (caller, sent) => mine(caller, text(sent.id)).order_status > states.unpaid,
)
