import { entryStates } from '../../contract/merchants'
import { taskStates } from '../../contract/tasks/tasks'
import { before, after, now } from '../core/clock'
import { db } from '../core/database'
import { entries } from '../records/merchants/entry'
import { grant } from '../records/partners/activation'
import { joinEnterpriseWeChat } from '../records/partners/enterpriseWeChat'
import { lastMonth } from '../records/partners/months'
import { letAllAnswer } from '../records/system/unplayed'
import { askTask } from '../records/tasks/taskLife'
import { taskById } from '../records/tasks/tasks'
import { people } from './people'
import { callerOf } from './tasks'

const idsOf = (sql: string, ...values: string[]) =>
  db.all<{ id: string }>(`${sql} -- reads all: for an operator`, ...values).map(({ id }) => id)

/**
 * What a day of the platform's staff, of carriers and of HR brings to those who wait for them: each thing goes one step
 * on.
 */
export function workOfStaff(attempt: (act: () => unknown) => unknown) {
  const each = (ids: string[], act: (id: string) => unknown) => ids.forEach((id) => attempt(() => act(id)))
  const auditor = callerOf(people.agent)
  const yesterday = before('1d')

  const entry = `SELECT id FROM merchants WHERE state IN (${entryStates.applied}, ${entryStates.changed}) AND NOT is_fee_due`
  each(idsOf(`${entry} AND coalesce(payment_time, create_time) <= ?`, yesterday), (id) =>
    entries.ask(auditor, id, 'approve'),
  )
  each(idsOf(`SELECT id FROM tasks WHERE task_status = ${taskStates.audit} AND create_time <= ?`, yesterday), (id) =>
    askTask(auditor, id, 'approve', { version: taskById(id).version }),
  )

  letAllAnswer()
  each(idsOf('SELECT id FROM enterprise_accounts WHERE entitled_from IS NULL'), (staffId) =>
    joinEnterpriseWeChat({ staffId }),
  )
  // HR keeps those who have met their last month.
  const ending = db.all<{ id: string; staffId: string }>(
    `SELECT users.id, staff_id AS staffId FROM partners JOIN users ON staff_id = partners.id
     WHERE end_time BETWEEN ? AND ? AND met_month = ? -- reads all: for an operator`,
    ...[now(), after('3d'), lastMonth().month],
  )
  for (const user of ending) attempt(() => grant(user, '30d'))
}

/** Of those whom an agent has served, most are satisfied. */
export function rateAgents(chance: () => number) {
  for (const id of idsOf('SELECT DISTINCT agent_id AS id FROM services'))
    db.update('agents', id, { favorable_rate: Math.round(920 + chance() * 80) / 10 })
}
