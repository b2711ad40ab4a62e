import type { NavigationRequest } from '@/common/service/router'
import { pageFor } from '@contract/tasks/firstVersion'
import {
  taskStages as stages,
  taskStates as states,
  type Task,
  type TaskRow,
  type TaskStage,
} from '@contract/tasks/tasks'
import type { StatusLook } from '../StatusTag.vue'

const tags: Record<TaskStage, StatusLook> = {
  [stages.audit]: { text: '平台审核中', color: '#f17a4d' },
  [stages.rejected]: { text: '未通过', color: '#ff3c3c' },
  [stages.unpublished]: { text: '待发布', color: '#e89c00' },
  [stages.applications]: { text: '报名审核', color: '#6f5bff' },
  [stages.submissions]: { text: '作品审核', color: '#2b8fff' },
  [stages.evaluations]: { text: '待评价', color: '#af8662' },
  [stages.running]: { text: '进行中', color: '#2fa800' },
  [stages.finished]: { text: '已结束', color: '#888' },
  [stages.announced]: { text: '未开始', color: '#e89c00' },
  [stages.cancelled]: { text: '已取消', color: '#888' },
}
export const tagOf = (stage: number): StatusLook => tags[stage as TaskStage] ?? { text: '其他', color: '#f17a4d' }

/** In the order in which they can be chosen. */
export const allStages = [0, 10, 20, 30, 40, 45, 70, 50, 80, 90]

export const actionOf = (stage: number) => ({ 10: '去修改', 20: '去发布' })[stage] ?? '查看'

/** Whether it goes on only when the merchant does something. */
export const waits = (stage: number) =>
  [stages.rejected, stages.unpublished, stages.applications, stages.submissions].some((one) => one === stage)

/** What the merchant's own standing adds to the road into the wizard. */
export interface Standing {
  unused_gift_money?: number | string
  /** 1 while the merchant is a member. */
  memberStatus: number
}

const tabOf: Partial<Record<number, number>> = { [stages.submissions]: 1, [stages.evaluations]: 4 }

/** The page on which a task goes on, by how it stands and which version it is. */
export function taskPage(row: TaskRow, standing: Standing): NavigationRequest {
  const { id, status, is_delete } = row
  if ([stages.audit, stages.unpublished, stages.cancelled].some((stage) => stage === status)) {
    return { name: pageFor(row, 'toBePublishedNew'), params: { id, ...standing } }
  }
  if (status === stages.rejected) return { name: pageFor(row, 'createPostTask'), params: { id, ...standing } }
  return { name: pageFor(row, 'newTasksDetail'), params: { id, currentIndex: tabOf[status] ?? 0, is_delete } }
}

type Progress = Partial<Pick<Task, 'task_function_version'>> &
  Pick<Task, 'id' | 'task_status' | 'release_time' | 'recycle_bin'>

/**
 * Messages about a task are read days later, and it may have gone live or been sent in again since. These tell where it
 * goes on then; nothing while the page is still the right one.
 */
export const pageOnceLive = (task: Progress): NavigationRequest | undefined =>
  task.release_time && !task.recycle_bin && task.task_status !== states.cancelled
    ? { name: pageFor(task, 'newTasksDetail'), params: { id: task.id } }
    : undefined

export const pageOnceSent = (task: Progress): NavigationRequest | undefined =>
  task.task_status === states.rejected || task.task_status === states.cancelled
    ? undefined
    : { name: pageFor(task, 'toBePublishedNew'), params: { id: task.id } }
