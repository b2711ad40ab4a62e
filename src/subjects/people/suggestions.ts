import { $http, $message } from '@/services'
import { suggestionStates, type SuggestionState, type UserSuggestion } from '@contract/people/feedback'

const { read, collected } = suggestionStates

export const isCollected = ({ state }: Pick<UserSuggestion, 'state'>) => Number(state) === collected

/** Changes the state of a suggestion, and tells what went wrong. */
async function mark(id: string, state: SuggestionState) {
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
