/*
 * Sends the written task through `confirmed`: an update when there is an id, otherwise a new
 * record.
 */
import { useIntention } from '@/common/use/useIntention'
import { $http, $message } from '@/services'
import type { WrittenTask } from './record'

/** Sends the task to the audit. */
export function useSubmission(task: WrittenTask, id: string) {
  const { confirmed } = useIntention()
  return () => {
    // `finally` ends the loading message even when the request throws.
    $message.loading()
    return confirmed(task, (sent) =>
      id ? $http.post('/task/info/update', { ...sent, id }) : $http.post('/task/info/save', sent),
    ).finally($message.loaded)
  }
}
