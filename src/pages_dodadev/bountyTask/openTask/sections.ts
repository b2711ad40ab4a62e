import { detailsToRead } from '@/subjects/tasks/stepText'
import { paysByInteractions } from '@contract/tasks/budget'
import type { AnnouncementRequirements } from '@contract/tasks/steps'
import { taskTypes, type Task } from '@contract/tasks/tasks'

/** The parts of a task that can be jumped to. */
export function sectionsOf(task: Task) {
  const byInteractions = paysByInteractions(task)
  return [
    '工作步骤',
    ...(byInteractions ? ['结算方式'] : []),
    ...(task.no_feedback_task === 0 ? ['反馈要求'] : []),
    ...(byInteractions ? ['工作时间'] : []),
  ].map((text) => ({ value: text, text }))
}

/** What the merchant hands over once somebody has been taken on; nothing where the talent makes it all. */
export function attachmentOf({ task_type, announcement_requires_conrtent }: Task) {
  const { manufacture_index: maker } = detailsToRead<AnnouncementRequirements>(announcement_requires_conrtent)
  const hasOne = task_type === taskTypes.promotion || (task_type === taskTypes.announcement && maker !== 1)
  return hasOne ? (maker === 0 ? '工作附件' : '视频素材') : undefined
}
