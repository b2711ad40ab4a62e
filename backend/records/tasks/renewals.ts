/*
 * Lets a merchant add seats and days to a task of their own that is running. The GET prices the
 * wish and hands out the task's current `version`; the POST compares that version, checks seats
 * and days, and only then freezes money, moves the deadlines of takes and updates the task. Both
 * read the seats through `seatsOf`, so they price the same number.
 */
import { seatPay } from '../../../contract/tasks/budget'
import { exceptKept, usesCombinations } from '../../../contract/tasks/checks'
import { atWork, takeStates as states } from '../../../contract/tasks/takes'
import { yuan } from '../../core/cents'
import { after, isDay, today } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { needIntention } from '../../core/intentions'
import { holdings } from '../../core/ledger'
import { text, whole } from '../../core/read'
import { needSameVersion } from '../../core/sameVersion'
import { freeze, giftFor } from '../../core/taskMoney'
import { isPlatforms } from '../goods/promotions'
import { freeCombinations } from '../materials/combinations'
import { needPublisher } from '../merchants/standing'
import { myTask } from './reviews'
import { paidTask } from './taskFunds'
import { planTask } from './taskLife'
import { isRunning, type StoredTask } from './tasks'

/** A running task can have more seats and later days. */

const mostSeats = 10_000

/**
 * Zero is allowed, for a renewal that changes only days. Text that is no whole number becomes -1
 * and is refused by the range.
 */
function seatsOf(sent: unknown) {
  const seats = text(sent).trim() ? whole(sent, -1) : refuse('请输入增加录用人数！')
  return seats >= 0 && seats <= mostSeats ? seats : refuse('请输入正确的新增人数。')
}

endpoint('GET /task/query/renewalTask', { for: 'user' }, (caller, sent) => {
  // An empty field costs nothing yet.
  const task = myTask(caller, sent.task_id)
  const { employed_num, end_date, work_end_date, version } = task
  const cents = seatPay(task) * seatsOf(text(sent.increased_number) || 0)
  const { available, debt } = holdings('funds', caller.id)
  const gift = giftFor(caller.id, cents)
  // With 10000 cents to pay, a gift of 2000, a debt of 500 and 3000 available, 5500 are missing.
  // If nothing is to be paid, nothing is missing, even when there is a debt.
  const missing = cents && Math.max(cents - gift + debt - available, 0)
  const costs = {
    newExpenses: yuan(cents),
    gifted: gift && yuan(gift),
    existingBalance: yuan(available),
    debt: debt && yuan(debt),
    rechargeRequired: missing && yuan(missing),
  }
  return { ...costs, employed_num, end_date, work_end_date, version }
})

/**
 * An empty field keeps the day as it is, and an unchanged day may lie in the past. If the task
 * ends on 2030-03-01 and today is 2030-03-10, then 2030-03-01 passes, 2030-03-05 is refused and
 * 2030-03-10 passes.
 */
function laterDay(sent: unknown, before: string, what: string) {
  const day = text(sent) || before
  if (!isDay(day) || day < before) refuse(`${what}不能早于${before}。`)
  return day === before || day >= today() ? day : refuse(`${what}不能早于今天。`)
}

/** Whoever has applied in time can be accepted later, and open work goes on paying those who are there. */
const hasUseForSeats = ({ id, end_date, is_multiple_settlement }: StoredTask) =>
  end_date >= today() ||
  !!is_multiple_settlement ||
  !!db.one('SELECT 1 FROM takes WHERE task_id = ? AND status = ?', id, states.applied)

/** Whoever had time until the task's last day or longer has it until the new one, also while there is a complaint. */
const moveDeadlines = ({ id, work_end_date }: StoredTask, day: string) =>
  db.run(
    `UPDATE takes SET feedback_deadline = ?, due_time = iif(due_time IS NULL, NULL, ?)
     WHERE task_id = ? AND coalesce(former_status, status) IN (${[...atWork, states.underReview].join()})
       AND feedback_deadline >= ? AND feedback_deadline < ?`,
    day,
    after('1d', day),
    id,
    work_end_date,
    day,
  )

endpoint('POST /task/renewal/task', { for: 'user' }, (caller, sent) => {
  const key = needIntention(caller, sent)
  const task = myTask(caller, sent.task_id)
  if (!isRunning(task) || isPlatforms(task.id)) refuse('只有您自己发布、正在进行的工作可以续费。')
  needSameVersion(
    task,
    sent,
    `这项工作刚刚续费过，现在录用${task.employed_num}人，报名到${task.end_date}。如需继续增加，请核对后再提交。`,
  )
  const seats = seatsOf(sent.increased_number)
  const end_date = laterDay(sent.registration_end_date, task.end_date, '报名日期')
  // Whoever is barred from publishing hires nobody by another way.
  if (seats || end_date > task.end_date) needPublisher(caller.id)
  const work_end_date = laterDay(sent.work_end_date, task.work_end_date, '工作有效期')
  if (work_end_date < end_date) refuse('报名日期不能晚于工作有效期。')
  if (!seats && end_date === task.end_date && work_end_date === task.work_end_date) refuse('您还没有做任何修改。')
  // Judged by the new registration day, so extending it in the same request is enough to make more
  // seats useful.
  if (seats && !hasUseForSeats({ ...task, end_date })) refuse('报名已经结束，增加人数请同时延长报名日期。')
  // Without new seats, or for a task that uses no combinations, `free` equals `seats` and the next
  // check can't refuse.
  const free = seats && usesCombinations(task) ? freeCombinations(task.material_library_id, task.platform) : seats
  if (seats > free) refuse(`该商品只剩${free}个未使用的作品组合${exceptKept}，请先添加作品组合。`)
  const cents = seatPay(task) * seats
  if (cents) freeze({ key, cents, task: paidTask(task) })
  // `task` still holds the old last day, by which the takes to move are found. If the day stays
  // the same, the range in the query is empty and no take changes.
  moveDeadlines(task, work_end_date)
  const [employed_num, total] = [task.employed_num + seats, task.total + cents]
  // The higher version makes every form that was opened before this renewal out of date.
  db.update('tasks', task.id, { employed_num, total, end_date, work_end_date, version: task.version + 1 })
  // Only the id is handed over, so the new days must be in the table first.
  planTask(task.id)
  return null
})
