import { isAhead, remainingTime } from '@/common/util/dateText'
import { isIn } from '@contract/states'
import {
  atWork,
  paid,
  payFree,
  payHeld,
  takeStates as states,
  type MyTaskRow,
  type TakeState,
} from '@contract/tasks/takes'

/** What is left of the time for the work, in a few words. */
export function timeLeft(deadline: string, now?: number) {
  const { day, h } = remainingTime(deadline, now)
  return `预计剩余${day ? `${day > 99 ? '99+' : day}天` : ''}${h}个小时`
}

const { applied, rejected, failed, submitted, underReview, settling } = states

interface Line {
  label: string
  at: readonly TakeState[]
  /** Only for work of the platform, or only for work of merchants. */
  official?: boolean
  text: (row: MyTaskRow, now?: number) => string | null
}

/** The times that matter while a take stands like this. */
const lines: Line[] = [
  {
    label: '报名结束时间',
    at: [applied, rejected, failed, submitted, underReview],
    official: false,
    text: ({ end_date }) => `${end_date} 23:59:59`,
  },
  {
    label: '工作结束时间',
    at: [applied, rejected, failed, submitted, underReview, settling],
    official: false,
    text: (row) => row.feedback_deadline,
  },
  { label: '工作领取时间', at: [rejected, failed], official: true, text: (row) => row.create_time },
  { label: '工作反馈时间', at: [submitted], official: true, text: (row) => row.feedback_time },
  {
    label: '反馈截止时间',
    at: atWork,
    text: ({ feedback_deadline: deadline }, now) => deadline && timeLeft(deadline, now),
  },
  {
    label: '到账时间',
    at: paid,
    text: (row) => row.revenue_settlement_time,
  },
]

/** Times that nobody knows yet are left out. */
export function linesOf(row: MyTaskRow, now?: number) {
  const isOfficial = row.is_level_system_task === 1
  return lines
    .filter(({ at, official = isOfficial }) => isIn(at, Number(row.status)) && official === isOfficial)
    .map(({ label, text }) => ({ label, text: text(row, now) ?? '' }))
    .filter(({ text }) => text)
}

/**
 * The pay is fixed at first, and free once the merchant has evaluated the work or the time for it has passed. Pays for
 * open work may have arrived before.
 */
export function payOf({ status, revenue_settlement_time: arrival }: MyTaskRow, now?: number) {
  if (isIn(payHeld, Number(status))) return isAhead(arrival, now) ? 'expected' : 'paid'
  return isIn(payFree, Number(status)) ? 'paid' : undefined
}
