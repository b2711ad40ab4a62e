/*
 * Finds the phone's region in the loaded list and hands it to `found`. A denied permission leads
 * to a question that can open the app settings, and nothing is located then.
 */
import { useSubmit } from '@/common/use/useSubmit'
import { getCurrentAddress } from '@/common/util/locate'
import type { Texts } from '@/components/CustomModalCard.vue'
import { regionOf } from '@/components/picker/regionOf'
import { loadRegions, regions } from '@/components/picker/regions'
import { openAppSettings, permissionState } from '@/platform/permissions'
import { $message, $store } from '@/services'

const refused = '您已拒绝授权,如果使用此功能,请先在手机上定位授权'

/** Fills in the region where the phone is. One that isn't found leaves what was chosen. */
export function useLocating(found: (region: string) => void, ask: (question: Texts & { submit: () => void }) => void) {
  return useSubmit(async () => {
    if ((await permissionState('location')) === 'denied') return ask({ desc: refused, submit: openAppSettings })
    $message.loading('定位中')
    // A failed load of the regions is swallowed, so it ends in the message below if no region
    // matches; the loading notice goes away in either case.
    const [place] = await Promise.all([getCurrentAddress(), loadRegions().catch(() => {})]).finally($message.loaded)
    const region = place && regionOf(regions.value, place)
    if (!region) return $message.error('未能定位到您所在的地区，请手动选择')
    $store.SET_ADDRESS({ ...place })
    found(region)
  })
}
