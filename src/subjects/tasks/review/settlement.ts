import { paysForInteractionsOnly, seatPay } from '@contract/tasks/budget'
import { cents, duePay, expectedPay, mostTimes } from '@contract/tasks/pay'
import { reviewLists as lists, type MerchantTake, type ReviewList, type ReviewRequest } from '@contract/tasks/reviews'
import type { TaskSettings } from '@contract/tasks/tasks'
import { sharedLinks } from '../stepText'

/** How the settle dialog works, by the list that it is opened from. */
export interface SettleRule {
  /**
   * Up to three times the expected pay; what is beyond it comes from available money. Else the task's own amount is the
   * most.
   */
  splits: boolean
  /** What interactions have added is paid too. */
  bonus: boolean
  /** When the rules of settling open by themselves. */
  rules?: 'before the dialog' | 'over the dialog'
  /** Work that is paid by the day says for which days. */
  period: boolean
}

const usual = { splits: true, bonus: true, rules: 'over the dialog', period: true } as const

const settleRules: Partial<Record<ReviewList, SettleRule>> = {
  [lists.all]: usual,
  [lists.submissions]: { ...usual, splits: false, rules: 'before the dialog' },
  [lists.settled]: { splits: true, bonus: false, period: false },
}
/** Work of the first version is never paid for single days. */
export const settleRuleOf = (list: ReviewList, isFirst = false): SettleRule => ({
  ...(settleRules[list] ?? usual),
  ...(isFirst && { period: false }),
})

type Paid = Pick<
  MerchantTake,
  'feedbackOfficialInfo' | 'set_aside' | 'feedback_content_and_attachment' | 'completionIncome'
>

/** What the dialog proposes, what it expects and the most that it takes, in cents. */
export function termsOf({ splits, bonus }: SettleRule, task: Partial<TaskSettings>, take: Paid) {
  const held = cents(take.set_aside)
  const figures = bonus ? take.feedbackOfficialInfo : null
  const links = paysForInteractionsOnly(task) ? sharedLinks(take.feedback_content_and_attachment) : []
  const first = duePay(task, { figures, links, paid: cents(take.completionIncome) })
  // Three times no pay is nothing, whatever the links have earned.
  if (paysForInteractionsOnly(task)) {
    const most = seatPay(task)
    return { first, expected: most, most, splits: false, held }
  }
  const expected = expectedPay(task, figures)
  return {
    first,
    expected,
    most: splits ? expected * mostTimes : seatPay(task),
    splits,
    held,
  }
}
export type SettleTerms = ReturnType<typeof termsOf>

/** Where an amount comes from. Open work can be paid so often that the task has nothing left for it. */
export function partsOf(amount: number | string, { expected, splits, held }: SettleTerms) {
  const total = cents(amount)
  const wanted = splits ? Math.min(total, expected) : total
  const frozen = Math.min(wanted, held)
  return { total, frozen, available: total - frozen, isShort: frozen < wanted }
}
export type PayParts = ReturnType<typeof partsOf>

/** What a merchant has confirmed, as it is sent. */
export interface Settlement {
  status: ReviewRequest
  income: string
  moneyFreeze: string
  moneyAvailable: string
  settledBefore: number
  settlement_start_time?: string
  settlement_end_time?: string
}
