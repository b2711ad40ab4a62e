import { $http, $message } from '@/services'
import type { UserSuggestion } from '@contract/people/feedback'

/** `state` of a suggestion, for the staff who read it. */
export const suggestionStates = { fresh: 0, read: 1, collected: 2 } as const
const { read, collected } = suggestionStates

export const isCollected = ({ state }: Pick<UserSuggestion, 'state'>) => Number(state) === collected

/** Changes the state of a suggestion, and tells what went wrong. */
export async function mark(id: string, state: number) {
  const sent = { id, state: `${state}`, code: 'WTFKB' }
  const answer = await $http.post('/application/edit', sent)
  return answer.success
}

/** Keeps a suggestion among the collected ones, or takes it out of them. */
export async function collect(suggestion: Pick<UserSuggestion, 'id' | 'state'>) {
  $message.loading()
  const done = await mark(suggestion.id, isCollected(suggestion) ? read : collected).finally($message.loaded)
  if (done) void $message.success('操作成功')
  return done
}
