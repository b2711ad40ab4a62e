import { computed } from 'vue'
import { $http, $store } from '@/services'
import { selections } from '@contract/goods/promotion'

/** The copy that the talent has chosen. The page before hands it over; after a reload the server has to be asked. */
export function useCopyText() {
  async function read(task_id: string, citation_copy_id: string) {
    if ($store.fodderText || !citation_copy_id) return
    const wish = { task_id, type: selections.download, citation_copy_id }
    const answer = await $http.get('/materialModule/listDownloadMaterials', wish).catch(() => undefined)
    if (answer?.success) $store.SET_FODDERTEXT(answer.result.copy_content?.[0]?.feedback_content ?? '')
  }
  return { copyText: computed(() => $store.fodderText), read }
}
