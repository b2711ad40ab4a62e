import { messageKinds } from '../../../contract/messages'
import { pageFor } from '../../../contract/tasks/firstVersion'
import { notifyUser } from '../messages/notifications'
import { pathFor } from './pagePaths'
import type { StoredTask } from './tasks'

/**
 * Tells the merchant what staff have decided. The button opens the task on its version of the page; the card has it
 * where the merchant goes on, and else is news like the one before.
 */
export const tellMerchant = (task: StoredTask, title: string, content: string, page: Parameters<typeof pageFor>[1]) =>
  notifyUser(task.merchant_id, {
    kind: messageKinds.work,
    title,
    content: `“${task.task_title}”${content}`,
    button: { text: '查看工作', content: pageFor(task, page) },
    param: { id: task.id },
    card: {
      profile_picture: '/static/images/employees/visit_icon_03.png',
      ...(page === 'newTasksDetail'
        ? { kind: 'published' }
        : {
            kind: 'decision',
            about: task.id,
            button_name: '去处理',
            button_path: pathFor(task, page, { id: task.id }),
          }),
    },
  })
