import { whenDue } from '../../core/passing'
import { takes } from './takeLife'

/** What time alone does to work: the caller's own, and work for them. */
export const letTakesPass = whenDue('takes', { own: ['user_id = ?', 'merchant_id = ?'] }, ({ id }) =>
  takes.pass(id, 'run out'),
)
