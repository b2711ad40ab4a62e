import { moment } from '@/common/util/moment'
import { serverNow } from '@/common/util/serverTime'
import { lateStates, type ProcessingCenterCard } from '@contract/messages'
import { isIn } from '@contract/states'

export type Urgency = 'calm' | 'soon' | 'now'

const hour = 3_600_000

/** Servers write it as a date and time, or in milliseconds. */
const timeOf = (text: string) => Number(text) || moment(text).valueOf()

type Deadline = Pick<ProcessingCenterCard, 'task_end_time' | 'task_state'>

/** How much an open card presses. */
export function urgencyOf({ task_end_time: end, task_state }: Deadline): Urgency {
  const left = end ? timeOf(end) - serverNow() : NaN
  if (Number.isNaN(left)) return isIn(lateStates, Number(task_state)) ? 'now' : 'soon'
  if (left > 24 * hour) return 'calm'
  return left > 12 * hour ? 'soon' : 'now'
}
