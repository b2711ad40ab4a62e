import { goodFrom } from '../../../contract/tasks/evaluations'
import { handedIn, takeStates as states } from '../../../contract/tasks/takes'
import { before, type Duration } from '../../core/clock'
import { db } from '../../core/database'
import { abandonedWork, stolenWork } from '../tasks/takes'

/** How long a merchant may look at finished work before it speaks against them. */
const patience: Duration = '7d'

const waits = `status IN (${handedIn.join()}) AND feedback_time <= ?`
// Only the merchant says why work has failed, unless the talent is to blame.
const dismissed = `status = ${states.failed} AND feedback_time IS NOT NULL AND status_description <> ''`
const isBlameless = `status = ${states.failed} AND status_description IN ('${abandonedWork}', '${stolenWork}')`
/** Much less than was promised is no pay, unless more is to come. Both are in cents. */
const isPaid = `coalesce(paid, 0) > 0
  AND (2 * paid >= promised OR coalesce(former_status, status) = ${states.instalments})`

/** How many of a hundred talents were content with a merchant, and were paid for what they had handed in. */
export const ratesOf = (merchantId: string) =>
  db.one<{ good: number | null; settled: number | null }>(
    `SELECT (SELECT round(100 * avg(stars >= ${goodFrom}), 2) FROM evaluations WHERE merchant_id = ?) AS good,
       (SELECT round(100 * avg(${isPaid}), 2) FROM (
           SELECT takes.*, round(100 * minimum_wage) AS promised,
             (SELECT sum(cents) FROM settlements WHERE take_id = takes.id) AS paid
           FROM takes JOIN tasks ON tasks.id = task_id
           WHERE takes.merchant_id = ? AND task_id NOT IN (SELECT task_id FROM promotion_terms))
         WHERE (paid IS NOT NULL OR ${waits} OR ${dismissed}) AND NOT (${isBlameless})
           AND NOT (paid IS 0 AND promised = 0)) AS settled`,
    merchantId,
    merchantId,
    before(patience),
  )!
