/*
 * Turns an operator's command into a task that promotes goods and is open at once. The command
 * reads the sent values, keeps them within bounds and refuses what it cannot find;
 * publishPromotion then writes two rows under one id, the task itself and its terms with the
 * prices in cents. The task is planned last, when both rows are there.
 */
import { promotionKinds as kinds } from '../../../contract/goods/promotion'
import { taskStates, taskTypes } from '../../../contract/tasks/tasks'
import { centsOf } from '../../core/cents'
import { after, now, today, type Duration } from '../../core/clock'
import { db } from '../../core/database'
import { newId } from '../../core/ids'
import { operator } from '../../core/operator'
import { needed, text, whole } from '../../core/read'
import { refuse } from '../../core/refuse'
import { merchantRow } from '../merchants/merchants'
import { userByPhone } from '../people/users'
import { planTask } from '../tasks/taskLife'
import { newTaskNumber } from '../tasks/tasks'
import { mallGoods } from './mall'
import type { StoredTerms } from './promotions'

interface Promotion extends Omit<StoredTerms, 'task_id'> {
  id?: string
  merchant_id: string
  kind: string
  title: string
  seats: number
  lasts: Duration
}

/** Work that promotes goods has no audit and no budget: the platform publishes it, and pays for it. */
export function publishPromotion({ id = newId(), merchant_id, kind, title, seats, lasts, ...terms }: Promotion) {
  // Cut to the day: of "2027-04-07 00:10:00" the first ten characters remain, "2027-04-07".
  const last = after(lasts).slice(0, 10)
  // This row has to come first, since promotion_terms refers to it by task_id.
  db.insert('tasks', {
    id,
    merchant_id,
    task_number: newTaskNumber(),
    create_time: now(),
    approval_time: now(),
    release_time: now(),
    task_status: taskStates.approved,
    total: 0,
    task_type: taskTypes.promotion,
    task_classification: kind,
    task_title: title,
    overview: terms.feedback_requirements,
    employed_num: seats,
    is_register_review: 1,
    start_date: today(),
    end_date: last,
    work_start_date: today(),
    work_end_date: last,
  })
  // Whatever the signature does not name ends up in `terms` and is written as a column, so a new
  // field of Promotion needs either a column here or a name of its own above.
  db.insert('promotion_terms', { task_id: id, ...terms })
  planTask(id)
  return id
}

operator(
  'POST promotion',
  'Publishes work that promotes goods: {"phone": "of the merchant who stands for it", "kind": 1, "product": "id", "title": "…", "requirements": "…", "seats": 20, "price": "20.00", "newUserPrice": "30.00", "ratio": 100, "reward": "0", "days": 30}.',
  (sent) => {
    const merchant =
      merchantRow(userByPhone(text(sent.phone))?.id ?? '') ?? refuse('This number belongs to no merchant.')
    // Numbers out of range are moved to the nearest bound instead of refused: 0 seats become 1, a
    // ratio of 1500 becomes 1000. Without a price for newcomers the usual one counts for them too.
    const id = publishPromotion({
      merchant_id: merchant.id,
      kind: Object.values(kinds).find((kind) => kind === text(sent.kind)) ?? refuse('Give the "kind": 1, 2 or 3.'),
      product_id: mallGoods(text(sent.product))?.id ?? refuse('No such "product".'),
      title: needed(sent.title, 'Give the "title".'),
      feedback_requirements: needed(sent.requirements, 'Give the "requirements".'),
      seats: Math.max(whole(sent.seats, 20), 1),
      quoted_cents: centsOf(sent.price),
      new_user_cents: centsOf(sent.newUserPrice ?? sent.price),
      reward_cents: centsOf(sent.reward ?? '0'),
      sales_commission_ratio: Math.min(Math.max(whole(sent.ratio), 0), 1000),
      lasts: `${Math.max(whole(sent.days, 30), 1)}d`,
    })
    return { id }
  },
)
