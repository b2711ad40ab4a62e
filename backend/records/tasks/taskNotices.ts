import { messageKinds } from '../../../contract/messages'
import { notifyUser } from '../messages/notifications'
import type { StoredTask } from './tasks'

/** Tells the merchant what staff have decided. The button opens the task on the page with that route name. */
export const tellMerchant = (task: StoredTask, title: string, content: string, page: string) =>
  notifyUser(task.merchant_id, {
    kind: messageKinds.work,
    title,
    content: `“${task.task_title}”${content}`,
    button: { text: '查看工作', content: page },
    param: { id: task.id },
  })
