import { paysByInteractions } from '@contract/tasks/budget'
import { isFirstVersion } from '@contract/tasks/firstVersion'
import { reviewLists as lists, type MerchantTake, type ReviewList } from '@contract/tasks/reviews'
import { takeStates as states, type TakeState } from '@contract/tasks/takes'
import type { Task } from '@contract/tasks/tasks'
import { payRange } from '../payText'

/** What a merchant can decide about one talent's work. */
export type Decision =
  | ('accept' | 'reject' | 'dismiss')
  | ('pass steps' | 'return steps' | 'return' | 'settle' | 'stop')
  | ('extend' | 'evaluate')

export interface Offer {
  decision: Decision
  text: string
  /** The one that leads on. */
  main?: boolean
}

const review = (no: Decision, yes: Decision): Offer[] => [
  { decision: no, text: '不通过' },
  { decision: yes, text: '通过', main: true },
]
const sendBack: Offer = { decision: 'return', text: '退回用户工作反馈' }
const evaluate: Offer[] = [{ decision: 'evaluate', text: '评价', main: true }]

const settle = (task: Task): Offer => ({
  decision: 'settle',
  // What published work earns is known for each talent only.
  text: paysByInteractions(task) ? '立即结算' : `立即结算(${payRange(task)}元)`,
  main: true,
})

const offers: Record<TakeState, ((task: Task, take: MerchantTake) => Offer[]) | undefined> = {
  [states.applied]: () => review('reject', 'accept'),
  [states.accepted]: (task) => (isFirstVersion(task) ? [] : [{ decision: 'dismiss', text: '取消报名' }]),
  [states.rejected]: undefined,
  [states.failed]: undefined,
  [states.submitted]: (task) => [sendBack, settle(task)],
  [states.underReview]: () => review('return steps', 'pass steps'),
  [states.returned]: undefined,
  // Work that has been paid for can't go back.
  [states.instalments]: (task, { revenue_details }) => [...(revenue_details.length ? [] : [sendBack]), settle(task)],
  [states.settling]: undefined,
  [states.settled]: () => evaluate,
  [states.merchantEvaluated]: undefined,
  [states.talentEvaluated]: () => evaluate,
  [states.completed]: undefined,
  [states.underComplaint]: undefined,
}
export const offersOf = (task: Task, take: MerchantTake) => offers[take.status]?.(task, take) ?? []

/** Work that is paid in parts ends when the merchant says so. */
export const canStop = (list: ReviewList, { status }: Pick<MerchantTake, 'status'>) =>
  list === lists.submissions && status === states.instalments
