import type { Caller } from '../../core/caller'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { schema } from '../../core/schema'
import { fingerprint } from '../../core/secrets'
import { ban, bansOf } from './bans'
import { accountsThatGaveUp, comeBack, giveUp, whenBack } from './formerNumbers'
import { callerById, hasLeft, whenNumberChanges } from './users'

/**
 * Which accounts are one person's. A name and an identity number alone don't tell: others may know them, and whoever
 * has them would be fined, barred and taxed for what these do.
 */
schema('2026-12-24 16:20 samePerson', [
  { name: 'returns that only an identity number had told', run: forgetUnsureReturns },
])

function forgetUnsureReturns() {
  const returns = db.all<{ former_id: string; user_id: string; phone: string; seen: string | null }>(
    `SELECT former_id, user_id, phone, approved_number_print AS seen
     FROM returned JOIN users ON users.id = user_id LEFT JOIN merchants ON merchants.id = user_id -- reads all: once`,
  )
  for (const { former_id, user_id, phone, seen } of returns) {
    const known = db.one(
      `SELECT 1 FROM former_numbers WHERE user_id = ?
         AND (phone_mark IN (?, ?) OR phone_mark IN (SELECT phone_mark FROM former_numbers WHERE user_id = ?)) -- reads all: once`,
      former_id,
      fingerprint(phone),
      seen,
      user_id,
    )
    if (!known) db.run('DELETE FROM returned WHERE former_id = ? AND user_id = ?', former_id, user_id)
  }
}

type Account = Pick<Caller, 'id' | 'staffId'>

/** Where somebody's money goes, as far as they have shown that it's theirs: anybody can type a bank card. */
function payeesOf({ staffId }: Account) {
  const { wechat, alipay } = db.one<{ wechat: string | null; alipay: string | null }>(
    'SELECT wechat_openid AS wechat, alipay_openid AS alipay FROM staff WHERE id = ?',
    staffId,
  )!
  return [...(wechat ? [`wechat ${wechat}`] : []), ...(alipay ? [`alipay ${alipay}`] : [])].map(fingerprint)
}

/** Do it before any of them changes or goes, or nobody could be known again by them. */
export const giveUpPayees = (account: Account) => payeesOf(account).forEach((print) => giveUp(print, account.id))

export function changePayees(account: Account, change: () => void) {
  giveUpPayees(account)
  change()
  recognise(account.id)
}

/** The identity numbers that somebody has proven as a talent, and as a merchant whose card staff have seen. */
function numbersOf({ id, staffId }: Account) {
  const { proven, seen } = db.one<{ proven: string | null; seen: string | null }>(
    `SELECT (SELECT number_print FROM identities WHERE staff_id = ?) AS proven,
       (SELECT approved_number_print FROM merchants WHERE id = ?) AS seen`,
    staffId,
    id,
  )!
  return { proven, seen, all: [proven, seen].flatMap((print) => print || []) }
}

const accountsWithNumber = (print: string) => [
  ...accountsThatGaveUp(print),
  ...db
    .all<{ id: string }>(
      `SELECT users.id FROM identities JOIN users ON users.staff_id = identities.staff_id WHERE number_print = ?
       UNION SELECT id FROM merchants WHERE approved_number_print = ?`,
      print,
      print,
    )
    .map(({ id }) => id),
]

/** Every account with the same identity number, whoever stands behind it. */
export const othersWithNumber = (account: Account) =>
  numbersOf(account)
    .all.flatMap(accountsWithNumber)
    .filter((other) => other !== account.id)

/**
 * Looks whether somebody has been here before: they have the identity number of a closed account, and its phone or
 * payee too, or staff have seen the card both times.
 */
export function recognise(userId: string) {
  const account = callerById(userId)!
  const reached = [fingerprint(account.phone), ...payeesOf(account)].flatMap((print) => accountsThatGaveUp(print))
  const { seen } = numbersOf(account)
  // Only merchants give up an identity number.
  const merchants = seen ? accountsThatGaveUp(seen) : []
  const formers = [...othersWithNumber(account).filter((other) => reached.includes(other)), ...merchants]
  comeBack(userId, formers)
}
whenNumberChanges(({ id }) => recognise(id))

