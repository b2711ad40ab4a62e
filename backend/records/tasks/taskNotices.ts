import { messageKinds } from '../../../contract/messages'
import { pageFor } from '../../../contract/tasks/firstVersion'
import { notifyUser } from '../messages/notifications'
import type { StoredTask } from './tasks'

/** Tells the merchant what staff have decided. The button opens the task on its version of the page. */
export const tellMerchant = (task: StoredTask, title: string, content: string, page: Parameters<typeof pageFor>[1]) =>
  notifyUser(task.merchant_id, {
    kind: messageKinds.work,
    title,
    content: `“${task.task_title}”${content}`,
    button: { text: '查看工作', content: pageFor(task, page) },
    param: { id: task.id },
  })
