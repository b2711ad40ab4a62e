/*
 * Decides which buttons a task that isn't running gets: a table by state outside the bin, a fixed
 * choice inside it.
 */
import { taskStates, type Task, type TaskState } from '@contract/tasks/tasks'

export type Action = 'cancel' | 'publish' | 'remove' | 'restore' | 'again'
export const labels: Record<Action, string> = {
  cancel: '撤销',
  publish: '发布工作',
  remove: '删除工作',
  restore: '恢复',
  again: '重新发布',
}

/**
 * A full Record: a state added to TaskState fails the type check until it has a row here.
 */
const actions: Record<TaskState, Action[]> = {
  [taskStates.audit]: ['cancel'],
  [taskStates.rejected]: ['remove', 'again'],
  [taskStates.approved]: ['cancel', 'publish'],
  [taskStates.stopped]: [],
  [taskStates.finished]: [],
  [taskStates.cancelled]: ['remove', 'again'],
}

/** What the merchant can do with a task that isn't running, the main thing last. */
export function actionsOf({ task_status, recycle_bin }: Pick<Task, 'task_status' | 'recycle_bin'>): Action[] {
  if (recycle_bin !== 1) return actions[task_status]
  // State 10 in the bin gives restore and again, 90 only restore.
  return task_status === taskStates.rejected ? ['restore', 'again'] : ['restore']
}
