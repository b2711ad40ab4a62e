import { storage } from '@/platform/storage'
import { $http } from '@/services'
import { refreshBadge } from './badge'

declare module '@/platform/storage' {
  interface StoredValues {
    /** Some versions kept numbers. */
    IS_OK_MSG_ID: (string | number)[]
  }
}

/**
 * Some cards are done only when the server finds them done. Their ids wait in this queue until it says so;
 * the message tab asks at each show.
 */
const queue = 'IS_OK_MSG_ID'

export const queuedCards = () => (storage.get(queue) || []).map(String)

export function queueCards(ids: string[]) {
  const known = queuedCards()
  const all = new Set([...known, ...ids])
  if (all.size > known.length) storage.set(queue, [...all])
}

/** Tells the server which cards are done, and answers those that it counts as done now. */
export async function confirmCards(
  ids = queuedCards(),
  by: { complete_equipment?: string; customer_service_id?: string } = {},
) {
  if (!ids.length) return []
  const answer = await $http.post('/task_processing_center/updateById', { ids, ...by }).catch(() => undefined)
  if (answer?.code !== 200) return []
  const done = (answer.result ?? []).map(String)
  if (!done.length) return []
  // Others may have joined the queue meanwhile.
  storage.set(
    queue,
    queuedCards().filter((id) => !done.includes(id)),
  )
  void refreshBadge()
  return done
}
