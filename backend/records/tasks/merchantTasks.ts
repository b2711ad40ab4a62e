/*
 * Answers the requests with which merchants submit, change, publish, stop, list and bin their
 * tasks. The endpoints that move a task on pass the name of the step, such as cancel or publish,
 * to askTask or askBin, some of them after checking that the page sent the version still in force.
 * Lists come from taskRows with a condition on bin and stage, single tasks from taskAnswer. On
 * loading, the module also registers the RWB table and a lookup of tasks for the merchant's bills.
 */
import { roles } from '../../../contract/people/roles'
import type { ApplicationRecord } from '../../../contract/forms/tables'
import { draftGone } from '../../../contract/tasks/drafts'
import { sentInBefore, underWayStages, waitingStages, type TaskStage } from '../../../contract/tasks/tasks'
import { yuan } from '../../core/cents'
import { answer, endpoint, refuse, refuseUnknown } from '../../core/endpoint'
import { needIntention } from '../../core/intentions'
import { holdings } from '../../core/ledger'
import { text, whole } from '../../core/read'
import { needSameVersion } from '../../core/sameVersion'
import { table } from '../forms/tables'
import { readAbout } from '../messages/notifications'
import { findTasksWith } from '../money/merchantBills'
import { deleteDraft } from './drafts'
import { longTexts } from './requirements'
import { submitNew } from './submissions'
import { taskAnswer, taskRows } from './taskAnswers'
import { askBin, askTask } from './taskLife'
import { bins, findTask, everHired, ownTasks, seatsTaken, taskById, taskNow } from './tasks'

const told = (message: string) => answer(null, { message })
const merchants = { for: roles.merchant } as const

// Both paths do the same; the number is the version that submitNew gets for the new task.
for (const [version, path] of [
  [1, 'POST /task/info/save'],
  [0, 'POST /task/info/add'],
] as const) {
  endpoint(path, { ...merchants, long: longTexts }, (caller, sent) => {
    needIntention(caller, sent)
    // A draft turns into one task only: when it can't be deleted any more, the request is refused
    // before anything is submitted.
    if (text(sent.draftsID) && !deleteDraft(caller, text(sent.draftsID))) refuse(draftGone)
    return submitNew(caller, sent, undefined, version)
  })
}
for (const path of ['POST /task/info/update', 'POST /task/info/edit'] as const) {
  endpoint(path, { ...merchants, long: longTexts }, (caller, sent) => {
    needIntention(caller, sent)
    // This has to come before askTask, which would otherwise apply changes made on a page that
    // shows an older state of the task.
    needSameVersion(taskById(text(sent.id)), sent, sentInBefore)
    // Once somebody has been hired, the change is asked for as another submission instead of
    // replacing the first.
    askTask(caller, text(sent.id), everHired(text(sent.id)) ? 'submit another' : 'submit', sent)
    // Unlike for a new task, it doesn't matter here whether there was a draft to delete.
    deleteDraft(caller, text(sent.draftsID))
    return text(sent.id)
  })
}

/** For its merchant, and for those who audit it. */
for (const path of ['POST /task/info/query', 'POST /task/find/info'] as const) {
  endpoint(path, { for: [roles.merchant, roles.taskAudit] }, (caller, sent) => {
    const task = taskNow(text(sent.id))
    // A task that its merchant has removed for good counts as not their own, so they get the same
    // refusal as for somebody else's. Those who audit can still open it.
    const own = task.merchant_id === caller.id && task.recycle_bin !== bins.gone
    if (!own && !caller.roles.includes(roles.taskAudit)) refuse('没有找到这项工作，请返回后重试。')
    // Someone who only audits the task leaves the merchant's notifications about it as they are.
    if (own) readAbout(caller, 'id', task.id)
    return taskAnswer(task)
  })
}

