import type { Caller } from '../../core/caller'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { operator } from '../../core/operator'
import { whole } from '../../core/read'
import { refuse } from '../../core/refuse'
import { schema } from '../../core/schema'
import { isBoss } from '../boss/teams'
import { needUser } from '../people/users'

/**
 * What the platform grants a user who works with influencers. Everybody may look around; joining influencers from the
 * square and sending samples needs a grant. BOSS members have one for as long as their membership runs.
 */
schema('distributionAgents', [
  `CREATE TABLE distribution_agents (
    user_id TEXT PRIMARY KEY REFERENCES users (id) ON DELETE CASCADE,
    joins_a_day INTEGER NOT NULL DEFAULT 0 CHECK (joins_a_day >= 0)
  ) STRICT`,
])

type User = Pick<Caller, 'id' | 'staffId'>

const granted = (id: string) =>
  db.one<{ joins_a_day: number }>('SELECT joins_a_day FROM distribution_agents WHERE user_id = ?', id)?.joins_a_day
const joinsOfMembers = 5

export const joinsADay = ({ id }: Pick<User, 'id'>) => granted(id) || (isBoss(id) ? joinsOfMembers : 0)
export const isAgent = ({ id }: Pick<User, 'id'>) => granted(id) !== undefined || isBoss(id)

endpoint('GET /distribution/getNum', { for: 'user' }, joinsADay)

const count = 'free_work_sample_sending_frequency'

/** Each sample costs one, until it comes to nothing or has served its work. */
export function useSample({ staffId }: User, samples = 1) {
  const sql = `UPDATE staff SET ${count} = ${count} - ? WHERE id = ? AND ${count} >= ?`
  if (!db.run(sql, samples, staffId, samples)) refuse('您的寄样次数不足')
}
export const samplesOf = ({ staffId }: User) =>
  db.one<{ left: number }>(`SELECT ${count} AS left FROM staff WHERE id = ?`, staffId)!.left
export const giveSamples = (userId: string, samples = 1) =>
  void db.run(
    `UPDATE staff SET ${count} = ${count} + ? WHERE id = (SELECT staff_id FROM users WHERE id = ?)`,
    samples,
    userId,
  )

export function grantDistribution(userId: string, joins: number, samples: number) {
  db.run(
    'INSERT INTO distribution_agents VALUES (?, ?) ON CONFLICT DO UPDATE SET joins_a_day = excluded.joins_a_day',
    userId,
    joins,
  )
  giveSamples(userId, samples)
}

operator(
  'POST influencers/agents/PHONE',
  'Lets a user join so many influencers a day from now on, and gives them so many samples more: {"joins": 5, "samples": 3}.',
  (sent) => {
    const { id } = needUser(sent.PHONE)
    const [joins, samples] = [whole(sent.joins, granted(id) ?? 0), whole(sent.samples)]
    if (joins < 0 || samples < 0) refuse('Both are whole numbers from 0.')
    grantDistribution(id, joins, samples)
  },
)
