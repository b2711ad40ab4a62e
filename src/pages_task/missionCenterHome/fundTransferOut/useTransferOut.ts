import { computed, ref } from 'vue'
import { useIntention } from '@/common/use/useIntention'
import { useSubmit } from '@/common/use/useSubmit'
import { $http, $message, getStoredUserInfo } from '@/services'
import { payTypes } from '@contract/money'
import { useMerchant } from '../money/useMerchant'

/** Takes money out of the merchant's account. */
export function useTransferOut() {
  const { merchant, load } = useMerchant()
  const available = computed(() => merchant.value && Number(merchant.value.available_amount))
  const paidOut = ref(0)
  const isTold = ref(true)
  const { confirmed } = useIntention()

  const { busy, submit } = useSubmit(
    async (money: number) => {
      $message.loading()
      const wish = { merchant_id: getStoredUserInfo().id ?? '', money, payType: payTypes.alipay }
      const answer = await confirmed(wish, (sent) => $http.post('/task/capital/roll/out', sent)).finally($message.loaded)
      if (answer.success) {
        paidOut.value = money
        isTold.value = false
        await load().catch(() => {})
      }
      return answer
    },
    { recheck: load },
  )

  return { available, load, paidOut, isTold, busy, submit }
}
