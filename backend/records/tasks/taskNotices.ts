import { messageKinds } from '../../../contract/messages'
import { pageFor } from '../../../contract/tasks/firstVersion'
import { taskStates } from '../../../contract/tasks/tasks'
import { notifyUser } from '../messages/notifications'
import { whenDone } from '../messages/processingCards'
import { pathFor } from './pagePaths'
import { findTask, isPublic, type StoredTask } from './tasks'

/** The merchant has gone on with the task, whichever way they took. */
whenDone('decision', ({ about }) => {
  const task = findTask(about)
  return (
    !task || isPublic(task) || ![taskStates.rejected, taskStates.approved].some((state) => state === task.task_status)
  )
})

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
