import { freeze, handOver, refund, type PaidTask } from '../../core/taskMoney'
import { merchantCard } from '../merchants/merchants'
import { releasesOf } from './releases'
import type { StoredTask } from './tasks'

/** The task as its bills name it. */
export const paidTask = (task: StoredTask): PaidTask => ({
  id: task.id,
  name: task.task_title,
  number: task.task_number,
  merchantId: task.merchant_id,
  merchantName: merchantCard(task.merchant_id).name,
})

/** A task can be submitted again and again, and its money moves anew each time: under the submission's own key. */
const submissionOf = ({ id, version }: StoredTask) => `${id} ${version}`

/** Sets aside the pay of every publication that is still to come. */
export const freezeBudget = (task: StoredTask) =>
  freeze({ key: submissionOf(task), cents: task.total * Math.max(releasesOf(task.id).length, 1), task: paidTask(task) })

/** What the task hasn't spent goes back. Answers the bill, if anything was left. */
export const refundBudget = (task: StoredTask) => refund({ key: submissionOf(task), task: paidTask(task) })[0]

/** Gives the task that one publication has become the pay for it. */
export const shareBudget = (task: StoredTask, copy: StoredTask) =>
  handOver({ key: copy.id, cents: copy.total, task: paidTask(task), to: paidTask(copy) })
