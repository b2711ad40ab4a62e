import { roles } from '../../../contract/people/roles'
import { later } from '../../../contract/tasks/checks'
import { atWork } from '../../../contract/tasks/takes'
import {
  cancellableStates,
  daysInBin,
  publicationTypes,
  stopInstead,
  taskStates as states,
} from '../../../contract/tasks/tasks'
import type { Caller } from '../../core/caller'
import { yuan } from '../../core/cents'
import { after, now } from '../../core/clock'
import { db } from '../../core/database'
import { newId } from '../../core/ids'
import { life } from '../../core/life'
import { repaidInWords } from '../../core/movements'
import { needed } from '../../core/read'
import { refuse } from '../../core/refuse'
import { needVersion } from '../../core/sameVersion'
import { isPlatforms } from '../goods/promotions'
import { dayInWords, momentInWords, sentence } from '../messages/notifications'
import { barredUntil, needPublisher } from '../merchants/standing'
import { isSamePerson } from '../people/samePerson'
import { served } from '../people/service'
import { releasesOf, removeRelease, spreadLateReleases } from './releases'
import { submitAgain, submitAnother } from './submissions'
import { tellTalent } from './takeNotices'
import { dayIn, endApplications, until, type Take } from './takes'
import { refundBudget, shareBudget } from './taskFunds'
import { publishableInWords, tellAboutTask } from './taskNotices'
import {
  applicationsEnd,
  bins,
  canBeDeleted,
  findTask,
  isPublic,
  isRunning,
  liveTakes,
  newTaskNumber,
  type StoredTask,
} from './tasks'

type Sent = Record<string, unknown>

/** The agent decides about what they have read, and a merchant can submit anew while they read. */
const needRead = (task: StoredTask, sent: Sent) => needVersion(task, sent, '商家已修改该工作，请重新查看后再审核。')

/** Nobody could apply any more. */
const isTooLate = ({ end_date }: StoredTask, moment: string) => moment.slice(0, 10) > end_date

const published = { kind: 'published' }

function approve(task: StoredTask, sent: Sent, caller?: Caller) {
  needRead(task, sent)
  served(caller!, roles.taskAudit, task.id, task.merchant_id)
  spreadLateReleases(task.id)
  const barred = barredUntil(task.merchant_id) ?? ''
  const atOnce = task.publication_type === publicationTypes.atOnce && !barred
  const planned = nextPublication({ ...task, approval_time: now() })
  if (atOnce) tellAboutTask(task, '工作审核已通过', '已经发布，达人现在可以报名。', 'newTasksDetail', published)
  else if (planned && barred < applicationsEnd(task)) {
    const moment = planned < barred ? `${momentInWords(barred)}后` : momentInWords(planned)
    tellAboutTask(task, '工作审核已通过', `将在${moment}自动发布。`, 'toBePublishedNew', published)
  }
  // A standing card leads there until it is published.
  else tellAboutTask(task, '工作审核已通过', publishableInWords(task), 'toBePublishedNew', planned ? published : false)
  return { auditor_id: caller!.id, approval_time: now(), release_time: atOnce ? now() : null }
}

function reject(task: StoredTask, sent: Sent, caller?: Caller) {
  needRead(task, sent)
  const review_remarks = needed(sent.review_remarks, '请填写未通过原因。')
  served(caller!, roles.taskAudit, task.id, task.merchant_id)
  refundBudget(task)
  tellAboutTask(
    task,
    '工作审核未通过',
    `未通过审核，原因：${sentence(review_remarks)}修改后可以重新提交。`,
    'createPostTask',
  )
  return { auditor_id: caller!.id, approval_time: now(), review_remarks }
}

function refundInWords(task: StoredTask) {
  const back = refundBudget(task)
  return `冻结的金额已退回${back ? repaidInWords(back) : ''}`
}

/** Nobody has audited it while people could apply: its money waits for nothing. */
function missAudit(task: StoredTask) {
  tellAboutTask(
    task,
    '工作未能及时审核',
    `在报名截止前没有审核完成，很抱歉。${refundInWords(task)}，修改报名日期后可以重新提交。`,
    'createPostTask',
  )
  return { review_remarks: '报名日期已过，平台未能及时审核。请修改日期后重新提交。' }
}

/**
 * Each scheduled publication is a task of its own, with its seats and its share of the money. The record itself
 * is the last of them.
 */
function publish(task: StoredTask, moment: string) {
  const [release, another] = releasesOf(task.id)
  if (release) removeRelease(release)
  if (!another) return { release_time: moment }
  const copy = { ...task, id: newId(), task_number: newTaskNumber(), version: 1, pinned: 0, release_time: moment }
  db.insert('tasks', { ...copy, due_time: dueOf(copy) })
  shareBudget(task, copy)
}

function publishByHand(task: StoredTask) {
  needPublisher(task.merchant_id)
  if (isPublic(task)) refuse('工作已发布。')
  // Others that a ban has held up don't come along.
  spreadLateReleases(task.id)
  return publish(task, now())
}

/** The merchant has never published it, or was barred from it: its money waits for nothing. */
function missPublication(task: StoredTask) {
  tellAboutTask(
    task,
    '工作未及时发布',
    `到报名截止仍没有发布，${refundInWords(task)}。修改日期后可以重新发布。`,
    'toBePublishedNew',
  )
}

/** When the next scheduled publication happens: one that the audit has missed comes with the approval. */
export function nextPublication(task: StoredTask) {
  const [release] = releasesOf(task.id)
  if (!release || !task.approval_time) return null
  const moment = release.release_time > task.approval_time ? release.release_time : task.approval_time
  return isTooLate(task, moment) ? null : moment
}

