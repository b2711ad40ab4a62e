import { pricesInteractions, seatPay } from '../../../contract/tasks/budget'
import { today } from '../../core/clock'
import { db } from '../../core/database'
import { findComingPaysWith } from '../money/fundPlans'
import { isUnpaid, type Take } from './takes'
import { taskById, type StoredTask } from './tasks'

type Unpaid = Pick<Take, 'id' | 'task_id' | 'feedback_deadline'> & { paid: number }

/** Whoever still waits after their day is to be paid today. Open work that was paid may be at rest. */
function dayOf({ feedback_deadline, paid }: Unpaid, task: StoredTask) {
  if (paid && !pricesInteractions(task)) return
  const day = feedback_deadline ?? task.work_end_date
  if (day >= today()) return day
  return paid ? undefined : today()
}

/** A merchant's money is planned by the work that is under way: each talent is paid by the day on which theirs is due. */
findComingPaysWith((merchantId) => {
  const tasks = new Map<string, StoredTask>()
  const taskOf = (id: string) => tasks.get(id) ?? tasks.set(id, taskById(id)).get(id)!
  return db
    .all<Unpaid>(
      `SELECT id, task_id, feedback_deadline, EXISTS (SELECT 1 FROM settlements WHERE take_id = takes.id) AS paid
       FROM takes WHERE merchant_id = ? AND ${isUnpaid}`,
      merchantId,
    )
    .flatMap((take) => {
      const task = taskOf(take.task_id)
      const date = dayOf(take, task)
      const cents = seatPay(task)
      return date && cents ? [{ key: take.id, task_id: task.id, task_name: task.task_title, date, cents }] : []
    })
})
