/*
 * Locates the phone, stores the address and passes its city to `found`. A refused permission or a
 * disabled location service opens the dialog, whose button leads to the matching settings; other
 * failures only show a message. `found` isn't called in any of these cases.
 */
import { useTemplateRef } from 'vue'
import { useSubmit } from '@/common/use/useSubmit'
import { cityOf, locate } from '@/common/util/locate'
import CustomModal from '@/components/CustomModal.vue'
import { openAppSettings, openLocationSettings, permissionState } from '@/platform/permissions'
import { positionErrors } from '@/platform/position'
import { $message, $store } from '@/services'

/** Finds out in which city the phone is. The page's dialog named "modal" tells what is in the way. */
export function useRegion(found: (city: string) => void) {
  const modal = useTemplateRef<InstanceType<typeof CustomModal>>('modal')
  const explain = (desc: string, submit: () => void) => modal.value?.open({ desc, submit })

  return useSubmit(async () => {
    // Only a known refusal stops here. Otherwise `locate` runs, and a refusal at that point
    // arrives as an error below.
    if ((await permissionState('location')) === 'denied') {
      return explain('您已拒绝授权,如果使用此功能,请先在手机上定位授权', openAppSettings)
    }
    try {
      const address = await locate()
      if (!address) return $message.error('未获取到地址信息')
      $store.SET_ADDRESS({ address })
      found(cityOf(address))
    } catch (error) {
      // The code tells the two cases that the user can mend in the settings from the rest.
      const { code } = error as { code?: number }
      if (code === positionErrors.refused) {
        explain('您未授权此功能定位权限，请给与对应授权后，再使用该功能。', openAppSettings)
      } else if (code === positionErrors.unavailable) {
        explain('此功能需要打开定位服务，是否去设置打开？', openLocationSettings)
      } else $message.error('未获取到地址信息')
    }
  })
}
