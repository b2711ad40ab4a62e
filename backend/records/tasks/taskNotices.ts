import { messageKinds } from '../../../contract/messages'
import { isIn } from '../../../contract/states'
import { taskStates } from '../../../contract/tasks/tasks'
import { barredUntil } from '../merchants/standing'
import { dayInWords, momentInWords, notifyUser } from '../messages/notifications'
import { pathFor, roadFor } from '../messages/pagePaths'
import { whenDone, type News } from '../messages/processingCards'
import { applicationsEnd, bins, findTask, type StoredTask } from './tasks'

const profile_picture = '/static/images/employees/visit_icon_03.png'

/** The merchant has gone on with the task, or thrown it away. */
whenDone('decision', ({ about }) => {
  const task = findTask(about)
  const isBack = task && isIn([taskStates.rejected, taskStates.cancelled], task.task_status)
  return !isBack || task.recycle_bin !== bins.none
})

/** Of approved work that waits for its merchant, who may be barred from publishing. */
export function publishableInWords(task: Pick<StoredTask, 'merchant_id' | 'end_date'>) {
  const barred = barredUntil(task.merchant_id)
  if (barred && barred >= applicationsEnd(task))
    return `在报名截止前不能发布：您被禁止发布工作至${momentInWords(barred)}。报名截止后会自动取消，并退回冻结的金额。`
  const since = barred ? `从${momentInWords(barred)}起可以发布` : '可以发布了'
  return `${since}。最晚${dayInWords(task.end_date)}发布，逾期会自动取消并退回冻结的金额。`
}

/**
 * Tells the merchant what staff or time have decided. The button opens the task on its version of the page, and so
 * does the card, which is done when the merchant has gone on. News has nothing to do: the last one of a kind counts.
 */
export const tellAboutTask = (
  task: StoredTask,
  title: string,
  content: string,
  page: 'createPostTask' | 'toBePublishedNew' | 'newTasksDetail',
  card: 'to do' | News | false = 'to do',
) =>
  notifyUser(task.merchant_id, {
    kind: messageKinds.work,
    title,
    content: `“${task.task_title}”${content}`,
    button: ['查看工作', ...roadFor(task, page, { id: task.id })],
    card: card && {
      profile_picture,
      ...(card !== 'to do'
        ? card
        : {
            kind: 'decision',
            about: task.id,
            button_name: '去处理',
            button_path: pathFor(task, page, { id: task.id }),
          }),
    },
  })
