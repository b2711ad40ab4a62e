import { systemInfo } from '@/platform/device'
import { pushClientId } from '@/platform/push'
import { $http } from './http'
import { getStoredUserInfo } from './session'

/**
 * Where news of a payout goes: the kind of phone and its push id. The server gets it before money is moved, for
 * the phone may have changed since the user signed in.
 */
export async function keepPushCode() {
  const code = systemInfo().platform + (await pushClientId())
  if (code !== getStoredUserInfo().mobilePhoneCode) {
    await $http.get(`/sys/user/saveMobilePhoneCode?mobilePhoneCode=${encodeURIComponent(code)}`)
  }
  return code
}
