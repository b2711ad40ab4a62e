/*
 * Tells users how their payouts end and lets an operator bring that end about early. An arrival
 * reaches the handler given to whenPaidOut, which sends the news. A failure goes through giveBack,
 * which calls payoutFailed first and then words its message from the bill that call returns. Both
 * operator commands find their bill through lastOf.
 */
import { messageKinds } from '../../../contract/messages'
import { moneyStates } from '../../../contract/money'
import { yuan } from '../../core/cents'
import { db } from '../../core/database'
import { letTimePass, stopPayouts, whenPaidOut } from '../../core/ledger'
import { payoutArrived, payoutFailed, repaidInWords } from '../../core/movements'
import { isServedToOthers, operator } from '../../core/operator'
import { asTimePasses } from '../../core/passing'
import { refuse } from '../../core/refuse'
import { notifyUser } from '../messages/notifications'
import { whenDone } from '../messages/processingCards'
import { noPayouts } from '../people/bans'
import { needUser } from '../people/users'

/**
 * Takes the newest bill that is still being withdrawn, from either account. A payout that has
 * arrived or failed no longer matches the state, so repeating a command reaches the next older
 * payout or is refused.
 */
function lastOf(phone: unknown) {
  const user = needUser(phone)
  const bill = db.one<{ id: string }>(
    "SELECT id FROM bills WHERE account IN ('wallet', 'funds') AND owner_id = ? AND state = ? ORDER BY id DESC",
    user.id,
    moneyStates.withdrawing,
  )
  return bill?.id ?? refuse('No payout is on its way to this user.')
}

/**
 * Keyed by the account of the bill. The movement becomes the "about" of the failedPayout card, and
 * the rule for that card looks for a newer bill with the same movement, so both must match what
 * the bills store.
 */
const sources = {
  wallet: { where: '账户余额', page: 'cash-withdrawal-index', movement: 'withdraw' },
  funds: { where: '可用金额', page: 'fundTransferOut', movement: 'transfer out' },
} as const

/** Talents and partners live by it. To merchants the news is enough: a card would only say what they have expected. */
whenPaidOut(({ id, account, owner_id, money, tax, end_time }) =>
  notifyUser(owner_id, {
    kind: messageKinds.user,
    title: '提现已到账',
    content: `您申请的提现已经到账，实际到账${yuan(Math.abs(money) - tax)}元。`,
    door: ['看账单', account === 'wallet' ? 'billDetails' : 'merchantBillingDetails', { id }],
    time: end_time!,
    card: account === 'wallet' && { kind: 'payout', about: id },
  }),
)
asTimePasses((caller) => caller && letTimePass(caller.id))

/** They have asked for money again. */
whenDone(
  'failedPayout',
  ({ about: movement, task_start_time: since }, { id }) =>
    !!db.one('SELECT 1 FROM bills WHERE owner_id = ? AND movement = ? AND create_time > ?', id, movement, since),
)

/**
 * A payout's money is negative, hence Math.abs. The message names the whole sum: for 1000.00 with
 * 40.00 tax it says 1000.00, where the news of an arrival says 960.00. With canAskAgain false, the
 * noPayouts words replace the invitation, and neither door nor card is sent.
 */
function giveBack(billId: string, canAskAgain = true) {
  const back = payoutFailed(billId)
  const { account, owner_id, money } = back
  const { where, page, movement } = sources[account]
  const next = canAskAgain ? '，您可以重新申请。' : `。${noPayouts}`
  notifyUser(owner_id, {
    kind: messageKinds.user,
    title: '提现失败，已退回',
    content: `您申请提现的${yuan(Math.abs(money))}元未能到账，已全部退回${where}${repaidInWords(back)}${next}`,
    ...(canAskAgain ? { door: ['重新提现', page], card: { kind: 'failedPayout', about: movement } } : { card: false }),
  })
}

/** Where the app is served to others, nobody pays what was asked for before. */
export function giveBackPayouts() {
  // One transaction holds the stopping and all refunds, so an error midway leaves no payout
  // stopped without its money returned.
  if (isServedToOthers()) db.transaction(() => stopPayouts().forEach(({ id }) => giveBack(id, false)))
}

operator('POST payouts/PHONE/refuse', 'The bank or provider refuses the last payout to a user.', ({ PHONE }) =>
  giveBack(lastOf(PHONE)),
)
operator(
  'POST payouts/PHONE/pay',
  'The last payout to a user arrives now, without waiting for its time.',
  ({ PHONE }) => {
    payoutArrived(lastOf(PHONE))
  },
)
