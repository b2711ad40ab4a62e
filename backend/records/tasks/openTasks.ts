import { isPromotion } from '../../../contract/goods/promotion'
import { beforeWork, type OpenTaskRow } from '../../../contract/tasks/takes'
import { relationStates } from '../../../contract/people/relations'
import { isIn } from '../../../contract/states'
import { taskStates } from '../../../contract/tasks/tasks'
import type { Caller } from '../../core/caller'
import { yuan } from '../../core/cents'
import { now, today } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { isSwitchedOn } from '../../core/operator'
import { containing, openPage, text } from '../../core/read'
import { termsOf } from '../goods/promotions'
import { promotionWork } from '../goods/promotionWork'
import { isShutOut } from '../people/bans'
import { closeMerchants } from '../people/relations'
import { isMemberNow } from '../people/staff'
import { dictText } from '../system/dictionaries'
import { hasFreeSeat } from './applications'
import { isCollected } from './collections'
import { taskAnswer } from './taskAnswers'
import { liveTake, liveTakeId } from './takes'
import { isPublic, isRunning, promotesGoods, takesCounted, taskById, taskNow, type StoredTask } from './tasks'

/** What talents can read about work before they apply for it. */

/** What the merchant has paid for it and still holds ready is the merchant's alone. */
const withoutMoney = { accumulated_settlement: yuan(0), frozen_amount: yuan(0) }

/** What the merchant hands over is for those alone who have been taken on. */
function withoutFiles(task: StoredTask): StoredTask {
  const { promotion_requirements_content: content } = task
  const empty = { attachments: '', thumbUrl: '' }
  return { ...task, promotion_requirements_content: content && JSON.stringify({ ...JSON.parse(content), ...empty }) }
}

function readable(caller: Caller | undefined, taskId: unknown) {
  const task = taskNow(text(taskId))
  if (task.merchant_id === caller?.id) return taskAnswer(task)
  if (!isPublic(task)) refuse('没有找到这项工作，请返回后重试。')
  const isCollect = caller && isCollected(caller, task.id) ? 1 : 0
  const take = caller && liveTake(caller.id, task.id)
  const isTakenOn = take && !isIn(beforeWork, take.former_status ?? take.status)
  const answer = taskAnswer(isTakenOn ? task : withoutFiles(task))
  const seats = isRunning(task) && !hasFreeSeat(task) && { employed_num: answer.adopt_num }
  return { ...answer, ...seats, ...withoutMoney, isCollect, feedbackId: take?.id }
}

endpoint('GET /user/tasks/getTaskInfo', { for: 'user' }, (caller, sent) => readable(caller, sent.taskId))
endpoint('GET /user/tasks/findTaskInfo', { for: 'user' }, (caller, sent) => readable(caller, sent.taskId))
endpoint('GET /user/tasks/public/getTaskInfo', { for: 'everybody' }, (caller, sent) => readable(caller, sent.taskId))

type Row = Omit<OpenTaskRow, 'task_type_name' | 'salaryUnit' | 'amount'> & { total: number; isMember: number }

/** Asked for those on the page alone: among thousands, it takes long to work out. */
const rowOf = (reader: string, id: string) =>
  db.one<Row>(
    `SELECT tasks.id, task_function_version, task_title AS taskTitle, task_level, is_level_system_task, task_type,
       novice_task_number, share_wexin, settlement_amount_json,
       estimated_time, expected_time_unit, salary_type AS salaryType, minimum_wage AS minimumWage,
       maximum_salary AS maximumSalary, merchant_id AS merchantId, coalesce(shown_avatar_url, '') AS avatar, shown_name AS name,
       coalesce(relations.state, 0) = ${relationStates.following} AS isAttention,
       ${liveTakeId} AS feedbackId, ${takesCounted.seats} AS adoptNum, employed_num AS employedNum, end_date, total, ${isMemberNow('merchants')} AS isMember
     FROM tasks JOIN merchants ON merchants.id = merchant_id
       LEFT JOIN relations ON side = 'talent' AND relations.user_id = ? AND other_id = merchant_id
     WHERE tasks.id = ?`,
    reader,
    reader,
    id,
  )!

const shown = ({ total, isMember: _preferred, ...row }: Row): OpenTaskRow => ({
  ...row,
  task_type_name: dictText('dict_jfrw_task_type', row.task_type),
  salaryUnit: '次',
  amount: yuan(total),
})

const ownPrice = ({ feedbackId }: Row) => {
  const own = feedbackId && promotionWork(feedbackId)
  return own && { is_it_a_new_user: own.is_it_a_new_user }
}

/**
 * Published, in its days of application, by merchants who can sign in to pay for it, to those alone who are close to the
 * merchant where the merchant wants it so. On each page the work of members stands first; to order all of it anew for
 * each reader would take too long.
 */
endpoint('GET /user/tasks/findUserOpenTaskList', { for: 'everybody' }, (caller, sent) => {
  const reader = caller?.id ?? ''
  const [merchant, kind] = [text(sent.merchant_id), text(sent.taskClassification)]
  const found = openPage<{ id: string }>(
    sent,
    `SELECT id FROM tasks
     WHERE task_status = ${taskStates.approved} AND release_time IS NOT NULL AND ? BETWEEN start_date AND end_date
       AND (task_limited_audience = 0 OR merchant_id = ? OR merchant_id IN (${closeMerchants}))
       AND task_title LIKE ? ESCAPE '\\' ${merchant && 'AND merchant_id = ?'}
       AND ${kind ? 'task_classification = ?' : `NOT ${promotesGoods}`}
       AND (${promotesGoods} OR NOT ${isShutOut('merchant_id')}) ${isSwitchedOn() ? '' : `AND NOT ${promotesGoods}`}
     ORDER BY release_time DESC, id DESC`,
    today(),
    reader,
    reader,
    reader,
    containing(sent.taskTitle),
    ...[merchant, kind].filter(Boolean),
    now(),
    now(),
  )
  const rows = found.records.map(({ id }) => {
    const row = rowOf(reader, id)
    return hasFreeSeat(taskById(id)) ? row : { ...row, employedNum: row.adoptNum }
  })
  const records = rows
    .toSorted((one, other) => other.isMember - one.isMember)
    .map((row) => ({ ...shown(row), ...(isPromotion(kind) && { ...termsOf(row.id), ...ownPrice(row) }) }))
  return { ...found, records }
})
