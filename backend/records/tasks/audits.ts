import { entryStates } from '../../../contract/merchants'
import { searchedPerson } from '../../../contract/numbers'
import type { AgentRole } from '../../../contract/people/agents'
import { roles } from '../../../contract/people/roles'
import { reasonLimits } from '../../../contract/reasons'
import type { AuditedEntry, AuditedTask } from '../../../contract/tasks/audits'
import { taskStates as states } from '../../../contract/tasks/tasks'
import type { Caller } from '../../core/caller'
import { after } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { containing, page, pageOf, text, whole } from '../../core/read'
import { isToAudit, phoneToCall } from '../merchants/merchants'
import { isAmong, ownOf } from '../people/samePerson'
import { isShared, needAuditor, shareOf, wasServed } from '../people/service'
import { isMemberNow } from '../people/staff'
import { dictText } from '../system/dictionaries'
import { askTask } from './taskLife'
import { findTask } from './tasks'

/** The queues of those who decide what goes live. Whoever hasn't the role finds nothing there. */

const tasksWaiting = 'tasks INDEXED BY tasks_to_audit'

const isDecided = `task_status <> ${states.audit}`

/** Nobody audits their own work. */
const isFor = `task_status = ${states.audit} AND NOT ${isAmong('merchant_id')} AND ${isShared('merchant_id')}`
const own = ({ id }: Caller) => JSON.stringify(ownOf(id))

export const tasksToAudit = (caller: Caller) =>
  caller.roles.includes(roles.taskAudit)
    ? db.one<{ count: number }>(
        `SELECT count(*) AS count FROM ${tasksWaiting} WHERE ${isFor}`,
        own(caller),
        shareOf(caller, roles.taskAudit),
      )!.count
    : 0

/** Until when work has to be audited that nobody could apply for any more afterwards. */
const lastDayToHurry = () => after('1d').slice(0, 10)

/**
 * Each merchant's first work is audited before anybody's second, or one of them makes all others wait. Among these comes
 * first what would miss its applications, then members' work. The turns stand in the order, so that nobody has to find
 * them to count the work.
 */
const auditOrder = () => `ORDER BY ${isDecided}, iif(${isDecided}, 0, row_number() OVER (
    PARTITION BY merchant_id, ${isDecided} ORDER BY end_date <= '${lastDayToHurry()}' DESC, tasks.id
  )), iif(${isDecided}, 0, hurries * 2 + isMember) DESC, approval_time DESC, tasks.id`
const matching =
  "(? IN ('', task_title, task_number) OR task_title LIKE ? ESCAPE '\\' OR shown_name LIKE ? ESCAPE '\\')"

endpoint('POST /customer/service/task/list', { for: 'user' }, (caller, sent) => {
  if (!caller.roles.includes(roles.taskAudit)) return pageOf(sent, [])
  const isOpenOnly = text(sent.state) === '0'
  const mine = `tasks.id IN (SELECT id FROM ${tasksWaiting} WHERE ${isFor} UNION SELECT id FROM tasks WHERE auditor_id = ?)`
  const found = page<AuditedTask & { task_type: number; isMember: number; hurries: number }>(
    sent,
    `SELECT tasks.id, task_function_version, task_status, task_type, task_title, task_number,
       shown_name AS merchant_name, tasks.create_time AS createTimeHmS, approval_time,
       ${isMemberNow('merchants')} AS isMember, end_date <= '${lastDayToHurry()}' AS hurries
     FROM ${isOpenOnly ? tasksWaiting : 'tasks'} JOIN merchants ON merchants.id = merchant_id
     WHERE ${isOpenOnly ? isFor : mine} AND ${matching} ${auditOrder()}`,
    own(caller),
    shareOf(caller, roles.taskAudit),
    ...(isOpenOnly ? [] : [caller.id]),
    text(sent.search),
    containing(sent.search),
    containing(sent.search),
  )
  return {
    ...found,
    records: found.records.map(({ task_type, isMember: _preferred, hurries: _urgent, ...task }) => ({
      ...task,
      task_type_name: dictText('dict_jfrw_task_type', task_type),
    })),
  }
})

const decisions: Partial<Record<number, 'approve' | 'reject'>> = {
  [states.approved]: 'approve',
  [states.rejected]: 'reject',
}

endpoint('POST /customer/service/task/check', { for: roles.taskAudit, long: reasonLimits }, (caller, sent) => {
  const id = text(sent.id)
  needAuditor(caller, roles.taskAudit, findTask(id)?.merchant_id)
  askTask(caller, id, decisions[whole(sent.task_status)] ?? refuse('请选择审核结果。'), sent)
  return null
})

/** The number that an applicant has typed counts, though nobody has looked at it yet. */
const applicant = ['merchants.id', 'id_number_print']
const isTheirs = isAmong(...applicant)

export const merchantsToAudit = (caller: Caller) =>
  caller.roles.includes(roles.entryAudit)
    ? db.one<{ count: number }>(
        `SELECT count(*) AS count FROM merchants WHERE ${isToAudit} AND NOT ${isTheirs} AND ${isShared(...applicant)}`,
        own(caller),
        shareOf(caller, roles.entryAudit),
      )!.count
    : 0

endpoint('POST /customer/service/enter/list', { for: 'user' }, (caller, sent) => {
  if (!caller.roles.includes(roles.entryAudit)) return pageOf(sent, [])
  const isOpenOnly = text(sent.state) === '0'
  const decided = `+state IN (${entryStates.rejected}, ${entryStates.approved}) AND ${wasServed('merchants.id', roles.entryAudit)}`
  return page<AuditedEntry>(
    sent,
    `SELECT id, entry_type, state, name, linkman, ${phoneToCall} AS contact_number, company_address,
       coalesce(payment_time, create_time) AS payment_time
     FROM merchants
     WHERE (${isToAudit} AND ${isShared(...applicant)} ${isOpenOnly ? '' : `OR ${decided}`})
       AND NOT ${isTheirs} AND (name LIKE ? ESCAPE '\\' OR linkman LIKE ? ESCAPE '\\' OR company_name LIKE ? ESCAPE '\\'
         OR merchant_nickname LIKE ? ESCAPE '\\' OR ${phoneToCall} = ?)
     ORDER BY ${isToAudit} DESC, iif(${isToAudit}, coalesce(payment_time, create_time), '~'), create_time DESC`,
    shareOf(caller, roles.entryAudit),
    ...(isOpenOnly ? [] : [caller.id]),
    own(caller),
    ...Array<string>(4).fill(containing(sent.search)),
    searchedPerson(text(sent.search)),
  )
})

/** The first of those that nobody can apply for any more from the day after tomorrow on. */
export const taskToHurry = (caller: Caller) =>
  db.one<{ task_title: string; end_date: string }>(
    `SELECT task_title, end_date FROM ${tasksWaiting}
     WHERE task_status = ${states.audit} AND NOT ${isAmong('merchant_id')} AND end_date <= ? ORDER BY end_date LIMIT 1`,
    own(caller),
    lastDayToHurry(),
  )

/** Since when the oldest one waits for an agent with the role. */
export function auditsWaitSince(role: AgentRole) {
  const waiting: Partial<Record<AgentRole, string>> = {
    [roles.taskAudit]: `${tasksWaiting} WHERE task_status = ${states.audit}`,
    [roles.entryAudit]: `merchants WHERE ${isToAudit}`,
  }
  if (!waiting[role]) return null
  return db.one<{ since: string | null }>(`SELECT min(create_time) AS since FROM ${waiting[role]}`)!.since
}
