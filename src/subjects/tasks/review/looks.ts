import { remainingTime } from '@/common/util/dateText'
import type { MerchantTake } from '@contract/tasks/reviews'
import { merchantSteps } from '@contract/tasks/stepList'
import { merchantTakeNames, takeStates as states, type TakeState } from '@contract/tasks/takes'
import type { StatusLook } from '../StatusTag.vue'
import { stepsToRead } from '../stepText'

/** How a talent's work stands for its merchant. */
const looks: Record<TakeState, Omit<StatusLook, 'text'>> = {
  [states.applied]: { color: '#6f5bff' },
  [states.accepted]: { color: '#2b8fff' },
  [states.rejected]: { color: '#888' },
  [states.failed]: { color: '#888' },
  [states.submitted]: { color: 'var(--orange)' },
  [states.underReview]: { color: '#6f5bff' },
  [states.returned]: { color: '#2b8fff' },
  [states.instalments]: { color: 'var(--orange)' },
  [states.settling]: { color: '#2fa800' },
  [states.settled]: { color: '#b5700a' },
  [states.merchantEvaluated]: { color: '#2fa800' },
  [states.talentEvaluated]: { color: '#b5700a' },
  [states.completed]: { color: '#2fa800' },
  [states.underComplaint]: { color: 'var(--red)' },
}
export const lookOf = (status: TakeState): StatusLook | undefined =>
  looks[status] && { text: merchantTakeNames[status], ...looks[status] }

/** The time until a pay is the talent's by itself: "3天2时", "59分"; nothing once it is over. */
export function timeLeft(end: string | null) {
  const { day, h, m } = remainingTime(end ?? undefined)
  const hours = h ? `${h}时` : ''
  return day ? `${day}天${hours}` : hours + (m ? `${m}分` : '')
}

/** The steps that the talent has come to, and whether the merchant looks at the work in between at all. */
export function shownSteps({ feedback_content_and_attachment }: Pick<MerchantTake, 'feedback_content_and_attachment'>) {
  const steps = stepsToRead(feedback_content_and_attachment)
  const { stepShow, stepConfirm } = merchantSteps(steps)
  return { stepShow, steps: steps.filter(({ showStep }, at) => !stepConfirm || at <= Number(showStep ?? -1)) }
}
