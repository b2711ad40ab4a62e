import { computed, ref, shallowRef } from 'vue'
import { $cache, $http } from '@/services'
import { useEnterpriseWeChat } from '@/subjects/partners/enterpriseWeChat'
import { keepStore, renewStore } from '@/subjects/stores/store'

/** The partner's contact card in enterprise WeChat, which lies in the record of their store. */
export function useContactCode() {
  const storeInfo = shallowRef($cache.get('storeInfo'))
  const stored = () => storeInfo.value?.personal_wechat_qr_code ?? ''
  const qrCodeFileList = ref(stored() ? [stored()] : [])
  const hasContactCard = useEnterpriseWeChat()

  async function getStoreInfo() {
    const answer = await renewStore()
    if (!answer.success) return
    const isTouched = (qrCodeFileList.value[0] ?? '') !== stored()
    storeInfo.value = answer.result
    if (!isTouched) qrCodeFileList.value = stored() ? [stored()] : []
  }
  getStoreInfo().catch(() => {})

  /** Saves the code if it is another one; false when the server didn't take it. */
  async function save() {
    const [store, personal_wechat_qr_code = ''] = [storeInfo.value, ...qrCodeFileList.value]
    if (!store || personal_wechat_qr_code === stored()) return true
    const answer = await $http.post('/application/edit', { code: 'XCXFXDPGL', id: store.id, personal_wechat_qr_code })
    if (!answer.success) return false
    storeInfo.value = { ...store, personal_wechat_qr_code }
    keepStore(storeInfo.value)
    return true
  }

  return { qrCodeFileList, shown: computed(() => hasContactCard.value && !!storeInfo.value?.id), save }
}
