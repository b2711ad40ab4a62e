import { paysByFigures, pricesInteractions, seatPay } from '../../../contract/tasks/budget'
import { takeStates as states, withMerchant } from '../../../contract/tasks/takes'
import { yuan } from '../../core/cents'
import { before, now, type Duration } from '../../core/clock'
import { db } from '../../core/database'
import { attempt } from '../../core/passing'
import { schema } from '../../core/schema'
import { isPlatforms } from '../goods/promotions'
import { callerById } from '../people/users'
import { isPlayed, letPlayedAct } from '../system/unplayed'
import { takeFigures } from './figures'
import { dueFor, settlementsOf } from './settlements'
import { takes } from './takeLife'
import type { Take } from './takes'
import { taskById, type StoredTask } from './tasks'
// Work whose time is over has ended before anybody answers.
import './taskTime'

/**
 * Newcomers begin with the work of sample merchants. Where nobody signs in to play them, they answer by themselves
 * after some days, so that applications and finished work don't wait for ever. What the samples began with stays.
 */
schema('sampleMerchants', [
  `CREATE TABLE sample_merchants (
    id TEXT PRIMARY KEY REFERENCES merchants (id) ON DELETE CASCADE,
    since TEXT NOT NULL
  ) STRICT, WITHOUT ROWID`,
])

/** Everybody who is a merchant now. */
export const letSamplesAnswer = () =>
  db.run(
    'INSERT INTO sample_merchants SELECT id, ? FROM merchants WHERE shown_name IS NOT NULL -- reads all: once, in a new database',
    now(),
  )

function pay(take: Take) {
  const task = taskById(take.task_id)
  const figures = paysByFigures(task) ? JSON.stringify(takeFigures(take)) : take.figures
  const cents = pricesInteractions(task) ? dueFor({ ...take, figures }) : seatPay(task)
  return { income: yuan(cents), settledBefore: settlementsOf(take.id).length }
}

/** The end of the work answers whoever still waits for a place. */
const endsByItself = ({ due_time }: StoredTask) => !!due_time && due_time <= now()

/** What a merchant of good will does; another try where the first is refused. */
export function answerTalent(take: Take) {
  const ask = (...[request, sent]: [Parameters<typeof takes.ask>[2], object?]) =>
    takes.ask(callerById(take.merchant_id)!, take.id, request, { ...sent })
  if (isPlatforms(take.task_id)) takes.pass(take.id, 'approve promotion')
  else if (take.status === states.underReview) ask('pass steps')
  else if (take.status === states.submitted) ask('settle', pay(take))
  else if (take.status === states.instalments && settlementsOf(take.id).length) ask('finish')
  else if (take.status === states.instalments) ask('settle more', pay(take))
  else if (endsByItself(taskById(take.task_id))) return
  else if (!attempt(() => ask('accept'))) ask('reject', { status_description: '名额已满，期待下次合作。' })
}

const patience: Duration = '5d'
const waiting = [states.applied, ...withMerchant].join()

letPlayedAct(() => {
  const late = db.all<Take>(
    `SELECT takes.* FROM sample_merchants CROSS JOIN takes ON merchant_id = sample_merchants.id
       WHERE status IN (${waiting}) AND coalesce(feedback_time, takes.create_time) BETWEEN since AND ?
         AND NOT ${isPlayed('merchant_id')}`,
    before(patience),
    before(patience),
  )
  for (const take of late) attempt(() => answerTalent(take))
})
