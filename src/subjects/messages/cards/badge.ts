/*
 * Shows the number of open cards on the message tab and keeps the last known one in storage, so
 * that the badge can be drawn without a new answer.
 */
import { removeTabBarBadge, setTabBarBadge } from '@/platform/pageStack'
import { storage } from '@/platform/storage'
import { onSignOut, sameSession } from '@/common/service/session'
import { $http } from '@/services'

declare module '@/platform/storage' {
  interface StoredValues {
    badge: number
  }
}

const messageTabIndex = 2
const stored = 'badge'

/** Marks the message tab with the number of open cards, without a number with the last known one. */
export function showBadge(count = Number(storage.get(stored))) {
  if (count > 0) setTabBarBadge(messageTabIndex, count > 99 ? '99+' : `${count}`)
  else removeTabBarBadge(messageTabIndex)
}

export async function refreshBadge() {
  // Taken before the request, so that a count which arrives after the session has changed is
  // neither stored nor shown.
  const isSame = sameSession()
  const answer = await $http.get('/task_processing_center/query_pending_quantity').catch(() => undefined)
  if (answer?.code !== 200 || !isSame()) return
  const count = Number(answer.result) || 0
  storage.set(stored, count)
  showBadge(count)
}

// Takes the badge away without writing to the stored number.
onSignOut(() => showBadge(0))
