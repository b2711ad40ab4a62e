import { computed } from 'vue'
import { useAnswer } from '@/common/use/useAnswer'
import { moment } from '@/common/util/moment'
import { $http, getStoredUserInfo } from '@/services'
import type { Merchant } from '@contract/merchants'
import type { Standing } from './pages'

/** Whether the membership still holds today; its last day counts whole. */
export const isMember = (end: string | null | undefined, now = moment()) =>
  !!end && moment(end).format('YYYY-MM-DD') >= now.format('YYYY-MM-DD')

/** The signed-in merchant's own record, and what of it goes along to the wizard. */
export function useMerchantRecord() {
  const {
    result: merchant,
    status,
    load,
  } = useAnswer<Merchant | null>(() => $http.post('/task/getMerchantInfoById', { id: getStoredUserInfo().id ?? '' }))
  const standing = computed((): Standing => ({
    unused_gift_money: merchant.value?.unused_gift_money,
    memberStatus: isMember(merchant.value?.end_time) ? 1 : 0,
  }))
  return { merchant, standing, status, load }
}
