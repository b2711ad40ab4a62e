import { computed, ref, shallowRef } from 'vue'
import { onShow } from '@/platform/page'
import { $http } from '@/services'
import { usualOffers, type MembershipPrivilege, type OfferEntry } from '@contract/people/memberships'

export interface MembershipOffer {
  /** Its place in the list, by which an order names it. */
  id: number
  name: string
  /** In yuan. */
  money: number
  /** How many days it lasts. */
  day: number
}

const offerOf = ({ name, config_value, remark }: OfferEntry, at: number): MembershipOffer => ({
  id: at + 1,
  name,
  money: Number(config_value),
  day: Number(remark),
})
const usual = usualOffers.map(offerOf)

/** What can be bought, and what comes with it. Prices change, so they are read at every show. */
export function useOffers(kind: number, privilegesOf: number) {
  const offers = shallowRef(usual)
  const chosen = shallowRef(usual[0]!)
  const privileges = shallowRef<MembershipPrivilege[]>([])
  const agreed = ref(false)

  async function loadOffers() {
    const { success, result } = await $http.get('/global/public/type/config', { type: kind })
    if (!success) return
    offers.value = result.map(offerOf)
    // Whoever comes back from the agreement finds the same offer chosen.
    chosen.value = offers.value[chosen.value.id - 1] ?? offers.value[0] ?? chosen.value
  }
  async function loadPrivileges() {
    const { success, result } = await $http.get('/merchantMembers/getPrivilege', { type: privilegesOf })
    if (success) privileges.value = result
  }
  onShow(loadOffers)
  onShow(() => privileges.value.length || loadPrivileges())

  const order = computed(() => ({ type: chosen.value.id, product_name: '会员费', payment_amount: chosen.value.money }))
  return { offers, chosen, privileges, agreed, order, load: loadOffers }
}

export type Offers = ReturnType<typeof useOffers>
