import { ref } from 'vue'
import { operator } from '@contract/operator'
import { $http } from '../service/http'

/** Who runs the platform, as the servers know it: the same build serves whoever runs it. */
export function useOperatorName() {
  const name = ref<string>(operator.name)
  $http.get('/global/public/key/config', { type: 9, config_key: 'operator_name' }).then(
    (answer) => void (answer.success && (name.value = answer.result.config_value)),
    () => {},
  )
  return name
}