/**
 * The accounts behind which stands surely one person, this one among them and those that were closed too. Whoever shares
 * only a name and an identity number isn't meant: others may know these.
 */
export const accountsOfPerson = (userId: string) =>
  db
    .all<{ id: string }>(
      `WITH RECURSIVE person (id) AS (
         SELECT ? UNION SELECT former_id FROM returned JOIN person ON user_id = person.id
         UNION SELECT user_id FROM returned JOIN person ON former_id = person.id
       ) SELECT id FROM person`,
      userId,
    )
    .map(({ id }) => id)

/**
 * Those that answer for each other: whoever has taken over a number in the family isn't its former owner, once both have
 * proven who they are.
 */
export function accountsAnswering(userId: string) {
  const own = numbersOf(callerById(userId)!)
  return accountsOfPerson(userId).filter((id) => {
    const other = numbersOf(callerById(id)!)
    return !own.proven || !other.proven || own.all.some((print) => other.all.includes(print))
  })
}

/** A company's card is its legal person's, and doesn't tell whose the account is. */
const hasShownPapers = (id: string) =>
  !!numbersOf(callerById(id)!).proven || !!db.one('SELECT 1 FROM merchants WHERE id = ? AND shown_entry_type = 0', id)

/**
 * Who is meant by an account: itself while it is open, and later whoever has its identity number, or else has come back
 * as it. A phone number alone may have come to somebody else, who isn't meant once both have shown who they are.
 */
export function accountsNow(userId: string) {
  if (!hasLeft(userId)) return [userId]
  const open = accountsOfPerson(userId).filter((id) => !hasLeft(id))
  const alike = open.filter((id) => othersWithNumber(callerById(id)!).includes(userId))
  if (alike.length) return alike
  const returned = 'SELECT 1 FROM returned WHERE former_id = ? AND user_id = ?'
  return open.filter((id) => db.one(returned, userId, id) && !(hasShownPapers(userId) && hasShownPapers(id)))
}

/** Where somebody is barred: on each account that they still have, or on this one until they come back. */
export function accountsToBar(userId: string) {
  const open = accountsAnswering(userId).filter((id) => !hasLeft(id))
  return open.length ? open : [userId]
}

/** Accounts found to be one person's bear each other's bans. Those that staff have ended since don't come again. */
export function shareBans(userId: string) {
  const running = accountsAnswering(userId).flatMap((id) => bansOf(id, now()))
  for (const id of running.length ? accountsToBar(userId) : [])
    for (const { barred_from, ...details } of running) {
      const { start_time_sealing: start, end_time_sealing: end } = details
      const isKnown = bansOf(id, '').some(
        (one) =>
          one.barred_from === barred_from &&
          one.start_time_sealing === start &&
          (one.end_time_sealing >= end || one.end_time_sealing <= now()),
      )
      if (!isKnown) ban(id, barred_from, details)
    }
}
whenBack(shareBans)

/** For whoever must not decide about themselves. */
export const isSamePerson = (one: string, other: string) => one === other || accountsOfPerson(one).includes(other)

/** What nobody decides about themselves: whatever belongs to their accounts, or names an identity number of theirs. */
export const ownOf = (userId: string) =>
  accountsOfPerson(userId).flatMap((id) => [id, ...numbersOf(callerById(id)!).all])
/** Whether one of the columns names any of them, in a statement that gets their list as JSON. */
export const isAmong = (...columns: string[]) =>
  `EXISTS (SELECT 1 FROM json_each(?) WHERE value IN (${columns.join()}))`

/** The accounts whose pay the tax office gets under one number, this one among them. */
export const taxedWith = (account: Account) =>
  db
    .all<{ id: string }>(
      `SELECT ? AS id UNION SELECT users.id FROM identities AS own JOIN identities AS other ON other.number_print = own.number_print
       JOIN users ON users.staff_id = other.staff_id
       WHERE own.staff_id = ? AND users.id IN (SELECT value FROM json_each(?))`,
      account.id,
      account.staffId,
      JSON.stringify(accountsOfPerson(account.id)),
    )
    .map(({ id }) => id)
