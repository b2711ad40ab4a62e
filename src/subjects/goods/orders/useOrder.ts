import { payOrder } from '@/common/service/payOrder'
import type { Action } from '@/components/ActionBar.vue'
import { makePhoneCall } from '@/platform/device'
import { showModal } from '@/platform/overlay'
import { navigateBack, stack } from '@/platform/pageStack'
import { $config, $http, $Router } from '@/services'
import { orderRequests, type MallOrder, type OrderRequest } from '@contract/goods/mallOrders'
import { mallOrderStates } from '@contract/goods/orders'
import type { PayType } from '@contract/money'
import type { OrderAction } from './looks'

const ordersPage = '/pages_savemoney/mall/order/my-order'

/** The list that the buyer has come from shows what has become of the order. */
export const leaveToOrders = (tabIndex?: number) =>
  stack.at(-2)?.path === ordersPage ? navigateBack() : $Router.replace({ name: 'my-order', params: { tabIndex } })

interface Wishes {
  /** The chosen way to pay; the list leaves that to the order's own page. */
  payType?: () => PayType
  /** The order may stand otherwise than it is shown. Nothing else can be done with it until that is known. */
  changed: () => unknown
  /** The buyer has moved the order on. */
  moved?: () => unknown
}

/** What a buyer can do with one order of the shop. */
export function useOrder(
  order: () => MallOrder,
  { payType, changed, moved = changed }: Wishes,
): Record<OrderAction, Action> {
  async function move(status: OrderRequest) {
    const answer = await $http.post('/order/up/status', { id: order().id, status }).catch(async (failure) => {
      // Without an answer it may have moved on all the same.
      await changed()
      throw failure
    })
    await (answer.success ? moved() : changed())
    return answer
  }

  async function pay(type: PayType) {
    const outcome = await payOrder({
      payType: type,
      order: () => $http.get('/pay/payToPlaceAnOrder', { id: order().id, payType: type }),
      paid({ orderid }) {
        $Router.push({ name: 'orderSuccess', params: { orderId: orderid } })
        void $http.get('/pay/getPayOrder/result', { id: orderid }).catch(() => {})
      },
      failed: () => leaveToOrders(mallOrderStates.unpaid),
    })
    // Whoever comes back from "支付成功" must not be offered the payment again.
    await changed()
    return outcome
  }

  const openToPay = () => $Router.push({ name: 'waitForPay', params: { id: order().id } })

  return {
    cancel: { text: '取消订单', act: () => move(orderRequests.cancel) },
    pay: { text: '去支付', main: true, act: () => (payType ? pay(payType()) : openToPay()) },
    afterSales: { text: '申请售后', act: askService },
    track: { text: '查看物流', act: () => track(order()) },
    receive: { text: '确认收货', main: true, act: () => move(orderRequests.receive) },
  }
}

async function askService() {
  const { confirm } = await showModal({
    title: '申请售后',
    content: `请联系客服为您处理：${$config.hotline}\n客服工作时间：周一到周日 9:00-18:00`,
    confirmText: '拨打电话',
  })
  if (confirm) makePhoneCall($config.hotline)
}

export const track = ({
  logistics_company_code: logistics_code,
  waybill_no: logistics_no,
  delivery_method,
}: MallOrder) => $Router.push({ name: 'logistics', params: { logistics_code, logistics_no, delivery_method } })
