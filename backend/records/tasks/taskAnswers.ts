/*
 * Turns stored tasks into what pages read, in two shapes: one task in full, and a page of a
 * merchant's list. The full answer adds sums in yuan, looked-up names and the planned releases to
 * the stored columns. The list is worked out in SQL put together from text fragments: the inner
 * query counts who waits in each task, the next derives a stage from these counts, and the
 * outermost filters and sorts by it. Each row found then becomes a shorter record with a corner
 * text.
 */
import { isPromotion } from '../../../contract/goods/promotion'
import { pricedInteractions } from '../../../contract/tasks/budget'
import { takeStates, withMerchant, type TakeState } from '../../../contract/tasks/takes'
import {
  publicationTypes,
  taskStages as stages,
  taskStates as states,
  type PublicationType,
  type Task,
  type TaskRow,
  type TaskStage,
} from '../../../contract/tasks/tasks'
import { isFirstVersion } from '../../../contract/tasks/firstVersion'
import { yuan } from '../../core/cents'
import { today } from '../../core/clock'
import { frozenFor } from '../../core/ledger'
import { containing, page, text, whole } from '../../core/read'
import { settledBy } from '../../core/taskMoney'
import { termsOf } from '../goods/promotions'
import { merchantCard } from '../merchants/merchants'
import { dictText } from '../system/dictionaries'
import { firstVersionFields } from './firstForm'
import { releasesOf } from './releases'
import { hasBeenPaid } from './takes'
import { canBeDeleted, promotesGoods, seatsTaken, takesCounted as counted, type StoredTask } from './tasks'

/** Tasks as they are read: in yuan, with the names of what is stored as codes. */

const publicationNames: Record<PublicationType, string> = {
  [publicationTypes.byHand]: '手动发布',
  [publicationTypes.atOnce]: '审核通过立即发布',
  [publicationTypes.scheduled]: '定时发布',
}

export function taskAnswer(stored: StoredTask): Task {
  // What is named here stays out of the rest that is spread into the answer. A column added to
  // StoredTask therefore reaches the page unless it is named here too.
  const {
    total,
    due_time: _due,
    pinned: _pinned,
    auditor_id: _auditor,
    task_requirements: _work,
    feedback_requirements: _wanted,
    ...task
  } = stored
  const merchant = merchantCard(task.merchant_id)
  const releases = releasesOf(task.id).map(({ release_time }) => ({ release_time }))
  // Later keys win, so the stored columns come first. The first version's fields are read from the
  // whole row, including what was taken out above. A total of 5000 cents with three releases gives
  // a timing_task_total of 150 yuan; without releases the factor stays 1.
  return {
    ...task,
    ...(isFirstVersion(task) && firstVersionFields(stored)),
    ...(isPromotion(task.task_classification) && termsOf(task.id)),
    merchant_name: merchant.name,
    avatar_url: merchant.avatar_url,
    adopt_num: seatsTaken(task.id),
    task_total: yuan(total),
    timing_task_total: yuan(total * Math.max(releases.length, 1)),
    accumulated_settlement: yuan(settledBy('task_id', task.id)),
    frozen_amount: yuan(frozenFor(task.id)),
    publication_json: JSON.stringify(releases),
    release_time_list: releases,
    settlement_rules: pricedInteractions(task),
    task_type_name: dictText('dict_jfrw_task_type', task.task_type),
    task_difficulty_name: dictText('dict_ptrwmbb_task_difficulty', task.task_difficulty),
    salary_type_name: dictText('dict_rwb_salary_type', task.salary_type),
    salary_unit_name: '次',
    task_limited_audience_name: task.task_limited_audience ? '关注用户' : '公开发布',
    publication_type_name: publicationNames[task.publication_type],
    task_skill_type: 0,
    task_skill_name: '',
  }
}

/**
 * These names are also column aliases in withStage and go as text into the stage and everyStage
 * fragments, so renaming one here means renaming it in the SQL.
 */
interface Counts {
  applications: number
  submissions: number
  evaluations: number
}

/** What happens to whom: a task that waits for its merchant says so first. */
const stage = `CASE
  WHEN task_status IN (${states.cancelled}, ${states.finished}) AND evaluations > 0 THEN ${stages.evaluations}
  WHEN task_status IN (${states.audit}, ${states.rejected}, ${states.cancelled}, ${states.finished}) THEN task_status
  WHEN release_time IS NULL THEN ${stages.unpublished}
  WHEN start_date > today THEN ${stages.announced}
  WHEN applications > 0 THEN ${stages.applications}
  WHEN submissions > 0 THEN ${stages.submissions}
  WHEN evaluations > 0 THEN ${stages.evaluations}
  WHEN task_status = ${states.stopped} THEN ${stages.finished}
  ELSE ${stages.running}
END`

/** The tasks that one merchant decides about, with what waits in each and how it stands today. */
const withStage = () => `SELECT *, ${stage} AS status FROM (
  SELECT tasks.*, ? AS today, ${counted.applications} AS applications, ${counted.submissions} AS submissions,
    ${counted.evaluations} AS evaluations
  FROM tasks WHERE merchant_id = ? AND NOT ${promotesGoods}
)`

