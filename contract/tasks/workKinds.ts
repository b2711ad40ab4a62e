import { is, isOfficial } from './budget'
import type { TaskSettings } from './tasks'

type Terms = Pick<
  TaskSettings,
  'share_wexin' | 'is_level_system_task' | 'novice_task_number' | 'do_you_want_to_invite_tasks' | 'no_feedback_task'
>

/** The talent spreads links, and others count what comes of them. */
export const isShared = (task: Terms) => is(task.share_wexin, 1) || (isOfficial(task) && is(task.novice_task_number, 5))

/** The talent brings friends to the app. */
export const isInvitation = (task: Terms) => is(task.do_you_want_to_invite_tasks, 1)

/** Whether there are steps to fill in; all other work is handed in without. */
export const hasAnswers = (task: Terms) => is(task.no_feedback_task, 0) && !isInvitation(task) && !isShared(task)
