/*
 * Turns the menu of a task's version into an action sheet and carries out what is chosen.
 * entriesFor joins the names of that menu with their actions and leaves out what an ended task no
 * longer allows; run puts the question, if there is one, before the action. The answer travels
 * back to the caller: 'left', 'changed', or nothing when the merchant declines, the request is
 * refused or the action reports no change.
 */
import { downFile } from '@/common/util/saveFile'
import { hideToast, showActionSheet, showModal, type ModalOptions } from '@/platform/overlay'
import { $http, $message, $Router } from '@/services'
import { daysInBin, hasEnded, stopInstead, type Task } from '@contract/tasks/tasks'
import { reviewVersionOf, type reviewVersions } from './versions'

interface Action {
  /** The work goes on: once it has ended, there is nothing to change. */
  running?: boolean
  ask?: ModalOptions
  act: (task: Task) => Promise<'left' | 'changed' | void> | void
}

/**
 * The loading sign goes away on a rejected call too, and the rejection passes on to the caller. A
 * refused request gives false and shows no message here.
 */
const told = async (call: Promise<{ success: boolean; message: string }>) => {
  $message.loading()
  const { success, message } = await call.finally($message.loaded)
  if (success) void $message.success(message)
  return success
}

/**
 * The names come from the current version's menu, which includes those of the first, so a name
 * added there needs an action here to compile.
 */
const actions: Record<keyof (typeof reviewVersions)['current']['menu'], Action> = {
  cancel: {
    running: true,
    ask: { title: '提示', content: '确认撤销工作吗？' },
    async act(task) {
      $message.loading()
      // Not sent through told, because the text of a refusal decides what happens next.
      const { success, message } = await $http.post('/task/cancel', { id: task.id }).finally($message.loaded)
      if (success) void $message.success(message)
      else if (message.includes(stopInstead)) {
        hideToast()
        const { ask, act } = actions.stop
        // Confirming this second question runs the action of stop, so the answer is then 'changed'
        // and not 'left'.
        return run(
          { ask: { ...ask, title: '不能撤销，要终止吗？', content: `${message}\n${ask!.content}` }, act },
          task,
        )
      }
      return success ? 'left' : undefined
    },
  },
  renew: {
    running: true,
    act({ id: tasksId, end_date, work_end_date, task_type, material_library_id, platform }) {
      $Router.push({
        name: 'taskRenew',
        params: { tasksId, end_date, work_end_date, task_type, material_library_id, platform },
      })
    },
  },
  export: {
    async act({ id: task_id }) {
      $message.loading()
      const { success, result } = await $http.get('/task/capital/feedback/export', { task_id }).finally($message.loaded)
      if (success) await downFile(result)
    },
  },
  stop: {
    running: true,
    ask: {
      title: '确认终止工作吗？',
      content: '1. 终止工作后将不能再收到新的报名信息。\n2. 终止工作后还需将待处理事项全部处理完毕，工作才能自动结束。',
      confirmText: '确认',
    },
    act: async ({ id: taskId }) =>
      (await told($http.get('/merchant/tasks/changeTaskStatusToStop', { taskId }))) ? 'changed' : undefined,
  },
}

/**
 * Kept out of actions, so neither version's menu can list it; removeTask runs it.
 */
const removal: Action = {
  ask: { title: '确认删除工作吗？', content: `您可以在回收站内看到您近${daysInBin}天删除的工作` },
  act: async ({ id }) => ((await told($http.post('/task/del/to/recycle/bin', { id }))) ? 'left' : undefined),
}

async function run({ ask, act }: Action, task: Task) {
  return !ask || (await showModal(ask)).confirm ? act(task) : undefined
}

/** What the menu of a task offers at the moment. */
export const entriesFor = (task: Task) =>
  Object.entries(reviewVersionOf(task).menu)
    .map(([name, text]) => ({ text, ...actions[name as keyof typeof actions] }))
    .filter(({ running }) => !running || !hasEnded(task))

/** What a merchant can do with a whole task. Answers whether the task has changed, or is gone. */
export async function openTaskMenu(task: Task) {
  // The sheet answers with an index into this very array, so it is built once and used for both.
  // An index without an entry gives undefined, and nothing runs.
  const offered = entriesFor(task)
  const chosen = offered[await showActionSheet({ items: offered.map(({ text }) => text) })]
  return chosen && run(chosen, task)
}
export const removeTask = (task: Task) => run(removal, task)
