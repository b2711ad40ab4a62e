import type { NavigationRequest } from '@/common/service/router'
import { isIn } from '@contract/states'
import { pageFor } from '@contract/tasks/firstVersion'
import { reviewLists as lists, type ReviewList } from '@contract/tasks/reviews'
import {
  taskStages as stages,
  taskStates as states,
  type Task,
  type TaskRow,
  type TaskStage,
} from '@contract/tasks/tasks'

/** What the merchant's own standing adds to the road into the wizard. */
export interface Standing {
  unused_gift_money?: number | string
  /** 1 while the merchant is a member. */
  memberStatus: number
}

const listOf: Partial<Record<TaskStage, ReviewList>> = {
  [stages.applications]: lists.applications,
  [stages.submissions]: lists.submissions,
  [stages.evaluations]: lists.settled,
}

/** The page on which a task goes on, by how it stands and which version it is. */
export function taskPage(row: TaskRow, standing: Standing): NavigationRequest {
  const { id, status, is_delete } = row
  if (isIn([stages.audit, stages.unpublished, stages.cancelled], status)) {
    return { name: pageFor(row, 'toBePublishedNew'), params: { id, ...standing } }
  }
  if (status === stages.rejected) return { name: pageFor(row, 'createPostTask'), params: { id, ...standing } }
  const list = listOf[status]
  return { name: pageFor(row, 'newTasksDetail'), params: { id, currentIndex: list ?? 0, list, is_delete } }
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
