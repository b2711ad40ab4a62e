import { exceptKept, usesCombinations } from '../../../contract/tasks/checks'
import { isFirstVersion } from '../../../contract/tasks/firstVersion'
import type { FeedbackStep, PromotionRequirements } from '../../../contract/tasks/steps'
import { endedStates, taskStates as states, type TaskRequirements } from '../../../contract/tasks/tasks'
import type { Caller } from '../../core/caller'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { newId } from '../../core/ids'
import { refuse } from '../../core/refuse'
import { needRoom } from '../../core/room'
import { addressesOf, filesInHtml } from '../files/addresses'
import { needPublisher } from '../merchants/standing'
import { readFirstForm } from './firstForm'
import { readForm } from './form'
import { freeCombinations } from '../materials/combinations'
import { publicationOf, setReleases } from './releases'
import { freezeBudget } from './taskFunds'
import { applicationsEnd, bins, newTaskNumber, taskById, type StoredTask, type WrittenTask } from './tasks'

type Sent = Record<string, unknown>

type Version = Pick<StoredTask, 'task_function_version'>

type Requirements = Pick<WrittenTask, keyof TaskRequirements> &
  Partial<Pick<StoredTask, 'task_requirements' | 'feedback_requirements'>>

/** The pictures of its texts, and what talents are given for it. */
function filesOf(task: Requirements) {
  const pictures = (steps: string) => (JSON.parse(steps || '[]') as FeedbackStep[]).map(({ src }) => src)
  const { attachments } = JSON.parse(task.promotion_requirements_content || '{}') as Partial<PromotionRequirements>
  return [
    ...pictures(task.task_requirements_content),
    ...pictures(task.feedback_requirements_content),
    ...filesInHtml(`${task.task_requirements} ${task.feedback_requirements}`),
    attachments,
  ].join()
}

/** Published work may hold files from elsewhere since a former version, and can be published again as it is. */
function needKnownFiles({ id }: Caller, task: Requirements) {
  const files = filesOf(task)
  const published = () =>
    db.all<StoredTask>('SELECT * FROM tasks WHERE merchant_id = ? AND release_time IS NOT NULL', id).map(filesOf)
  addressesOf(files, Infinity, files.includes('//') ? published().join() : '')
}

function read(caller: Caller, sent: Sent, version: Version, taskId?: string) {
  needPublisher(caller.id)
  const isFirst = isFirstVersion(version)
  const form = (isFirst ? readFirstForm : readForm)(caller, sent, taskId)
  needKnownFiles(caller, form)
  const { publication_type, releases } = publicationOf(sent, form.end_date, isFirst)
  const free = freeCombinations(form.material_library_id, form.platform, taskId)
  // Every publication needs as many combinations as it has seats.
  if (usesCombinations(form) && form.employed_num * releases.length > free) {
    refuse(
      `该商品只剩${free}个未使用的作品组合${exceptKept}，不够发布${releases.length}次。请先添加作品组合，或减少录用人数、发布次数。`,
    )
  }
  return { form: { ...form, publication_type } satisfies WrittenTask, releases }
}

/** Thousands of small ones would keep everybody waiting: the audit, and whoever asks while they end. */
const open = {
  of: 'merchant_id',
  where: `task_status NOT IN (${endedStates.join()})`,
  most: 500,
  full: '您有500项工作还没有结束，请先处理后再发布。',
}
const waiting = {
  of: 'merchant_id',
  // With a plus, so that they are looked for among the merchant's own, not among all that wait.
  where: `+task_status = ${states.audit}`,
  most: 100,
  full: '您有100项工作正在等待审核，请等审核完成后再提交。',
}

/** A new task goes to the audit, and its budget is set aside. */
export function submitNew(caller: Caller, sent: Sent, id = newId(), task_function_version = 1) {
  for (const limit of [waiting, open]) needRoom('tasks', limit, caller.id)
  const { form, releases } = read(caller, sent, { task_function_version })
  const awaiting = {
    task_function_version,
    task_number: newTaskNumber(),
    create_time: now(),
    task_status: states.audit,
  }
  db.insert('tasks', { id, merchant_id: caller.id, ...awaiting, ...form, due_time: applicationsEnd(form) })
  setReleases({ id, merchant_id: caller.id }, releases)
  freezeBudget(taskById(id))
  return id
}

/** For a task that people have worked on: they keep it as it was, with their seats, and new seats come with another one. */
export function submitAnother({ task_function_version, version }: StoredTask, sent: Sent, caller?: Caller) {
  submitNew(caller!, sent, undefined, task_function_version)
  return { version: version + 1 }
}

/** The same task with other words, another budget and a new audit. */
export function submitAgain(task: StoredTask, sent: Sent, caller?: Caller) {
  const { form, releases } = read(caller!, sent, task, task.id)
  const fresh = { version: task.version + 1, release_time: null, approval_time: null, review_remarks: '' }
  setReleases(task, releases)
  freezeBudget({ ...task, ...form, ...fresh })
  return { ...form, ...fresh, recycle_bin: bins.none, recycle_bin_time: null }
}