/** The stages in which somebody waits for the merchant, and who. */
const waiting = new Map<number, keyof Counts>([
  [stages.applications, 'applications'],
  [stages.submissions, 'submissions'],
  [stages.evaluations, 'evaluations'],
])
/** A task in which talents wait to be taken on can have work to pay, too: whoever looks for either finds it. */
const everyStage = [...waiting]
  .map(([stage, who]) => `iif(status IN (${[...waiting.keys()].join()}) AND ${who} > 0, ${stage}, status)`)
  .join()

/**
 * Three applications, two submissions and one evaluation give “3人报名、2份作品待审核，1人待评价”. Counts of zero
 * are falsy and drop out together with their separators.
 */
function cornerText({ status, applications, submissions, evaluations }: Counts & Pick<TaskRow, 'status'>) {
  // An announced task can have applications already, but its stage isn't a waiting one, so its
  // corner stays empty.
  if (!waiting.has(status)) return ''
  const toAudit = [applications && `${applications}人报名`, submissions && `${submissions}份作品`].filter(Boolean)
  const all = [toAudit.length && `${toAudit.join('、')}待审核`, evaluations && `${evaluations}人待评价`]
  return all.filter(Boolean).join('，')
}

/**
 * An ORDER BY term with its own trailing comma, so that an empty string can take its place. It
 * needs the alias task from the query in taskRows. Times compare as text, so '9' puts tasks
 * without such a take last.
 */
const longestWait = (states: readonly TakeState[]) => `coalesce((
  SELECT min(coalesce(feedback_time, takes.create_time)) FROM takes
  WHERE task_id = task.id AND takes.status IN (${states.join()}) AND NOT ${hasBeenPaid}), '9'),`
/** Where somebody has waited longest stands first, as the card about them says. */
const urgentFirst: Partial<Record<TaskStage, string>> = {
  [stages.applications]: longestWait([takeStates.applied]),
  [stages.submissions]: longestWait(withMerchant),
}

type ListedTask = StoredTask & Counts & Pick<TaskRow, 'status'>

/**
 * Without a release_time the first planned release is shown, but not for a task that can be
 * deleted, which reads “未发布”. The amount is for one publication, however many are planned.
 */
const rowOf = (task: ListedTask): TaskRow => ({
  id: task.id,
  status: task.status,
  task_status: task.task_status,
  task_function_version: task.task_function_version,
  task_type: task.task_type,
  task_type_name: dictText('dict_jfrw_task_type', task.task_type),
  task_level: task.task_level,
  taskTitle: task.task_title,
  task_number: task.task_number,
  overview: task.overview,
  is_level_system_task: task.is_level_system_task,
  estimated_time: task.estimated_time,
  expected_time_unit: task.expected_time_unit,
  amount: yuan(task.total),
  releaseTime: task.release_time ?? (canBeDeleted(task) ? undefined : releasesOf(task.id)[0]?.release_time) ?? '未发布',
  cornerText: cornerText(task),
  isTop: task.pinned,
  is_delete: canBeDeleted(task) ? 1 : 0,
  recycle_bin_time: task.recycle_bin_time,
})

interface ListWish {
  pageNo?: unknown
  pageSize?: unknown
  taskTitle?: unknown
  status?: unknown
  task_type?: unknown
  task_function_version?: unknown
}

/**
 * These names go into the SQL as column names, so they come from this fixed list and only their
 * values from the request.
 */
const codes = ['status', 'task_type', 'task_function_version'] as const

/**
 * One page of a merchant's tasks that fit the condition and the filters; pinned ones come first. Filters that
 * are left open are sent as well, with nothing in them. Whoever asks for a stage reads each task as being there.
 */
export function taskRows(merchant: string, sent: ListWish, condition: string) {
  const set = codes.filter((code) => text(sent[code]) !== '')
  // A task at the applications stage with two submissions fits either stage, as everyStage yields
  // both. One where nobody waits yields its own status three times, which is plain equality.
  const fits = set.map((code) => (code === 'status' ? `? IN (${everyStage})` : `${code} = ?`))
  // The condition goes in as SQL and must hold no placeholder of its own: no value is bound for
  // it, and the later ones would shift.
  const where = [condition, "task_title LIKE ? ESCAPE '\\'", ...fits].join(' AND ')
  const asked = set.includes('status') && { status: whole(sent.status) as TaskStage }
  const first = (asked && urgentFirst[asked.status]) || ''
  const sql = `SELECT * FROM (${withStage()}) AS task WHERE ${where}
    ORDER BY pinned DESC, ${first} create_time DESC, id DESC`
  // Bound by position: today and the merchant belong to the inner query, then come the title and
  // the codes in the order of set, as in fits.
  const values = [containing(sent.taskTitle), ...set.map((code) => whole(sent[code]))]
  const found = page<ListedTask>(sent, sql, today(), merchant, ...values)
  // The stage asked for replaces the computed one before rowOf runs, so the corner text follows it
  // too. Without a status filter, asked is false and spreads nothing.
  return { ...found, records: found.records.map((task) => rowOf({ ...task, ...asked })) }
}
