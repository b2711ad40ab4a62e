import { giftPart } from '../../../contract/tasks/budget'
import { holdings } from '../../core/ledger'
import { freeze, moveBack, refund, type PaidTask } from '../../core/taskMoney'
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

/** The pay of every publication that is still to come. */
export const budgetOf = (task: StoredTask) => task.total * Math.max(releasesOf(task.id).length, 1)

/** Sets the pay for the task aside. */
export function freezeBudget(task: StoredTask) {
  const cents = budgetOf(task)
  const gift = giftPart(cents, holdings('funds', task.merchant_id).gift)
  freeze({ key: submissionOf(task), cents, gift, task: paidTask(task) })
}

/** What the task hasn't spent goes back. */
export const refundBudget = (task: StoredTask) => void refund({ key: submissionOf(task), task: paidTask(task) })

/** Hands the pay of one publication on to the task that it has become. */
export function shareBudget(task: StoredTask, copy: StoredTask) {
  const [back] = moveBack({ key: copy.id, cents: task.total, task: paidTask(task) })
  freeze({ key: submissionOf(copy), cents: task.total, gift: back?.gift ?? 0, task: paidTask(copy) })
}
