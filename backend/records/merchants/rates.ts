import { goodFrom } from '../../../contract/tasks/evaluations'
import { handedIn, takeStates as states } from '../../../contract/tasks/takes'
import { before, type Duration } from '../../core/clock'
import { db } from '../../core/database'
import { hasBeenPaid } from '../tasks/takes'

/** How long a merchant may look at finished work before it speaks against them. */
const patience: Duration = '7d'

const waits = `status IN (${handedIn.join()}) AND feedback_time <= ?`
// Only the merchant says why work has failed.
const dismissed = `status = ${states.failed} AND feedback_time IS NOT NULL AND status_description <> ''`

/** How many of a hundred talents were content with a merchant, and were paid for what they had handed in. */
export const ratesOf = (merchantId: string) =>
  db.one<{ good: number | null; settled: number | null }>(
    `SELECT (SELECT round(100 * avg(stars >= ${goodFrom}), 2) FROM evaluations WHERE merchant_id = ?) AS good,
       (SELECT round(100 * avg(${hasBeenPaid}), 2) FROM takes WHERE merchant_id = ? AND (${hasBeenPaid} OR ${waits} OR ${dismissed})
         AND task_id NOT IN (SELECT task_id FROM promotion_terms)) AS settled`,
    merchantId,
    merchantId,
    before(patience),
  )!
