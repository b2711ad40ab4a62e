import { computed, ref } from 'vue'
import { isAppInstalled } from '@/platform/device'
import { $http, getStoredUserInfo } from '@/services'

/** Whether the user has an account in enterprise WeChat, and the app on this phone: only then there is a contact card. */
export function useEnterpriseWeChat() {
  const isInstall = isAppInstalled({ androidPkg: 'com.tencent.wework', iosScheme: 'wxwork://' })
  const isOpen = ref(false)
  $http
    .post('/tarvoPartner/public/get/User', { userid: getStoredUserInfo().staffId ?? '' })
    .then(({ code, result }) => void (isOpen.value = Number(code) === 200 && Number(result?.status) === 1))
    .catch(() => {})
  return computed(() => isInstall && isOpen.value)
}