function cancel(task: StoredTask) {
  if (liveTakes(task.id)) refuse(`${stopInstead}。`)
  finish(task)
}

const daysToEnd = 7
/** Work can have been given until a day many years from now. */
const mostDaysToEnd = 90

/** Nobody is left at work without an end, or the money of ended work would wait for them for good. */
export function endOpenWork({ id, work_end_date }: StoredTask) {
  const last = dayIn(mostDaysToEnd)
  const endless = db.all<Take>(
    `SELECT * FROM takes WHERE task_id = ? AND status IN (${atWork.join()}) AND coalesce(feedback_deadline, '9') > ?`,
    id,
    last,
  )
  const planned = later(work_end_date, dayIn(daysToEnd))
  for (const take of endless) {
    const day = take.feedback_deadline || planned > last ? last : planned
    db.update('takes', take.id, until(day))
    tellTalent(take, '工作即将结束', `已由商家终止，最晚${dayInWords(day)}提交，逾期不能再提交。`, 'to do')
  }
}

function stop(task: StoredTask) {
  if (!isPublic(task)) refuse('工作尚未发布。')
  endApplications(task.id)
  endOpenWork(task)
}

function finish(task: StoredTask) {
  const back = refundBudget(task)
  endApplications(task.id)
  return back
}

function finishInTime(task: StoredTask) {
  const back = finish(task)
  if (!back || isPlatforms(task.id)) return
  const gift = back.gift ? `，另有${yuan(back.gift)}元退回赠送金` : ''
  const told = `已结束，未使用的${yuan(back.available)}元已退回${repaidInWords(back)}${gift}。`
  tellAboutTask(task, '工作已结束', told, 'newTasksDetail', { kind: 'ended', about: task.id })
}

const merchant = ({ merchant_id, recycle_bin }: StoredTask, { id }: Caller) =>
  merchant_id === id && recycle_bin !== bins.gone

export const lives = life(
  {
    table: 'tasks',
    column: 'task_status',
    who: {
      merchant: (task: StoredTask, caller) => merchant(task, caller) && !isPlatforms(task.id),
      // Nobody decides about their own work.
      auditor: (task: StoredTask, { id, roles: held }) =>
        held.includes(roles.taskAudit) && !isSamePerson(task.merchant_id, id),
    },
  },
  [
    {
      from: [states.rejected, states.cancelled],
      request: 'submit',
      who: 'merchant',
      to: states.audit,
      does: submitAgain,
    },
    { from: states.rejected, request: 'submit another', who: 'merchant', to: states.rejected, does: submitAnother },
    { from: states.cancelled, request: 'submit another', who: 'merchant', to: states.cancelled, does: submitAnother },
    { from: states.audit, request: 'approve', who: 'auditor', to: states.approved, does: approve },
    { from: states.audit, request: 'reject', who: 'auditor', to: states.rejected, does: reject },
    { from: states.audit, request: 'miss audit', who: 'time', to: states.rejected, does: missAudit },
    { from: states.approved, request: 'publish', who: 'merchant', to: states.approved, does: publishByHand },
    {
      from: states.approved,
      request: 'publish',
      who: 'time',
      to: states.approved,
      does: (task) => publish(task, nextPublication(task)!),
    },
    { from: states.approved, request: 'miss publication', who: 'time', to: states.cancelled, does: missPublication },
    {
      from: cancellableStates,
      request: 'cancel',
      who: 'merchant',
      to: states.cancelled,
      does: cancel,
    },
    { from: states.approved, request: 'stop', who: 'merchant', to: states.stopped, does: stop },
    {
      from: [states.approved, states.stopped],
      request: 'finish',
      who: 'time',
      to: states.finished,
      does: finishInTime,
    },
  ],
)

function throwAway(task: StoredTask) {
  if (!canBeDeleted(task)) refuse('工作结束或撤销后才能删除。')
  return { recycle_bin_time: now() }
}

/** Whoever has worked on a task, and its bills, keep it: the bin is its merchant's only. */
export const binned = life({ table: 'tasks', column: 'recycle_bin', who: { merchant } }, [
  { from: bins.none, request: 'throw away', who: 'merchant', to: bins.bin, does: throwAway },
  { from: bins.bin, request: 'restore', who: 'merchant', to: bins.none, does: () => ({ recycle_bin_time: null }) },
  { from: bins.bin, request: 'delete', who: 'merchant', to: bins.gone },
  { from: bins.bin, request: 'delete', who: 'time', to: bins.gone },
])

/** The next moment at which time alone changes a task. */
function dueOf(task: StoredTask) {
  if (task.recycle_bin === bins.bin) return after(`${daysInBin}d`, task.recycle_bin_time!)
  if (task.task_status === states.audit) return applicationsEnd(task)
  if (task.task_status === states.stopped) return now()
  if (isRunning(task)) return task.is_multiple_settlement ? null : after('1d', task.work_end_date)
  return task.task_status === states.approved ? (nextPublication(task) ?? applicationsEnd(task)) : null
}

/** Works out anew when a task is due. Whatever may have been the last thing that kept it from ending calls it. */
export function planTask(id: string) {
  const task = findTask(id)
  if (task) db.update('tasks', id, { due_time: dueOf(task) })
}

type Request = Parameters<typeof lives.ask>[2]
type BinRequest = Parameters<typeof binned.ask>[2]

/** Takes the step that somebody asks for, and plans what follows by itself. */
export function askTask(caller: Caller, id: string, request: Request, sent: Sent = {}) {
  lives.ask(caller, id, request, sent)
  planTask(id)
}

export function askBin(caller: Caller, id: string, request: BinRequest) {
  binned.ask(caller, id, request)
  planTask(id)
}
