import { $http } from '@/services'
import { is } from '@contract/tasks/budget'
import { taskTypes } from '@contract/tasks/tasks'
import type { WrittenTask } from './record'

/** The files that the merchant gives to talents lie under a name of the task's own. */
export async function nameUploads(task: WrittenTask) {
  if (task.upload_id || !is(task.task_type, taskTypes.promotion)) return
  const answer = await $http.get('/sys/common/getUUID').catch(() => undefined)
  if (answer?.success) task.upload_id = `${answer.result}release`
}
