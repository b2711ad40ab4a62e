import { moment } from '@/common/util/moment'
import { extensionDays } from '@contract/tasks/pay'
import { firstReturnDay, reviewLists as lists, type MerchantTake } from '@contract/tasks/reviews'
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
  firstDeadline?: string
}

type AskedTask = Pick<Task, 'task_function_version' | 'is_multiple_settlement' | 'work_end_date'>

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

/** The talent's day, or the first that leaves them enough time. */
function deadlinesFor(task: AskedTask, day: string | null) {
  const first = firstReturnDay(task, (days) => moment().add(days).format('YYYY-MM-DD'))
  return { firstDeadline: first, deadline: day && day < first ? first : (day ?? '') }
}

const questions: Partial<
  Record<Decision, (list: number, take: MerchantTake, isFirst: boolean, task: AskedTask) => Question | undefined>
> = {
  // Merchants who go through all talents of a first-version task say no at once.
  reject: (list, _, isFirst) => (isFirst && list === lists.all ? undefined : refusal('审核不通过', '审核不通过')),
  dismiss: () => refusal('取消报名原因', '取消报名'),
  'return steps': (list) => sentBack(list === lists.applications || list === lists.working ? '任务' : '工作'),
  return: (list, { feedback_deadline }, isFirst, task) => ({
    ...sentBack('工作'),
    ...(list === lists.all && !isFirst && { missing: '' }),
    deadlineLabel: '再次提交工作反馈时限',
    ...deadlinesFor(task, feedback_deadline),
  }),
  extend: () => ({
    title: '是否确认延长用户收款时间？',
    note: `*自动延长${extensionDays}天`,
    placeholder: '退回原因',
    missing: '',
  }),
}
export const questionOf = (decision: Decision, list: number, take: MerchantTake, task: AskedTask) =>
  questions[decision]?.(list, take, isFirstVersion(task), task)
