import { after, now } from '../core/clock'
import { db } from '../core/database'
import { attempt } from '../core/passing'
import { grant } from '../records/partners/activation'
import { joinEnterpriseWeChat } from '../records/partners/enterpriseWeChat'
import { lastMonth } from '../records/partners/months'
import { letAllAnswer } from '../records/system/unplayed'

/**
 * What a day of the platform's staff, of carriers and of HR brings to those who wait for them: each thing goes one step
 * on.
 */
export function workOfStaff() {
  letAllAnswer()
  const joining = db.all<{ staffId: string }>(
    'SELECT id AS staffId FROM enterprise_accounts WHERE entitled_from IS NULL -- reads all: for an operator',
  )
  for (const partner of joining) attempt(() => joinEnterpriseWeChat(partner))
  // HR keeps those who have met their last month.
  const ending = db.all<{ id: string; staffId: string }>(
    `SELECT users.id, staff_id AS staffId FROM partners JOIN users ON staff_id = partners.id
     WHERE end_time BETWEEN ? AND ? AND met_month = ? -- reads all: for an operator`,
    now(),
    after('3d'),
    lastMonth().month,
  )
  for (const user of ending) attempt(() => grant(user, (from) => after('30d', from)))
}

/** Of those whom an agent has served, most are satisfied. */
export function rateAgents(chance: () => number) {
  const served = db.all<{ id: string }>('SELECT DISTINCT agent_id AS id FROM services -- reads all: for an operator')
  for (const { id } of served) db.update('agents', id, { favorable_rate: Math.round(920 + chance() * 80) / 10 })
}
