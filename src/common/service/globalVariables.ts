import { $cache } from '../util/MinCache'
import { $http } from './http'

/** Names and addresses that the servers keep for the app; once known, they are never asked for again. */
export async function loadGlobalVariables() {
  const known = $cache.get('sysGlobalVariable')
  if (known) return known
  const answer = await $http.get('/global/sysGlobalVariable/public/queryAll')
  if (!answer.success) return {}
  const variables = Object.fromEntries(answer.result.map(({ code, value }) => [code, value]))
  $cache.set('sysGlobalVariable', variables)
  return variables
}
