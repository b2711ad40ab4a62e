import { randomInt } from 'node:crypto'
import { promotionKinds } from '../../../contract/goods/promotion'
import { taskStates, type TaskRequirements, type TaskSettings, type TaskState } from '../../../contract/tasks/tasks'
import { after, today } from '../../core/clock'
import { db } from '../../core/database'
import { owned } from '../../core/owned'
import { letPass } from '../../core/passing'
import { refuse } from '../../core/refuse'
import { schema } from '../../core/schema'

/**
 * Work that merchants offer. Its columns are named as the fields on the wire; `total` is the pay for all seats
 * in cents, and `due_time` the next moment at which time alone changes the task.
 */
schema('tasks', [
  `CREATE TABLE tasks (
    id TEXT PRIMARY KEY,
    merchant_id TEXT NOT NULL REFERENCES users (id),
    task_number TEXT NOT NULL UNIQUE,
    task_function_version INTEGER NOT NULL DEFAULT 1,
    create_time TEXT NOT NULL,
    task_status INTEGER NOT NULL,
    version INTEGER NOT NULL DEFAULT 1,
    review_remarks TEXT NOT NULL DEFAULT '',
    approval_time TEXT,
    auditor_id TEXT,
    release_time TEXT,
    recycle_bin INTEGER NOT NULL DEFAULT 0,
    recycle_bin_time TEXT,
    pinned INTEGER NOT NULL DEFAULT 0,
    total INTEGER NOT NULL,
    due_time TEXT,
    task_type INTEGER NOT NULL,
    task_title TEXT NOT NULL,
    overview TEXT NOT NULL DEFAULT '',
    professional_requirements TEXT NOT NULL DEFAULT '',
    platform INTEGER NOT NULL DEFAULT 0,
    material_library_id TEXT NOT NULL DEFAULT '',
    material_product_name TEXT NOT NULL DEFAULT '',
    do_users_need_to_create INTEGER NOT NULL DEFAULT 0,
    no_feedback_task INTEGER NOT NULL DEFAULT 0,
    share_wexin INTEGER NOT NULL DEFAULT 0,
    upload_id TEXT NOT NULL DEFAULT '',
    is_register_review INTEGER NOT NULL DEFAULT 0,
    employed_num INTEGER NOT NULL,
    task_classification TEXT NOT NULL DEFAULT '',
    job_type TEXT NOT NULL DEFAULT '',
    task_difficulty TEXT NOT NULL DEFAULT '',
    task_level INTEGER NOT NULL DEFAULT 0,
    task_skill_level INTEGER NOT NULL DEFAULT 0,
    brand_id TEXT NOT NULL DEFAULT '',
    salary_type INTEGER NOT NULL DEFAULT 0,
    minimum_wage TEXT NOT NULL DEFAULT '',
    maximum_salary TEXT NOT NULL DEFAULT '',
    estimated_time INTEGER NOT NULL DEFAULT 0,
    expected_time_unit TEXT NOT NULL DEFAULT '',
    start_date TEXT NOT NULL,
    end_date TEXT NOT NULL,
    work_start_date TEXT NOT NULL,
    work_end_date TEXT NOT NULL,
    is_multiple_settlement INTEGER NOT NULL DEFAULT 0,
    three_day_restriction INTEGER NOT NULL DEFAULT 0,
    task_limited_audience INTEGER NOT NULL DEFAULT 0,
    is_membership_task INTEGER NOT NULL DEFAULT 0,
    do_you_want_to_invite_tasks INTEGER NOT NULL DEFAULT 0,
    is_level_system_task INTEGER NOT NULL DEFAULT 0,
    novice_task_number INTEGER NOT NULL DEFAULT 0,
    share_link TEXT NOT NULL DEFAULT '',
    settlement_amount_json TEXT NOT NULL DEFAULT '[]',
    publication_type INTEGER NOT NULL DEFAULT 0,
    task_requirements_content TEXT NOT NULL DEFAULT '',
    feedback_requirements_content TEXT NOT NULL DEFAULT '',
    promotion_requirements_content TEXT NOT NULL DEFAULT '',
    distribution_platform_content TEXT NOT NULL DEFAULT '',
    announcement_requires_conrtent TEXT NOT NULL DEFAULT ''
  ) STRICT;
  CREATE INDEX tasks_of_merchant ON tasks (merchant_id);
  CREATE INDEX tasks_by_state ON tasks (task_status, release_time);
  CREATE INDEX tasks_by_material ON tasks (material_library_id) WHERE material_library_id <> '';
  CREATE INDEX tasks_by_auditor ON tasks (auditor_id) WHERE auditor_id IS NOT NULL;
  CREATE INDEX tasks_due ON tasks (due_time) WHERE due_time IS NOT NULL`,
  'CREATE INDEX tasks_due_of_merchant ON tasks (merchant_id, due_time) WHERE due_time IS NOT NULL',
  'CREATE INDEX tasks_by_platform ON tasks (platform) WHERE platform > 0',
  `ALTER TABLE tasks ADD COLUMN task_requirements TEXT NOT NULL DEFAULT '';
  ALTER TABLE tasks ADD COLUMN feedback_requirements TEXT NOT NULL DEFAULT ''`,
  `UPDATE tasks SET due_time = date(end_date, '+1 day') || ' 00:00:00'
   WHERE task_status = 0 AND due_time IS NULL`,
  `UPDATE tasks SET due_time = date(end_date, '+1 day') || ' 00:00:00'
   WHERE task_status = 20 AND release_time IS NULL AND due_time IS NULL AND recycle_bin = 0`,
  `CREATE INDEX tasks_to_audit ON tasks (end_date, create_time, merchant_id) WHERE task_status = 0`,
  // With the title, or whoever searches open work reads all of it.
  `DROP INDEX tasks_by_state;
  CREATE INDEX tasks_by_state ON tasks (task_status, release_time, task_title)`,
  'CREATE INDEX tasks_to_spread ON tasks (task_status) WHERE share_wexin = 1 OR novice_task_number = 5',
])

