import { computed } from 'vue'
import { useAnswer } from '@/common/use/useAnswer'
import { $http } from '@/services'
import type { TaskForm } from '@contract/tasks/tasks'

/** The merchant's ready-made works, with how many of them nobody has published on the platform of this task. */
export function useMaterials(task: Pick<TaskForm, 'platform'>) {
  const { result, load } = useAnswer(() =>
    $http.get('/materialModule/pageMaterialProducts', { pageNo: 1, pageSize: 999, platform: task.platform ?? '' }),
  )
  const choices = computed(() =>
    result.value?.records.map(({ id, name, no_use_combination: free }) => ({
      value: id,
      text: `${name}（${free || 0}）`,
    })),
  )
  /** Nobody is held up by a list that hasn't arrived: the server counts again. */
  const freeOf = (id: unknown) =>
    result.value ? (result.value.records.find((material) => material.id === id)?.no_use_combination ?? 0) : Infinity
  return { choices, freeOf, load }
}
