import { formatNowDate } from '@/common/util/dateText'
import { storage } from '@/platform/storage'

declare module '@/platform/storage' {
  interface StoredValues {
    /** Which materials users have used today, by "USER_MATERIAL". */
    fcm_use_count_date_map: Record<string, string>
  }
}

/** Whether this is the user's first use of the material today; it is noted at once. */
export function isFirstUseToday(userId: string, materialId: string, today = formatNowDate()) {
  const kept: unknown = storage.get('fcm_use_count_date_map')
  const entries = Object.entries(typeof kept === 'object' && kept ? kept : {}).filter(([, day]) => day === today)
  const key = `${userId}_${materialId}`
  if (entries.some(([known]) => known === key)) return false
  storage.set('fcm_use_count_date_map', Object.fromEntries([...entries, [key, today]]))
  return true
}
