import { seatPay } from '../../../contract/tasks/budget'
import { today } from '../../core/clock'
import { db } from '../../core/database'
import { findComingPaysWith } from '../money/fundPlans'
import { isUnpaid, type Take } from './takes'
import { taskById, type StoredTask } from './tasks'

/**
 * A merchant's money is planned by the work that is under way: each talent is paid by the day on which theirs is due,
 * and whoever still waits after it, today. Open work that has been paid owes nothing more for now.
 */
findComingPaysWith((merchantId) => {
  const tasks = new Map<string, StoredTask>()
  const taskOf = (id: string) => tasks.get(id) ?? tasks.set(id, taskById(id)).get(id)!
  return db
    .all<Pick<Take, 'id' | 'task_id' | 'feedback_deadline'>>(
      `SELECT id, task_id, feedback_deadline FROM takes WHERE merchant_id = ? AND ${isUnpaid}
         AND NOT EXISTS (SELECT 1 FROM settlements WHERE take_id = takes.id)`,
      merchantId,
    )
    .map(({ id, task_id, feedback_deadline }) => {
      const task = taskOf(task_id)
      const date = feedback_deadline && feedback_deadline > today() ? feedback_deadline : today()
      return { key: id, task_id, task_name: task.task_title, date, cents: seatPay(task) }
    })
    .filter(({ cents }) => cents)
})
