import { computed } from 'vue'
import { useAnswer } from '@/common/use/useAnswer'
import { pickOne } from '@/components/picker'
import { showModal } from '@/platform/overlay'
import { $http, $Router } from '@/services'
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
  /** Whoever has none yet can make one first. */
  async function pickGroup(title: string, chosen: string) {
    if (choices.value?.length !== 0) return pickOne(() => choices.value ?? [], { title, chosen })
    const { confirm } = await showModal({
      content: '您还没有创建素材库。请先在素材库中“新增素材”。',
      confirmText: '去创建',
    })
    if (confirm) $Router.push({ name: 'materialLibrary' })
  }
  /** Nobody is held up by a list that hasn't arrived: the server counts again. */
  const freeOf = (id: unknown) =>
    result.value ? (result.value.records.find((material) => material.id === id)?.no_use_combination ?? 0) : Infinity
  return { choices, pickGroup, freeOf, load }
}
