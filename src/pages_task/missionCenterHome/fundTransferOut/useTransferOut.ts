import { computed, ref } from 'vue'
import { usePayout } from '@/subjects/money/usePayout'
import { $http, getStoredUserInfo } from '@/services'
import { payTypes } from '@contract/money'
import { useMerchant } from '../money/useMerchant'

/** Takes money out of the merchant's account. */
export function useTransferOut() {
  const { merchant, load } = useMerchant()
  const available = computed(() => merchant.value && Number(merchant.value.available_amount))
  const paidOut = ref(0)
  const isTold = ref(true)

  const { busy, submit } = usePayout({
    balance: () => available.value,
    read: () =>
      load().then(
        () => available.value,
        () => undefined,
      ),
    send: (money) =>
      $http.post('/task/capital/roll/out', {
        merchant_id: getStoredUserInfo().id ?? '',
        money,
        payType: payTypes.alipay,
      }),
    paid(money) {
      paidOut.value = money
      isTold.value = false
      return load().catch(() => {})
    },
    list: '任务账单',
  })

  return { available, load, paidOut, isTold, busy, submit }
}
