import { computed, ref } from 'vue'
import { useSubmit } from '@/common/use/useSubmit'
import { hideToast, showModal } from '@/platform/overlay'
import { $cal, $http, $message, getStoredUserInfo } from '@/services'
import { payTypes } from '@contract/money'
import { useMerchant } from '../money/useMerchant'

/**
 * Takes money out of the merchant's account. When an answer is lost, what is left in the account tells
 * whether the money has gone, and nothing more is sent before that is known.
 */
export function useTransferOut() {
  const { merchant, load } = useMerchant()
  const available = computed(() => merchant.value && Number(merchant.value.available_amount))
  const paidOut = ref(0)
  const isTold = ref(true)
  let doubtful: { money: number; before?: number } | undefined

  function tell(money: number) {
    paidOut.value = money
    isTold.value = false
  }

  /** True when nothing has gone and the amount may be sent. */
  async function recheck() {
    await load()
    if (!doubtful) return true
    const { money, before = 0 } = doubtful
    doubtful = undefined
    if (available.value === before) return true
    hideToast()
    if (available.value === $cal.accSub(before, money)) tell(money)
    else await showModal({ title: '提现结果待确认', content: '请先到任务账单查看，不要重复提现。', showCancel: false })
    return false
  }

  const { busy, submit } = useSubmit(
    async (money: number) => {
      if (doubtful && !(await recheck())) return false
      doubtful = { money, before: available.value }
      $message.loading()
      const sent = { merchant_id: getStoredUserInfo().id ?? '', money, payType: payTypes.alipay }
      const { success } = await $http.post('/task/capital/roll/out', sent).finally($message.loaded)
      doubtful = undefined
      if (!success) return false
      tell(money)
      return load()
    },
    { recheck },
  )

  return { available, load, paidOut, isTold, busy, submit }
}
