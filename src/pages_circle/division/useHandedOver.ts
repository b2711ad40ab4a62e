import { useAnswer } from '@/common/use/useAnswer'
import { onShow } from '@/platform/page'
import { storage } from '@/platform/storage'
import type { ApiResponse } from '@contract/envelope'
import type { JoinedDivision, OwnDivision } from '@contract/partners/divisions'

declare module '@/platform/storage' {
  interface StoredValues {
    division_myDivision_data: Partial<OwnDivision>
    division_myTeam_data: JoinedDivision
  }
}
interface HandedOver {
  division_myDivision_data: Partial<OwnDivision>
  division_myTeam_data: JoinedDivision | null
}

/** What the entry of the page has just read. It is there once: whoever comes back or reloads sees how things are by then. */
export function useHandedOver<Key extends keyof HandedOver>(
  key: Key,
  ask: () => Promise<ApiResponse<HandedOver[Key]>>,
) {
  const given = storage.get(key) as HandedOver[Key] | undefined
  storage.remove(key)
  const { result, status, load } = useAnswer(ask)
  let isFresh = !!given
  if (given) result.value = given
  onShow(() => {
    if (!isFresh) void load()
    isFresh = false
  })
  return { result, status, load }
}
