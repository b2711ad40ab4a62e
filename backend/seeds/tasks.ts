/*
 * Puts the merchant's tasks into the past: submitted, then approved, rejected, cancelled or left
 * waiting. "submitted" schedules the submission and, where there is one, the agent's decision as
 * separate events. Other seeds use it for further tasks and find these ones by taskIds, so an
 * application elsewhere has to be younger than the approval given here. Only the two drafts are
 * saved while the stories are told, before any of the events run.
 */
import type { TaskForm } from '../../contract/tasks/tasks'
import type { Caller } from '../core/caller'
import type { Duration } from '../core/clock'
import { db } from '../core/database'
import { callerById } from '../records/people/users'
import { saveDraft } from '../records/tasks/drafts'
import { submitNew } from '../records/tasks/submissions'
import { askBin, askTask } from '../records/tasks/taskLife'
import { letTasksPass } from '../records/tasks/taskTime'
import { people } from './people'
import { idsOf } from './samples'
import { happened, story } from './story'
import * as works from './tasks/works'

const { merchant, agent } = people
export const callerOf = ({ id }: Pick<Caller, 'id'>) => callerById(id)!

const idOf = idsOf(2)

/** The merchant's tasks. Other stories, of money and of talents, go on with them. */
export const taskIds = {
  video: idOf(1),
  note: idOf(2),
  live: idOf(3),
  poster: idOf(4),
  visit: idOf(5),
  unboxing: idOf(6),
  film: idOf(7),
  announcement: idOf(8),
  flyers: idOf(9),
  menu: idOf(10),
  countdown: idOf(11),
  survey: idOf(12),
  anniversary: idOf(13),
  checkIn: idOf(14),
  holiday: idOf(15),
  oldFlyers: idOf(16),
}

/**
 * Without a decision the task stays as it was submitted, until a later event changes it.
 */
type Decision = { approved: Duration } | { rejected: Duration; because: string } | undefined

/** The merchant submits a task, and the agent decides about it. */
export function submitted(ago: Duration, id: string, form: () => TaskForm, decision?: Decision, version = 1) {
  // The form is built inside the event, so its dates count from the submission. The video,
  // submitted 165 days ago with days(12, 53), took applications until 153 days ago and work until
  // 112 days ago.
  happened(ago, () => submitNew(callerOf(merchant), form(), id, version))
  const decide = (when: Duration, request: 'approve' | 'reject', review_remarks = '') =>
    happened(when, () => askTask(callerOf(agent), id, request, { version: 1, review_remarks }))
  if (!decision) return
  // The key that is present tells the two kinds of decision apart, and only a rejection brings a
  // reason.
  if ('approved' in decision) decide(decision.approved, 'approve')
  else decide(decision.rejected, 'reject', decision.because)
}

submitted('165d', taskIds.video, works.video, { approved: '164d' })
submitted('95d', taskIds.note, works.note, { approved: '94d' })
submitted('36d', taskIds.live, works.live, { approved: '35d' })
submitted('14d', taskIds.poster, works.poster, { approved: '13d' })
submitted('80h', taskIds.visit, works.visit, { approved: '70h' })
submitted('50h', taskIds.unboxing, works.unboxing, { approved: '46h' })
submitted('45h', taskIds.film, works.film, { approved: '40h' })
submitted('44h', taskIds.announcement, works.announcement, { approved: '39h' })
submitted('30h', taskIds.flyers, works.flyers, { approved: '26h' })
submitted('28h', taskIds.menu, works.menu, { approved: '25h' })
submitted('27h', taskIds.countdown, works.countdown, { approved: '24h' })
// This one and the next have no decision, so they wait for the agent.
submitted('3h', taskIds.survey, works.survey)
submitted('40m', taskIds.anniversary, works.anniversary)
submitted('26h', taskIds.checkIn, works.checkIn, {
  rejected: '5h',
  because: '工作步骤过于简单，请写明拍照的位置和数量，并补充示例图片。',
})
submitted('60d', taskIds.holiday, works.holiday)
happened('59d', () => askTask(callerOf(merchant), taskIds.holiday, 'cancel'))
// Uses the form of the flyers under an id of its own. It has to be cancelled before it is thrown
// away, 20 and then 9 days ago.
submitted('21d', taskIds.oldFlyers, works.flyers)
happened('20d', () => askTask(callerOf(merchant), taskIds.oldFlyers, 'cancel'))
happened('9d', () => askBin(callerOf(merchant), taskIds.oldFlyers, 'throw away'))

// The merchant has read what became of them.
happened('0s', () =>
  db.run("UPDATE notifications SET is_have_read = 1 WHERE receiver = ? AND title LIKE '工作审核%'", merchant.staffId),
)

// The first task has ended long ago, and what it hadn't spent went back at once.
happened('111d', () => letTasksPass())

// A story and not an event, so the drafts are saved under the present clock. The merchant must
// exist by then, which importing from people.ts takes care of.
story(() => {
  // Takes the steps out of the finished form, which leaves a draft that is only begun.
  const { task_requirements_content: _steps, ...begun } = works.note()
  saveDraft(callerOf(merchant), { ...begun, task_title: '护手霜试用笔记' })
  saveDraft(callerOf(merchant), { task_type: 1, task_title: '后厨一日短视频', overview: '跟拍师傅的一天' })
})
