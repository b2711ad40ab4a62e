import { remainingTime } from '@/common/util/dateText'
import type { MerchantTake } from '@contract/tasks/reviews'
import { merchantSteps } from '@contract/tasks/stepList'
import { takeStates as states, type TakeState } from '@contract/tasks/takes'
import type { StatusLook } from '../StatusTag.vue'
import { stepsToRead } from '../stepText'

/** How a talent's work stands for its merchant. What waits for the merchant is filled. */
const looks: Record<TakeState, StatusLook> = {
  [states.applied]: { text: '待审核', color: '#6f5bff', look: 'filled' },
  [states.accepted]: { text: '待反馈', color: '#2b8fff' },
  [states.rejected]: { text: '不通过', color: '#888' },
  [states.failed]: { text: '工作失败', color: '#888' },
  [states.submitted]: { text: '待结算', color: 'var(--orange)', look: 'filled' },
  [states.underReview]: { text: '步骤待审核', color: '#6f5bff', look: 'filled' },
  [states.returned]: { text: '退回待反馈', color: '#2b8fff' },
  [states.instalments]: { text: '多次结算', color: 'var(--orange)', look: 'filled' },
  [states.settling]: { text: '结算中', color: '#2fa800' },
  [states.settled]: { text: '待评价', color: '#b5700a', look: 'filled' },
  [states.merchantEvaluated]: { text: '已评价', color: '#2fa800' },
  [states.talentEvaluated]: { text: '待评价', color: '#b5700a', look: 'filled' },
  [states.completed]: { text: '已完成', color: '#2fa800' },
  [states.underComplaint]: { text: '投诉中', color: 'var(--red)' },
}
export const lookOf = (status: TakeState): StatusLook | undefined => looks[status]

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
