import { moneyStates } from '../../../contract/money'
import { before, now } from '../../core/clock'
import { db } from '../../core/database'
import type { Bill } from '../../core/ledger'
import { payoutArrived, payoutFailed } from '../../core/movements'
import { operator } from '../../core/operator'
import { text } from '../../core/read'
import { refuse } from '../../core/refuse'
import { userByPhone } from '../people/users'

/** Two equal payouts to one place within a moment are one that was sent twice. */
export const sentJustNow = (account: 'wallet' | 'funds', owner: string, way: string, cents: number) =>
  db.one<Bill>(
    `SELECT * FROM bills
     WHERE account = ? AND owner_id = ? AND way = ? AND abs(money) = ? AND state = ? AND create_time BETWEEN ? AND ?
     ORDER BY id DESC`,
    account,
    owner,
    way,
    cents,
    moneyStates.withdrawing,
    before('2s'),
    now(),
  )

function lastOf(phone: unknown) {
  const user = userByPhone(text(phone)) ?? refuse('No user has this number.')
  const bill = db.one<{ id: string }>(
    "SELECT id FROM bills WHERE account IN ('wallet', 'funds') AND owner_id = ? AND state = ? ORDER BY id DESC",
    user.id,
    moneyStates.withdrawing,
  )
  return bill?.id ?? refuse('No payout is on its way to this user.')
}

operator('POST payouts/PHONE/refuse', 'The bank or provider refuses the last payout to a user.', ({ PHONE }) => {
  payoutFailed(lastOf(PHONE))
})
operator('POST payouts/PHONE/pay', 'The last payout to a user arrives now, without waiting for its time.', ({ PHONE }) => {
  payoutArrived(lastOf(PHONE))
})
