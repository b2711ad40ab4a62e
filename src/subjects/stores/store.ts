import { sameSession } from '@/common/service/session'
import { $cache, $http, getStoredUserInfo } from '@/services'
import type { StoreInfo } from '@contract/stores/store'

declare module '@/common/util/MinCache' {
  interface CachedValues {
    storeInfo: StoreInfo
  }
}

const keptFor = 3600

/** For the other pages that need the user's store. */
export const keepStore = (store: StoreInfo) => $cache.set('storeInfo', store, keptFor)

/** Reads the user's store in the mini program again, and keeps it. */
export async function renewStore() {
  const isSame = sameSession()
  const answer = await $http.get('/wxdistribution/getStoreInfo', { id: getStoredUserInfo().id ?? '' })
  if (answer.success && answer.result && isSame()) keepStore(answer.result)
  return answer
}
