import { shallowRef } from 'vue'
import { merchantIn } from '@/subjects/merchants/merchantEntry'
import { $http, getStoredUserInfo } from '@/services'
import type { Merchant } from '@contract/merchants'

/** The merchant's record with what the account holds. An answer without one leaves the last one in place. */
export function useMerchant() {
  const merchant = shallowRef<Merchant>()
  async function load() {
    const answer = await $http.post('/task/merchant/info', { id: getStoredUserInfo().id ?? '' })
    merchant.value = merchantIn(answer) ?? merchant.value
  }
  return { merchant, load }
}
