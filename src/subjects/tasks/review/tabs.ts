import { pricesInteractions } from '@contract/tasks/budget'
import { reviewLists as lists, type ReviewList } from '@contract/tasks/reviews'
import { salaryTypes, taskTypes, type Task } from '@contract/tasks/tasks'

export interface ReviewTab {
  value: ReviewList
  text: string
  /** Its place among the numbers of what waits. */
  waiting?: number
  /** Shown to whoever asks for it, and while something waits there. */
  mayBeMissing?: boolean
  /** The page where the same is decided about many at once. */
  batch?: {
    text: string
    name: 'batchProcessing' | 'bulkSettlement' | 'batchEvaluation'
    picture: string
    fits?: (task: Task) => boolean
  }
}

const fixedPay = ({ salary_type, task_type }: Task) =>
  salary_type === salaryTypes.fixed && task_type !== taskTypes.announcement

/** What a merchant has to do with the talents of a task. */
export const reviewTabs: ReviewTab[] = [
  {
    value: lists.submissions,
    text: '待结算',
    waiting: 1,
    // Everybody gets the same pay there.
    batch: {
      text: '批量结算',
      name: 'bulkSettlement',
      picture: 'pljs',
      fits: (task) => !pricesInteractions(task),
    },
  },
  {
    value: lists.settled,
    text: '待评价',
    waiting: 2,
    batch: { text: '批量评价', name: 'batchEvaluation', picture: 'plpj', fits: fixedPay },
  },
  { value: lists.working, text: '待反馈', waiting: 3 },
  {
    value: lists.applications,
    text: '待审核',
    waiting: 0,
    batch: { text: '批量审核', name: 'batchProcessing', picture: 'batch' },
  },
  { value: lists.all, text: '全部' },
  { value: lists.complaints, text: '投诉', waiting: 4, mayBeMissing: true },
]

/** The tab that a caller asks for; `zero` is the one that 0 stands for. */
export function firstTab(asked: unknown, tabs = reviewTabs, zero: number = lists.all) {
  if (asked === undefined || asked === null || asked === '') return lists.all
  return tabs.find(({ value }) => value === (Number(asked) || zero))?.value ?? lists.all
}
