import { ref, type Ref } from 'vue'
import { sameSession } from '@/common/service/session'
import { storage, type StoredValues } from '@/platform/storage'
import { $http, getStoredUserInfo } from '@/services'
import type { CardStatistics, TrackSummary } from '@contract/messages'

declare module '@/platform/storage' {
  interface StoredValues {
    MSG_STATISTICS: CardStatistics
    MSG_TRACK: Partial<TrackSummary>
  }
}

/** Kept for the next start, so that nothing moves under the user's thumb when the answers arrive. */
function useKept<Key extends 'MSG_STATISTICS' | 'MSG_TRACK', Otherwise>(key: Key, otherwise: Otherwise) {
  const value = ref(storage.get(key) ?? otherwise) as Ref<StoredValues[Key] | Otherwise>
  return { value, keep: (fresh: StoredValues[Key]) => storage.set(key, (value.value = fresh)) }
}

const pause = 3000

/** The month's figures, and the customers to follow up today. */
export function useSummary() {
  const { value: figures, keep: keepFigures } = useKept('MSG_STATISTICS', undefined)
  const { value: track, keep: keepTrack } = useKept('MSG_TRACK', {})
  let trackAsked = 0

  async function loadFigures() {
    const isSame = sameSession()
    const { result } = await $http.get('/task_processing_center/query_task_center_statistics')
    if (result && isSame()) keepFigures(result)
  }

  async function loadTrack() {
    if (Date.now() - trackAsked < pause) return
    trackAsked = Date.now()
    const isSame = sameSession()
    const staff_id = getStoredUserInfo().staffId ?? ''
    const { code, result } = await $http.get('/task_processing_center/query_today_need_track_customer', { staff_id })
    if (code === 200 && result && isSame()) keepTrack(result)
  }

  // What a failed answer would have changed stays as it is; the HTTP client has told the user.
  const load = () => Promise.allSettled([loadFigures(), loadTrack()])
  return { figures, track, load }
}
