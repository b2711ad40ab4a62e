import { pricesInteractions } from '../../../contract/tasks/budget'
import { takeStates as states, unfinished, withMerchant } from '../../../contract/tasks/takes'
import { taskStates } from '../../../contract/tasks/tasks'
import type { Caller } from '../../core/caller'
import { before } from '../../core/clock'
import { db } from '../../core/database'
import { refuse } from '../../core/refuse'
import { schema } from '../../core/schema'
import { mayGiveUp, whenClosing } from '../people/closing'
import { dueFor, settlementsOf } from './settlements'
import { takes } from './takeLife'
import { patience, taken, type Take } from './takes'
import { askTask } from './taskLife'
import { promotesGoods, taskById } from './tasks'

/** Work of which the merchant has taken no notice for long. Goods are promoted for the platform, which does. */
const neglected = ({ id }: Caller) =>
  db.all<Take>(
    `SELECT takes.* FROM takes JOIN tasks ON tasks.id = task_id
     WHERE user_id = ? AND status IN (${withMerchant.join()}) AND feedback_time <= ? AND NOT ${promotesGoods}`,
    id,
    before(patience),
  )

/** Open work that was paid may be at rest. */
function owedFor(take: Take) {
  const task = taskById(take.task_id)
  return settlementsOf(take.id).length && !pricesInteractions(task) ? 0 : dueFor(take, task)
}

mayGiveUp({
  name: '商家还没有结算的酬劳',
  cents(caller) {
    const works = neglected(caller)
    return works.length ? works.reduce((sum, take) => sum + owedFor(take), 0) : undefined
  },
  giveUp: (caller) => neglected(caller).forEach(({ id }) => takes.ask(caller, id, 'give up')),
})

// Accounts used to close without the work that was open to applications.
schema('2026-12-24 17:34 workOfNobody', [
  `UPDATE tasks SET task_status = 31, due_time = release_time
   WHERE task_status = 20 AND release_time IS NOT NULL AND task_classification NOT IN ('1', '2', '3')
     AND merchant_id IN (SELECT id FROM users WHERE phone LIKE '已注销%')`,
])

/** Nobody leaves in the middle of work. What they have told merchants about themselves goes with them. */
whenClosing((caller) => {
  const { id } = caller
  const works = (side: 'user_id' | 'merchant_id') =>
    db.one(`SELECT 1 FROM takes WHERE ${side} = ? AND status IN (${unfinished.join()}) LIMIT 1`, id)
  if (works('user_id') || works('merchant_id'))
    refuse('您还有进行中的工作，工作结束后才能注销。可以取消报名或终止的，请先取消或终止。')
  // Nobody is left who could take anybody on. Open work would wait for ever, also when it has used up its money.
  const running = db.all<{ id: string }>(
    `SELECT id FROM tasks
     WHERE merchant_id = ? AND task_status = ${taskStates.approved} AND release_time IS NOT NULL AND NOT ${promotesGoods}`,
    id,
  )
  for (const task of running) askTask(caller, task.id, 'stop')
  // Nor anybody who could do the work.
  for (const take of taken.of(caller).all(`SELECT * FROM mine WHERE status = ${states.applied}`))
    takes.ask(caller, take.id, 'withdraw')
  for (const table of ['resumes', 'deliveries', 'skill_labels']) db.run(`DELETE FROM ${table} WHERE user_id = ?`, id)
  db.run("DELETE FROM relations WHERE side IN ('talent', 'merchant') AND user_id = ?", id)
})
