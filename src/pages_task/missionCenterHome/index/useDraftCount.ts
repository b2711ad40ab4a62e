import { ref } from 'vue'
import { storage } from '@/platform/storage'
import { $http } from '@/services'

declare module '@/platform/storage' {
  interface StoredValues {
    /** How many drafts the merchant has last been told of. */
    draftsListNum: number
  }
}

/** `tellNew` is called when there are more drafts than the merchant knows of: the wizard has just saved one. */
export function useDraftCount(tellNew: () => void) {
  const draftsListNum = ref(Number(storage.get('draftsListNum') ?? 0))
  async function load() {
    const answer = await $http.get('/task/drafts/page', { pageNo: 1, pageSize: 1 }).catch(() => undefined)
    if (!answer?.success) return
    const { total } = answer.result
    if (draftsListNum.value && draftsListNum.value < total) tellNew()
    draftsListNum.value = total
    storage.set('draftsListNum', total)
  }
  return { draftsListNum, load }
}
