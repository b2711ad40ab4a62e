import { ref } from 'vue'
import { $tool } from '@/services'

declare module '@/platform/storage' {
  interface StoredValues {
    /** JSON text. */
    task_dodadev_search: string
  }
}

const key = 'task_dodadev_search'
const most = 9

/** The words that somebody has searched for on this phone, the latest first. */
export function useHistory() {
  const stored = $tool.getCache(key)
  const terms = ref<string[]>(Array.isArray(stored) ? stored.map(String) : [])

  function keep(list: string[]) {
    terms.value = list
    $tool.setCache(key, list)
  }

  return {
    terms,
    add: (term: string) => terms.value.includes(term) || keep([term, ...terms.value].slice(0, most)),
    clear: () => keep([]),
  }
}
