import { computed, ref } from 'vue'
import { payOrder, resultPages } from '@/common/service/payOrder'
import { useAnswer } from '@/common/use/useAnswer'
import { useIntention } from '@/common/use/useIntention'
import { useSubmit } from '@/common/use/useSubmit'
import { $cal, formatMoney } from '@/common/util/money'
import { $http, $message } from '@/services'
import type { GoodsSpec } from '@contract/goods/mall'
import { payTypes } from '@contract/money'
import type { ShippingAddress } from '@contract/people/addresses'

/** What a sample is ordered for: the talent's work, if any. */
export interface SampleWish {
  goodsId: string
  /** The style that is offered first. */
  specId?: string
  task_type?: string | number
  task_id?: string
  task_feedback_id?: string
  /** Where the talent has come from, and goes on after paying. */
  source: '领取样品' | '我的样品'
}

/** A sample of some goods: in which style, how many, and what that costs. */
export function useSample(wish: SampleWish, address: () => ShippingAddress | undefined, ordered: () => void) {
  const { result, status, load } = useAnswer(() =>
    $http.get('/sample/getSpecsById', { product_id: wish.goodsId, task_feedback_id: wish.task_feedback_id }),
  )
  const specs = computed(() => result.value?.specs_list)
  /** Said before anybody pays. */
  const cashBack = computed(() => {
    if (!wish.task_feedback_id) return ''
    if (result.value?.work_is_over) return '工作已结束，本单不返现。'
    return result.value?.brings_cash_back
      ? '确认收货且工作审核通过后，返还1件样品的价格。工作失败或放弃则不返还。'
      : '本单不返现：每项工作只返还首单的1件样品。'
  })
  /** By its id: prices change while somebody chooses. */
  const chosenId = ref(wish.specId)
  const spec = computed(() => specs.value?.find(({ id }) => id === chosenId.value) ?? specs.value?.[0])
  const count = ref(1)
  const remark = ref('')
  const total = computed(() => formatMoney($cal.accMul(count.value, spec.value?.internal_purchase_price ?? 0)))

  function choose({ id }: GoodsSpec) {
    chosenId.value = id
    count.value = 1
  }

  const { confirmed } = useIntention()
  const { busy, submit } = useSubmit(async () => {
    const to = address()
    if (!to) {
      $message.error('请选择地址信息')
      return false
    }
    const amount = Number(total.value)
    const { task_type, task_id, task_feedback_id, source } = wish
    const order = {
      total_amount: amount,
      payment_amount: amount,
      zor_product_id: wish.goodsId,
      specification_id: spec.value!.id,
      shipping_address_id: to.id,
      product_count: count.value,
      remark: remark.value,
      benefits_amount: '' as const,
      payment_method: '支付宝' as const,
      ...(task_feedback_id && !result.value?.work_is_over && { task_type, task_id, task_feedback_id }),
    }
    return payOrder({
      payType: payTypes.alipay,
      async order() {
        $message.loading()
        const answer = await confirmed(order, (sent) => $http.post('/sample/addOrder', sent)).finally($message.loaded)
        // From now on it is paid or cancelled among the orders; another tap here would order another one.
        if (answer.success) ordered()
        return answer
      },
      refused: load,
      ...resultPages(total.value, { success: 'success', title: '支付成功', source }),
    })
  })

  return { specs, cashBack, status, load, spec, choose, count, remark, total, busy, submit }
}
