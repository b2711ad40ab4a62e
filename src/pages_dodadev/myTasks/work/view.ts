import { is } from '@contract/tasks/budget'
import { isIn } from '@contract/states'
import { atWork, takeStates as states, type TaskFeedback } from '@contract/tasks/takes'
import { taskTypes, type Task } from '@contract/tasks/tasks'
import { hasAnswers, isInvitation, isShared } from '@contract/tasks/workKinds'

const tooLate = '工作时间已结束，未按时提交反馈。'

/** Why the work has failed, or has come back as a whole. At a gate the step itself says it; failed work shows no steps. */
function noticeOf({ status, status_description: reason }: TaskFeedback, stepConfirm: boolean) {
  if (status === states.failed) return { title: '失败原因', picture: 'sbyy', text: reason || tooLate }
  if (status !== states.returned || stepConfirm || !reason) return undefined
  return { title: '未通过原因', picture: 'wtgyy', text: reason }
}

const unsold = [...atWork, states.failed]

/** What the talent sees of their own part. */
export function viewOf(task: Task, take: TaskFeedback, stepConfirm: boolean) {
  if (isInvitation(task)) return { links: 'invitations' } as const
  const notice = noticeOf(take, stepConfirm)
  if (isShared(task)) return { notice, links: 'readers' } as const
  return {
    notice,
    steps: hasAnswers(task) && take.status !== states.failed,
    nothingToFill: !is(task.no_feedback_task, 0),
    sales: is(task.task_type, taskTypes.distribution) && !isIn(unsold, take.status),
  }
}
