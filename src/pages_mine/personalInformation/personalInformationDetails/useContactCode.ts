import { computed, ref, shallowRef } from 'vue'
import { isAppInstalled } from '@/platform/device'
import { $cache, $http, getStoredUserInfo } from '@/services'
import { renewStore } from '@/subjects/partners/store'

/** The partner's contact card in enterprise WeChat, which lies in the record of their store. */
export function useContactCode() {
  const { staffId = '' } = getStoredUserInfo()
  const storeInfo = shallowRef($cache.get('storeInfo'))
  const stored = () => storeInfo.value?.personal_wechat_qr_code ?? ''
  const qrCodeFileList = ref(stored() ? [stored()] : [])
  const isOpen = ref(false)
  const isInstall = isAppInstalled({ androidPkg: 'com.tencent.wework', iosScheme: 'wxwork://' })

  async function getStoreInfo() {
    const answer = await renewStore()
    if (!answer.success) return
    const isTouched = (qrCodeFileList.value[0] ?? '') !== stored()
    storeInfo.value = answer.result
    if (!isTouched) qrCodeFileList.value = stored() ? [stored()] : []
  }
  async function getStatus() {
    const { code, result } = await $http.post('/tarvoPartner/public/get/User', { userid: staffId })
    isOpen.value = Number(code) === 200 && Number(result?.status) === 1
  }
  for (const load of [getStoreInfo, getStatus]) load().catch(() => {})

  /** Saves the code if it is another one; false when the server didn't take it. */
  async function save() {
    const [store, personal_wechat_qr_code = ''] = [storeInfo.value, ...qrCodeFileList.value]
    if (!store || personal_wechat_qr_code === stored()) return true
    const answer = await $http.post('/application/edit', { code: 'XCXFXDPGL', id: store.id, personal_wechat_qr_code })
    if (!answer.success) return false
    storeInfo.value = { ...store, personal_wechat_qr_code }
    $cache.set('storeInfo', storeInfo.value)
    return true
  }

  return { qrCodeFileList, shown: computed(() => isInstall && isOpen.value && !!storeInfo.value?.id), save }
}
