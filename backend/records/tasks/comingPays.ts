import { seatPay } from '../../../contract/tasks/budget'
import { today } from '../../core/clock'
import { db } from '../../core/database'
import { findComingPaysWith } from '../money/fundPlans'
import { isUnpaid, type Take } from './takes'
import { taskById, type StoredTask } from './tasks'

/** A merchant's money is planned by the work that is under way: each talent is paid by the day on which theirs is due. */
findComingPaysWith((merchantId) => {
  const tasks = new Map<string, StoredTask>()
  const taskOf = (id: string) => tasks.get(id) ?? tasks.set(id, taskById(id)).get(id)!
  return db
    .all<Pick<Take, 'id' | 'task_id' | 'feedback_deadline'>>(
      `SELECT id, task_id, feedback_deadline FROM takes WHERE merchant_id = ? AND ${isUnpaid}`,
      merchantId,
    )
    .map(({ id, task_id, feedback_deadline }) => {
      const task = taskOf(task_id)
      return { key: id, task_id, task_name: task.task_title, date: feedback_deadline ?? today(), cents: seatPay(task) }
    })
    .filter(({ cents }) => cents)
})
