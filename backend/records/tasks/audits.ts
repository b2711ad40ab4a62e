import { entryStates } from '../../../contract/merchants'
import { roles } from '../../../contract/people/roles'
import type { AuditedEntry, AuditedTask } from '../../../contract/tasks/audits'
import { taskStates as states } from '../../../contract/tasks/tasks'
import type { Caller } from '../../core/caller'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { containing, page, text, whole } from '../../core/read'
import { dictText } from '../system/dictionaries'
import { askTask } from './taskLife'

/** The queues of those who decide what goes live. Whoever hasn't the role finds nothing there. */

/** Nobody audits their own work. */
const waitingFor = `FROM tasks JOIN merchants ON merchants.id = merchant_id WHERE task_status = ${states.audit} AND merchant_id <> ?`

export const tasksToAudit = ({ id, roles: held }: Caller) =>
  held.includes(roles.taskAudit) ? db.one<{ count: number }>(`SELECT count(*) AS count ${waitingFor}`, id)!.count : 0

const taskColumns = `tasks.id, task_function_version, task_status, task_type, task_title, task_number,
  shown_name AS merchant_name, tasks.create_time AS createTimeHmS, approval_time`
const matching = "? IN (task_title, task_number) OR task_title LIKE ? ESCAPE '\\' OR shown_name LIKE ? ESCAPE '\\'"

const nothing = { records: [], total: 0, pages: 0, current: 1, size: 0 }

endpoint('POST /customer/service/task/list', { for: 'user' }, ({ id, roles: held }, sent) => {
  if (!held.includes(roles.taskAudit)) return nothing
  const decided = `SELECT ${taskColumns} FROM tasks JOIN merchants ON merchants.id = merchant_id WHERE auditor_id = ?`
  const waiting = `SELECT ${taskColumns} ${waitingFor}`
  const listed = text(sent.state) === '0' ? [waiting] : [waiting, decided]
  const found = page<AuditedTask & { task_type: number }>(
    sent,
    `SELECT * FROM (${listed.join(' UNION ')}) WHERE ${matching.replaceAll('shown_name', 'merchant_name')} ORDER BY task_status > 0, approval_time DESC, id`,
    ...listed.map(() => id),
    text(sent.search),
    containing(sent.search),
    containing(sent.search),
  )
  return {
    ...found,
    records: found.records.map(({ task_type, ...task }) => ({
      ...task,
      task_type_name: dictText('dict_jfrw_task_type', task_type),
    })),
  }
})

const decisions: Partial<Record<number, 'approve' | 'reject'>> = {
  [states.approved]: 'approve',
  [states.rejected]: 'reject',
}

endpoint('POST /customer/service/task/check', { for: roles.taskAudit }, (caller, sent) => {
  askTask(caller, text(sent.id), decisions[whole(sent.task_status)] ?? refuse('请选择审核结果。'), sent)
  return null
})

endpoint('POST /customer/service/enter/list', { for: 'user' }, ({ id, roles: held }, sent) => {
  if (!held.includes(roles.entryAudit)) return nothing
  const { applied, changed, rejected, approved } = entryStates
  const wanted = text(sent.state) === '0' ? [applied, changed] : [applied, changed, rejected, approved]
  return page<AuditedEntry>(
    sent,
    `SELECT id, entry_type, state, name, linkman, contact_number, company_address,
       coalesce(payment_time, create_time) AS payment_time
     FROM merchants
     WHERE state IN (${wanted.join(', ')}) AND is_fee_due = 0 AND id <> ?
       AND (name LIKE ? ESCAPE '\\' OR linkman LIKE ? ESCAPE '\\' OR contact_number = ?)
     ORDER BY state IN (${applied}, ${changed}) DESC, create_time DESC`,
    id,
    containing(sent.search),
    containing(sent.search),
    text(sent.search),
  )
})
