import { $http, $message } from '@/services'
import type { WrittenTask } from './record'

const newKey = () => Array.from(crypto.getRandomValues(new Uint8Array(16)), (byte) => byte.toString(16).padStart(2, '0')).join('')

/** Sends the task to the audit. Until there is an answer, the same words are the same intention, and act once. */
export function useSubmission(task: WrittenTask, id: string) {
  let confirmed = { text: '', intention: '' }
  return async () => {
    const text = JSON.stringify(task)
    if (confirmed.text !== text) confirmed = { text, intention: newKey() }
    const sent = { ...task, intention: confirmed.intention }
    $message.loading()
    const answer = await (
      id ? $http.post('/task/info/update', { ...sent, id }) : $http.post('/task/info/save', sent)
    ).finally($message.loaded)
    confirmed = { text: '', intention: '' }
    return answer
  }
}
