import type { Task } from '@contract/tasks/tasks'

/** Who may apply, in words. A highest level of 0 is none. */
export function levelRange({
  task_level,
  task_skill_level: highest,
}: Partial<Pick<Task, 'task_level' | 'task_skill_level'>>) {
  if (!Number(highest)) return `${task_level}级及以上`
  return Number(highest) === Number(task_level) ? `${task_level}级` : `${task_level}级至${highest}级`
}
