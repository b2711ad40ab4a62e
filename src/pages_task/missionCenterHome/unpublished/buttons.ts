import { taskStates, type Task } from '@contract/tasks/tasks'

export type Action = 'cancel' | 'publish' | 'remove' | 'restore' | 'again'
export const labels: Record<Action, string> = {
  cancel: '撤销',
  publish: '发布工作',
  remove: '删除工作',
  restore: '恢复',
  again: '重新发布',
}

/** What the merchant can do with a task that isn't running, the main thing last. */
export function actionsOf({ task_status, recycle_bin }: Pick<Task, 'task_status' | 'recycle_bin'>): Action[] {
  if (task_status === taskStates.audit) return ['cancel']
  if (task_status === taskStates.approved) return ['cancel', 'publish']
  const isRejected = task_status === taskStates.rejected
  if (recycle_bin === 1) return isRejected ? ['restore', 'again'] : ['restore']
  return isRejected || task_status === taskStates.cancelled ? ['remove', 'again'] : []
}
