import { computed } from 'vue'
import { records } from '@/common/service/records'
import { useAnswer } from '@/common/use/useAnswer'
import { onShow } from '@/platform/page'

/** Where the user's parcels can go, with what they have just added on another page. */
export function useAddresses() {
  const { result, status, load } = useAnswer(() => records('SHDZ').page({ pageNo: 1, pageSize: 999 }))
  onShow(load)
  return { addresses: computed(() => result.value?.records), status, load }
}

export const addAddressPage = '/pages_space/luckyDraw/receiving/addAddress/index'
