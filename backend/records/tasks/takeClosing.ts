import { takeStates as states, unfinished } from '../../../contract/tasks/takes'
import { db } from '../../core/database'
import { refuse } from '../../core/refuse'
import { whenClosing } from '../people/closing'
import { takes } from './takeLife'
import { taken } from './takes'

/** Nobody leaves in the middle of work. What they have told merchants about themselves goes with them. */
whenClosing((caller) => {
  const { id } = caller
  const works = (side: 'user_id' | 'merchant_id') =>
    db.one(`SELECT 1 FROM takes WHERE ${side} = ? AND status IN (${unfinished.join()}) LIMIT 1`, id)
  if (works('user_id') || works('merchant_id')) refuse('您还有进行中的工作，请完成或取消后再注销。')
  // Nobody is left who could do the work.
  for (const take of taken.of(caller).all(`SELECT * FROM mine WHERE status = ${states.applied}`))
    takes.ask(caller, take.id, 'withdraw')
  for (const table of ['resumes', 'skill_labels']) db.run(`DELETE FROM ${table} WHERE user_id = ?`, id)
  db.run("DELETE FROM relations WHERE side IN ('talent', 'merchant') AND user_id = ?", id)
})