schema('2026-12-24 16:06 openTasks', [
  // Many are published at one moment, and were all put in order for each reader.
  `DROP INDEX tasks_by_state;
  CREATE INDEX tasks_by_state ON tasks (task_status, release_time, id, task_title);
  DROP INDEX tasks_of_merchant;
  CREATE INDEX tasks_of_merchant ON tasks (merchant_id, task_status, release_time, id)`,
  'CREATE INDEX tasks_by_classification ON tasks (task_classification, task_status, release_time, id)',
])

/** What of it the wizard has written. */
export type WrittenTask = Omit<TaskSettings, 'publication_json'> & Record<keyof TaskRequirements, string>

export interface StoredTask extends WrittenTask {
  id: string
  merchant_id: string
  task_number: string
  task_function_version: number
  create_time: string
  task_status: TaskState
  version: number
  review_remarks: string
  approval_time: string | null
  auditor_id: string | null
  release_time: string | null
  recycle_bin: number
  recycle_bin_time: string | null
  pinned: number
  total: number
  due_time: string | null
  /** Of the first version: HTML instead of steps. */
  task_requirements: string
  feedback_requirements: string
}

/** Its merchant's. */
export const ownTasks = owned<StoredTask>('tasks', 'merchant_id')

export const findTask = (id: string) => db.one<StoredTask>('SELECT * FROM tasks WHERE id = ?', id)

/** For whoever has the right to it: ask for the owner, or for `isPublic`, besides. */
export const taskById = (id: string, refusalCode?: number) =>
  findTask(id) ?? refuse('没有找到这项工作，请返回后重试。', refusalCode)

/** The same for a page about it, which shows it as time has left it by now. */
export function taskNow(id: string) {
  letPass('tasks', id)
  return taskById(id)
}

/** Talents see a task once it is live, and for ever after. */
export const isPublic = ({ release_time }: StoredTask) => release_time !== null

/** Live, so that talents can work on it; whether they may still apply is for its dates and seats to say. */
export const isRunning = (task: StoredTask) => task.task_status === taskStates.approved && isPublic(task)

const isAtRest: Record<TaskState, boolean> = {
  [taskStates.audit]: false,
  [taskStates.rejected]: true,
  [taskStates.approved]: false,
  [taskStates.stopped]: false,
  [taskStates.finished]: true,
  [taskStates.cancelled]: true,
}
/** Nothing happens to it any more by itself, so its merchant may throw it away. */
export const canBeDeleted = ({ task_status }: StoredTask) => isAtRest[task_status]

/** Which tasks promote goods: the platform's own work, with lists and decisions of its own. */
export const promotesGoods = `tasks.task_classification IN (${Object.values(promotionKinds)
  .map((kind) => `'${kind}'`)
  .join()})`

/** Whoever reads of so many doesn't care how many more there are, and to count them all would take long. */
export const mostCounted = 100

/** Tasks on a card: the first of them by its title, with how many there are. */
export const tasksInWords = ({ task_title, tasks }: { task_title: string; tasks: number }) =>
  `“${task_title}”${tasks > 1 ? `等${tasks > mostCounted ? `${mostCounted}多` : tasks}项工作` : ''}`

/** `recycle_bin`: a task that is gone is gone for its merchant only. */
export const bins = { none: 0, bin: 1, gone: 2 } as const

/** From then on nobody can apply, so there is nothing left to audit or to publish. */
export const applicationsEnd = ({ end_date }: Pick<StoredTask, 'end_date'>) => after('1d', `${end_date} 00:00:00`)

/** A number to tell others, which people can read out. */
export function newTaskNumber(): string {
  const number = `RW${today().replaceAll('-', '').slice(2)}${randomInt(100_000, 1_000_000)}`
  return db.one('SELECT 1 FROM tasks WHERE task_number = ?', number) ? newTaskNumber() : number
}

/**
 * How many takes of a task stand where, each an SQL expression that may use `tasks.id`. The takes' own module
 * fills it; without takes there is nothing to count.
 */
export const takesCounted = {
  /** Who was taken on, whatever came of it. */
  hired: '0',
  /** Who has a seat. */
  seats: '0',
  /** Whatever keeps the task from ending. */
  live: '0',
  applications: '0',
  submissions: '0',
  evaluations: '0',
}
export const countTakesWith = (counts: typeof takesCounted) => void Object.assign(takesCounted, counts)

const count = (what: keyof typeof takesCounted) => (taskId: string) =>
  db.one<{ count: number }>(`SELECT ${takesCounted[what]} AS count FROM tasks WHERE id = ?`, taskId)?.count ?? 0
export const everHired = count('hired')
export const seatsTaken = count('seats')
export const liveTakes = count('live')
