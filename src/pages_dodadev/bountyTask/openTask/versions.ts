import type { Task } from '@contract/tasks/tasks'
import { sectionsOf } from './sections'

const firstSections = ({ task_type }: Task) =>
  ['任务要求', ...(task_type === 12 ? ['结算方式'] : []), '反馈要求', '工作时间'].map((text) => ({ value: text, text }))

/** How the page on which talents read a task differs by the task's version. */
export const taskVersions = {
  current: { title: '工作详情', work: '工作步骤', sections: sectionsOf, next: '/pages_dodadev/myTasks/detailsnew', talk: '联系专属HR' },
  first: { title: '任务详情', work: '任务要求', sections: firstSections, next: '/pages_dodadev/myTasks/details', talk: '在线沟通' },
}
export type TaskVersion = keyof typeof taskVersions
