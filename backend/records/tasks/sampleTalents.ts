import { isIn } from '../../../contract/states'
import { atWork, takeStates as states } from '../../../contract/tasks/takes'
import { taskStates } from '../../../contract/tasks/tasks'
import type { Caller } from '../../core/caller'
import { before, today, type Duration } from '../../core/clock'
import { db } from '../../core/database'
import { attempt } from '../../core/passing'
import { schema } from '../../core/schema'
import { callerById } from '../people/users'
import { letPlayedAct } from '../system/unplayed'
import { evaluateMerchant } from './evaluations'
import { stepsOf } from './handIn'
import { applyFor, takes } from './takeLife'
import type { Take } from './takes'
import { promotesGoods, taskById } from './tasks'

/**
 * New merchants find talents, as newcomers find work: sample talents apply by themselves for what others than the
 * sample merchants publish, do it once they are taken on, and thank whoever has paid them.
 */
schema('sampleTalents', [
  `CREATE TABLE sample_talents (
    id TEXT PRIMARY KEY REFERENCES users (id) ON DELETE CASCADE
  ) STRICT, WITHOUT ROWID`,
])

export const letSampleWork = (id: string) => db.insert('sample_talents', { id })

export const sampleTalents = () => db.all<{ id: string }>('SELECT id FROM sample_talents').map(({ id }) => id)

/** One a day, so that a merchant sees how applications come in. */
function applyForWork(talent: Caller) {
  const open = db.all<{ id: string }>(
    `SELECT id FROM tasks
     WHERE task_status = ${taskStates.approved} AND release_time <= ? AND end_date >= ?
       AND merchant_id NOT IN (SELECT id FROM sample_merchants)
       AND NOT ${promotesGoods}
       AND NOT EXISTS (SELECT 1 FROM takes JOIN sample_talents ON sample_talents.id = user_id
         WHERE task_id = tasks.id AND (user_id = ? OR create_time > ?))
     ORDER BY release_time DESC LIMIT 20`,
    before('6h'),
    today(),
    talent.id,
    before('1d'),
  )
  for (const { id } of open) attempt(() => applyFor(talent, id, true))
}

const answerOf = ({ feedbackType }: { feedbackType: number }) =>
  feedbackType === 1 ? '/files/upFiles/static/images/samples/storefront.png-original' : '已按要求完成，请查收。'

/** All steps are answered at once, by a picture or a sentence. */
export function handInSample(talent: Caller, take: Take) {
  const answers = stepsOf(take).map((step) => ({ feedbackVal: answerOf(step) }))
  const sent = { feedback_content_and_attachment: JSON.stringify(answers) }
  const whole = taskById(take.task_id).is_multiple_settlement ? 'hand in a part' : 'hand in'
  const ways = [whole, 'send steps'] as const
  ways.some((way) => attempt(() => takes.ask(talent, take.id, way, sent)))
}

/** Stars that nobody has touched are five. */
const thanks = [{ type: 1, typeInfo: '要求写得清楚，结算也很快。' }]

function goOn(talent: Caller, take: Take) {
  if (isIn(atWork, take.status)) handInSample(talent, take)
  else attempt(() => evaluateMerchant(takes.ask(talent, take.id, 'evaluate'), thanks))
}

const paid = [states.settled, states.merchantEvaluated]
const patience: Duration = '1d'

const theirTurn = ({ id }: Caller) =>
  db.all<Take>(
    `SELECT * FROM takes WHERE user_id = ? AND recycle_bin = 0 AND status IN (${[...atWork, ...paid].join()})
       AND max(accept_time, coalesce(feedback_time, ''), coalesce(settle_time, '')) <= ?
       AND merchant_id NOT IN (SELECT id FROM sample_merchants)`,
    id,
    before(patience),
  )

letPlayedAct(() => {
  for (const talent of sampleTalents().map((id) => callerById(id)!)) {
    applyForWork(talent)
    theirTurn(talent).forEach((take) => goOn(talent, take))
  }
})
