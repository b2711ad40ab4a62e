import { $cache, $http, getStoredUserInfo } from '@/services'
import type { StoreInfo } from '@contract/partners/stores'

declare module '@/common/util/MinCache' {
  interface CachedValues {
    storeInfo: StoreInfo
  }
}

const keptFor = 3600

/** Reads the user's store in the mini program again, and keeps it for the pages that need it. */
export async function renewStore() {
  const answer = await $http.get('/wxdistribution/getStoreInfo', { id: getStoredUserInfo().id ?? '' })
  if (answer.success && answer.result) $cache.set('storeInfo', answer.result, keptFor)
  return answer
}
