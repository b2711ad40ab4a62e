import { formatNowDate } from '@/common/util/dateText'
import { extensionDays } from '@contract/tasks/pay'
import { reviewLists as lists, type MerchantTake } from '@contract/tasks/reviews'
import { isFirstVersion } from '@contract/tasks/firstVersion'
import type { Task } from '@contract/tasks/tasks'
import type { Decision } from './buttons'

/** What is asked before a decision that the talent wants explained. */
interface Question {
  title: string
  placeholder: string
  /** Told without a reason; nothing where none is needed. */
  missing: string
  okText?: string
  note?: string
  deadlineLabel?: string
  deadline?: string
}

const refusal = (title: string, what: string): Question => ({
  title,
  placeholder: `请描述${what}的原因`,
  missing: `您还未填写${what}的原因`,
  okText: '确认',
})
const sentBack = (what: string): Question => ({
  title: `退回用户${what}反馈`,
  placeholder: `请概述对用户提交${what}反馈不满意的原因`,
  missing: '请输入退回原因',
})

/** A day that is over would fail the talent at once. */
const stillAhead = (day: string | null) => (day && day >= formatNowDate() ? day : '')

const questions: Partial<
  Record<Decision, (list: number, take: MerchantTake, isFirst: boolean) => Question | undefined>
> = {
  // Merchants who go through all talents of a first-version task say no at once.
  reject: (list, _, isFirst) => (isFirst && list === lists.all ? undefined : refusal('审核不通过', '审核不通过')),
  dismiss: () => refusal('取消报名原因', '取消报名'),
  'return steps': (list) => sentBack(list === lists.applications || list === lists.working ? '任务' : '工作'),
  return: (list, { feedback_deadline }, isFirst) => ({
    ...sentBack('工作'),
    ...(list === lists.all && !isFirst && { missing: '' }),
    deadlineLabel: '再次提交工作反馈时限',
    deadline: stillAhead(feedback_deadline),
  }),
  extend: () => ({
    title: '是否确认延长用户收款时间？',
    note: `*自动延长${extensionDays}天`,
    placeholder: '退回原因',
    missing: '',
  }),
}
export const questionOf = (
  decision: Decision,
  list: number,
  take: MerchantTake,
  task: Pick<Task, 'task_function_version'>,
) => questions[decision]?.(list, take, isFirstVersion(task))
