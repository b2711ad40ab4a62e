import { moneyStates } from '../../../contract/money'
import { db } from '../../core/database'
import { payoutArrived, payoutFailed } from '../../core/movements'
import { operator } from '../../core/operator'
import { text } from '../../core/read'
import { refuse } from '../../core/refuse'
import { userByPhone } from '../people/users'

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
