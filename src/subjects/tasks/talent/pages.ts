import type { NavigationRequest } from '@/common/service/router'
import { isPromotion } from '@contract/goods/promotion'
import { isIn } from '@contract/states'
import { pageFor } from '@contract/tasks/firstVersion'
import { beforeWork, type MyTaskRow, type OpenTaskRow } from '@contract/tasks/takes'

interface Listed {
  id: string
  task_function_version: number
}

/** Where a talent reads a task and applies for it. What a list knows of it already is there on the next frame. */
export const taskPage = (task: Listed, listed?: OpenTaskRow): NavigationRequest => ({
  name: pageFor(task, 'bountyTaskIndexNew'),
  params: { taskId: task.id, feedbackId: listed?.feedbackId ?? undefined, listed },
})

type Taken = Pick<
  MyTaskRow,
  'id' | 'taskId' | 'status' | 'task_function_version' | 'task_classification' | 'product_id'
>

/** Where a talent goes on with a task that they have applied for. */
export function takePage(row: Taken): NavigationRequest {
  if (isPromotion(row.task_classification)) {
    return { name: 'myTasksTaskDetail', params: { feedbackId: row.id, goodsId: row.product_id } }
  }
  const params = { taskId: row.taskId, feedbackId: row.id }
  if (isIn(beforeWork, Number(row.status))) return { name: pageFor(row, 'bountyTaskIndexNew'), params }
  return { name: pageFor(row, 'myTasksDetailsnew'), params }
}
