/*
 * Reads a take, its task, its materials and its earnings, each with its own request. The first
 * three form a chain: the take gives the `task_id`, the task gives the kind, and the kind decides
 * how materials are asked for. `load` keeps that order and is registered with `onShow`.
 */
import { computed } from 'vue'
import { useAnswer } from '@/common/use/useAnswer'
import { onShow } from '@/platform/page'
import { $http, getStoredUserInfo } from '@/services'
import { promotionKinds as kinds, selections } from '@contract/goods/promotion'
import type { WorkAddress } from './road'

/** A talent's work for goods, as new as the last look at the page: the take, its task, its materials and its earnings. */
export function usePromotion({ feedbackId }: WorkAddress) {
  const takes = useAnswer(() => $http.get('/user/tasks/findMyTaskInfo', { feedbackId }))
  const take = takes.result
  const tasks = useAnswer(() => $http.get('/user/tasks/findTaskInfo', { taskId: take.value!.task_id }))
  const task = tasks.result
  // An empty string until the task is there; a number such as 3 becomes '3', to compare with the
  // kinds.
  const kind = computed(() => `${task.value?.task_classification ?? ''}`)

  const {
    result: materials,
    status: readingMaterials,
    load: loadMaterials,
  } = useAnswer(() =>
    $http.get(
      '/materialModule/listDownloadMaterials',
      kind.value === kinds.clips
        ? { task_id: take.value!.task_id, type: selections.download, citation_copy_id: take.value!.copying_id }
        : { task_id: take.value!.task_id, type: selections.recommended },
    ),
  )
  const {
    result: earnings,
    status: readingEarnings,
    load: loadEarnings,
  } = useAnswer(() =>
    $http.get('/user/tasks/findSettlementDetails', { user_id: getStoredUserInfo().id, feedback_id: feedbackId }),
  )

  async function load() {
    // Not awaited, since earnings need nothing from the take and shouldn't hold up the chain.
    void loadEarnings()
    // The task request reads `take.value!`, so it must not start unless the take has loaded.
    if (!(await takes.load()) || !(await tasks.load())) return
    if (kind.value !== kinds.source) await loadMaterials()
  }
  onShow(load)

  // The take's status goes before the task's; materials and earnings report theirs separately.
  const status = computed(() => [takes.status.value, tasks.status.value].find((one) => one !== 'idle') ?? 'idle')
  return {
    take,
    task,
    kind,
    materials,
    readingMaterials,
    earnings,
    readingEarnings,
    status,
    load,
    loadMaterials,
    loadEarnings,
  }
}

export type Promotion = ReturnType<typeof usePromotion>
