/*
 * Turns one sample order into the buttons a talent may press, with their texts, questions and
 * effects. The record holds every action whatever the order's state, and the caller decides which
 * to show. Changes of state go through `move` and payment through `pay`; both end by calling
 * `changed`, so that the order can be shown afresh. `order` is a function so that each press reads
 * the current order.
 */
import { payOrder, resultPages } from '@/common/service/payOrder'
import type { Action } from '@/components/ActionBar.vue'
import { showModal } from '@/platform/overlay'
import { $http, $message, $tool } from '@/services'
import { sampleRequests, type SampleOrder, type SampleRequest } from '@contract/goods/orders'
import { payTypes } from '@contract/money'
import { hurry } from '../hurry'
import type { OrderAction } from './looks'

interface Wishes {
  onPage: boolean
  /** The order stands otherwise than it did. */
  changed: () => unknown
  buyAgain: () => unknown
  readdress: () => unknown
}

/** What a talent can do with one order of a sample. */
export function useOrder(
  order: () => SampleOrder,
  { onPage, changed, buyAgain, readdress }: Wishes,
): Record<OrderAction, Action> {
  async function move(status: SampleRequest) {
    // `finally` calls `changed` after a refusal or a lost answer too, since the order may have
    // moved on regardless. It is awaited before any success message appears.
    const answer = await $http.post('/sample/upOrderstatus', { id: order().id, status }).finally(changed)
    if (answer.success) $message.success(answer.message)
    return answer
  }

  async function pay() {
    // Read once, so the amount requested and the amount on the result page agree even if the order
    // is refreshed meanwhile.
    const { id, payment_amount } = order()
    const outcome = await payOrder({
      payType: payTypes.alipay,
      // The loading notice covers only the fetching of the payment data and goes away on failure
      // as well.
      order() {
        $message.loading()
        return $http.get('/sample/payForOrder', { id, payment_amount }).finally($message.loaded)
      },
      ...resultPages(payment_amount, { success: 'success', title: '支付成功', source: '我的样品' }),
    })
    // It is paid now, or was cancelled or paid on another phone: nobody is offered the payment again.
    await changed()
    return outcome
  }

  async function track() {
    const { delivery_method, waybill_no } = order()
    // Without a waybill number there is nothing to show or copy, so the dialog never opens.
    if (!waybill_no) return $message.error('暂无物流信息')
    const content = `${delivery_method} ${waybill_no}`
    const { confirm } = await showModal({ title: '物流信息', content, confirmText: '复制单号' })
    if (confirm) await $tool.copy(waybill_no)
  }

  // The refund question reads the amount while this record is built, so `order()` must already
  // return an order when `useOrder` is called.
  return {
    cancel: {
      text: '取消订单',
      ask: `${onPage ? '' : '你'}确定要取消订单吗？`,
      act: () => move(sampleRequests.cancel),
    },
    pay: { text: '去支付', main: true, act: pay },
    readdress: { text: '修改地址', act: readdress },
    track: { text: '查看物流', act: track },
    receive: { text: '确认收货', main: true, ask: '确定要确认收货吗？', act: () => move(sampleRequests.receive) },
    again: { text: onPage ? '再来一单' : '再买一单', main: true, act: buyAgain },
    refund: {
      text: '申请退款',
      ask: `确定申请退款吗？订单会取消，￥${order().payment_amount}将原路退回。`,
      act: () => move(sampleRequests.refund),
    },
    hurry: { text: '催发货', act: hurry },
    remove: { text: '删除订单', ask: '你确定要删除订单吗？', act: () => move(sampleRequests.remove) },
  }
}
