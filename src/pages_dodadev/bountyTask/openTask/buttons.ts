import { takeStates, type TaskFeedback } from '@contract/tasks/takes'
import type { Task } from '@contract/tasks/tasks'

type Seats = Pick<Task, 'employed_num' | 'adopt_num'> & { /** Applications have ended. */ isOver?: boolean }
type Levels = Pick<Task, 'task_level' | 'task_skill_level'>

export const seatsLeft = ({ employed_num, adopt_num }: Seats) =>
  Math.max(0, (Number(employed_num) || 0) - (Number(adopt_num) || 0))

/** Without a highest level, everybody from the lowest on may apply. */
const isInRange = ({ task_level, task_skill_level: highest }: Levels, level: number) =>
  level >= Number(task_level) && (!Number(highest) || level <= Number(highest))

export type Offer = 'apply' | 'withdraw' | 'full' | 'level' | 'early' | 'wait'

/** What a talent can do with a task; nothing while their work on it lies in the recycle bin. */
export function offerOf(
  task: Seats & Levels,
  take?: Pick<TaskFeedback, 'status' | 'recycle_bin'>,
  level?: number,
  /** While only members can apply: whether this one can. */
  early?: boolean,
): Offer | undefined {
  if (take?.recycle_bin === 1) return undefined
  if (take && take.status !== takeStates.rejected) return 'withdraw'
  if (level !== undefined && !isInRange(task, level)) return 'level'
  if (task.isOver || !seatsLeft(task)) return 'full'
  return early === undefined ? 'apply' : early ? 'early' : 'wait'
}
