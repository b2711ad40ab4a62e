import { computed, ref } from 'vue'
import { isSignedIn } from '@/common/service/guest'
import { useAnswer } from '@/common/use/useAnswer'
import { onShow, usePage } from '@/platform/page'
import { $http, $Route, $Router } from '@/services'
import { isIn } from '@contract/states'
import { beforeWork, takeStates } from '@contract/tasks/takes'
import { headOf } from './head'

/** The task that the page was opened for, and the talent's own take of it once there is one. */
export function useTask(next: 'myTasksDetails' | 'myTasksDetailsnew') {
  const { isTop } = usePage()
  const { query } = $Route<'bountyTaskIndexNew'>()
  const taskId = `${query.taskId ?? ''}`
  const feedbackId = ref(`${query.feedbackId ?? ''}`)

  const {
    result: task,
    status,
    load,
  } = useAnswer(() =>
    isSignedIn()
      ? $http.get('/user/tasks/getTaskInfo', { taskId })
      : $http.get('/user/tasks/public/getTaskInfo', { taskId }),
  )
  const {
    result: take,
    status: readingTake,
    load: readTake,
  } = useAnswer(() => $http.get('/user/tasks/findMyTaskInfo', { feedbackId: feedbackId.value }))

  const listed = query.listed
  /** The list that led here knows the beginning. */
  const head = computed(() => task.value ?? (listed && headOf(listed)))

  /** Work that has begun goes on elsewhere. */
  async function loadTake() {
    if (!feedbackId.value || !(await readTake()) || !take.value) return
    if (isIn(beforeWork, Number(take.value.status)) || !isTop()) return
    $Router.replace({ name: next, params: { feedbackId: feedbackId.value, taskId } })
  }

  /** Whoever has come by a list of open work may have applied before, and an answer may have got lost. */
  async function findTake() {
    const wish = { pageNo: 1, pageSize: 1, recycle_bin: 0, taskTitle: task.value?.task_number }
    const answer = await $http.get('/user/tasks/findMyTaskList', wish)
    if (!answer.success) return
    const [latest] = answer.result.records
    const isLive = latest?.taskId === taskId && latest.status !== takeStates.rejected
    feedbackId.value = isLive ? latest.id : ''
    if (isLive) await loadTake()
    else take.value = undefined
  }

  onShow(async () => {
    await Promise.all([taskId && load(), loadTake()])
    if (!feedbackId.value && task.value?.feedbackId) {
      feedbackId.value = task.value.feedbackId
      await loadTake()
    }
    // A message or an old address leads to the rejected application, and there may be a new one.
    if (task.value && take.value?.status === takeStates.rejected) await findTake()
  })

  /** Until the first answer, nobody knows whether there is something to apply for or to take back. */
  const isUnknown = computed(() => !!feedbackId.value && !take.value && readingTake.value === 'loading')

  return { taskId, feedbackId, task, head, status, load, take, isUnknown, loadTake, findTake }
}
