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

  async function pay(money: number) {
    $message.loading()
    const wish = { merchant_id: getStoredUserInfo().id ?? '', money, payType: payTypes.alipay }
    const answer = await confirmed(wish, (sent) => $http.post('/task/capital/roll/out', sent)).finally($message.loaded)
    if (answer.success) {
      paidOut.value = money
      isTold.value = false
      void load().catch(() => {})
    }
    return answer
  }

  const { busy, submit } = useSubmit(pay, {
    // As soon as the line is back, what was confirmed is asked for again: a smaller balance alone explains nothing.
    repeat: async (money) => (await load(), pay(money)),
  })

  return { available, load, paidOut, isTold, busy, submit }
}