/** The first wizard reads a task from the generic tables, which hold no lists. */
table('RWB', {
  table: 'tasks',
  columns: ['task_title', 'task_status'],
  // This id is the caller's, while the one in read is the task's.
  owner: ({ id }) => ({ merchant_id: id }),
  read: ({ id }) =>
    Object.fromEntries(
      Object.entries(taskAnswer(taskNow(text(id)))).filter(([, value]) => !Array.isArray(value)),
    ) as ApplicationRecord,
})

endpoint('POST /task/cancel', merchants, (caller, sent) => {
  needSameVersion(taskById(text(sent.id)), sent, sentInBefore)
  askTask(caller, text(sent.id), 'cancel')
  return told('撤销成功')
})
endpoint('GET /merchant/tasks/publishTask', merchants, (caller, sent) => {
  needIntention(caller, sent)
  askTask(caller, text(sent.taskId), 'publish')
  return told('发布成功')
})
endpoint('GET /merchant/tasks/changeTaskStatusToStop', merchants, (caller, sent) => {
  askTask(caller, text(sent.taskId), 'stop')
  return told('工作已终止')
})

endpoint('GET /merchant/tasks/changeTaskTopStatus', merchants, (caller, sent) => {
  // Only 1 pins the task; other numbers unpin it.
  ownTasks.of(caller).change(sent.taskId, { pinned: whole(sent.topStatus) === 1 })
  return null
})

/**
 * The place in this list is the tabType that pages send: 0 for waiting, 1 for under way. Another
 * number finds no tab and is refused.
 */
const homeTabs = [waitingStages, underWayStages]
const visible = `recycle_bin = ${bins.none}`
/**
 * The stages are written into the SQL text itself, so only constants may be passed in, nothing
 * that a caller has sent.
 */
const inTab = (tab: readonly TaskStage[]) => `${visible} AND status IN (${tab.join(', ')})`

/**
 * Only the total is wanted, so the page is kept to one row.
 */
export const tasksWaiting = (merchantId: string) => taskRows(merchantId, { pageSize: 1 }, inTab(waitingStages)).total

endpoint('GET /merchant/tasks/findHomePageTaskList', merchants, ({ id }, sent) =>
  taskRows(id, sent, inTab(homeTabs[whole(sent.tabType)] ?? refuseUnknown())),
)
endpoint('GET /merchant/tasks/findMerchantTaskList', merchants, ({ id }, sent) => taskRows(id, sent, visible))

endpoint('POST /task/find/recycle/bin', merchants, ({ id }, sent) => taskRows(id, sent, `recycle_bin = ${bins.bin}`))
endpoint('POST /task/del/to/recycle/bin', merchants, (caller, sent) => {
  askBin(caller, text(sent.id), 'throw away')
  return told('已移入回收站')
})
endpoint('POST /task/recover/recycle/bin', merchants, (caller, sent) => {
  askBin(caller, text(sent.id), 'restore')
  return told('恢复成功')
})
// Here id may be several ids joined by commas, hence the longer limit. They are deleted in turn,
// and a refusal for one ends the loop before those after it.
endpoint('POST /task/del/recycle/bin', { ...merchants, long: { id: 5000 } }, (caller, sent) => {
  text(sent.id)
    .split(',')
    .forEach((id) => askBin(caller, id, 'delete'))
  return told('删除成功')
})

endpoint('POST /task/find/blance', merchants, ({ id }) => yuan(holdings('funds', id).available))

// A bill can outlive its task, so the lookup gives nothing when there is none.
findTasksWith((id) => {
  const task = findTask(id)
  if (!task) return
  const { task_status, task_title, task_number, salary_type, minimum_wage, maximum_salary, employed_num } = task
  const shown = {
    task_status,
    task_title,
    task_number,
    salary_type,
    minimum_wage,
    maximum_salary,
    // Its page shows it as the time of publication.
    create_time: task.release_time ?? task.create_time,
    employed_num,
  }
  // The seats are counted at each call, not kept with the task.
  return { ...shown, salary_unit_name: '次', adopt_num: seatsTaken(id) }
})
