import { downFile } from '@/common/util/saveFile'
import { showActionSheet, showModal, type ModalOptions } from '@/platform/overlay'
import { $http, $message, $Router } from '@/services'
import { taskStates as states, type Task } from '@contract/tasks/tasks'

interface Entry {
  text: string
  /** The work goes on: once it has ended, there is nothing to change. */
  running?: boolean
  ask?: ModalOptions
  act: (task: Task) => Promise<'left' | 'changed' | void> | void
}

const told = async (call: Promise<{ success: boolean; message: string }>) => {
  $message.loading()
  const { success, message } = await call.finally($message.loaded)
  if (success) void $message.success(message)
  return success
}

const entries: Entry[] = [
  {
    text: '撤销',
    running: true,
    ask: { title: '提示', content: '确认撤销工作吗？' },
    act: async ({ id }) => ((await told($http.post('/task/cancel', { id }))) ? 'left' : undefined),
  },
  {
    text: '工作续费',
    running: true,
    act({ id: tasksId, end_date, work_end_date, task_type, material_library_id, platform }) {
      $Router.push({ name: 'taskRenew', params: { tasksId, end_date, work_end_date, task_type, material_library_id, platform } })
    },
  },
  {
    text: '反馈导出',
    async act({ id: task_id }) {
      $message.loading()
      const { success, result } = await $http.get('/task/capital/feedback/export', { task_id }).finally($message.loaded)
      if (success) await downFile(result)
    },
  },
  {
    text: '终止',
    running: true,
    ask: {
      title: '确认终止页面吗',
      content: '1. 终止工作后将不能在收到新的报名信息。\n2. 终止工作后还需将待处理事项全部处理完毕，工作才能自动结束。',
      confirmText: '确认',
    },
    act: async ({ id: taskId }) =>
      (await told($http.get('/merchant/tasks/changeTaskStatusToStop', { taskId }))) ? 'changed' : undefined,
  },
]

const removal: Entry = {
  text: '删除工作',
  ask: { title: '确认删除工作吗？', content: '您可以在回收站内看到您近30天删除的工作' },
  act: async ({ id }) => ((await told($http.post('/task/del/to/recycle/bin', { id }))) ? 'left' : undefined),
}

export const hasEnded = ({ task_status }: Task) => task_status === states.stopped || task_status === states.finished

async function run({ ask, act }: Entry, task: Task) {
  return !ask || (await showModal(ask)).confirm ? act(task) : undefined
}

/** What a merchant can do with a whole task. Answers whether the task has changed, or is gone. */
export async function openTaskMenu(task: Task) {
  const offered = entries.filter(({ running }) => !running || !hasEnded(task))
  const chosen = offered[await showActionSheet({ items: offered.map(({ text }) => text) })]
  return chosen && run(chosen, task)
}
export const removeTask = (task: Task) => run(removal, task)
