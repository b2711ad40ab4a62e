import { $config } from '../config'
import { $http } from './http'

/** Whom people call is for whoever runs the platform to say: the same build serves all of them. */
export async function readHotline() {
  const answer = await $http.get('/global/public/key/config', { type: 9, config_key: 'operator_phone' })
  if (answer.success && answer.result.config_value) $config.hotline = answer.result.config_value
  return true
}
