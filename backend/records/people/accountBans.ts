/*
 * Lets operations staff look up users and merchants, each shown with the ban that stands against
 * them, and set or lift two separate bars: 'signing in' for users and 'publishing' for merchants.
 * Both edit endpoints go through `change`, which refuses bad input before it writes and then
 * either frees the accounts or bans them. One request can reach several accounts: a ban goes to
 * all that accountsToBar gives, a release to all that accountsAnswering gives. What was done is
 * noted per account, and only bars on publishing are also told to the user.
 */
import { messageKinds } from '../../../contract/messages'
import { searchedPerson } from '../../../contract/numbers'
import { longestBanReason, mostFound, type MerchantAccount, type UserAccount } from '../../../contract/people/bans'
import { roles } from '../../../contract/people/roles'
import type { Caller } from '../../core/caller'
import { isDay, today } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { containing, needed, text, whole } from '../../core/read'
import { phoneToCall } from '../merchants/merchants'
import { daysInWords, notifyUser, sentence } from '../messages/notifications'
import { ban, banOf, unban, type BarredFrom } from './bans'
import { accountsAnswering, accountsToBar, isSamePerson } from './samePerson'
import { noteAct } from './staffActs'
import { isStillThere, rolesOf } from './users'

/** How the operations staff find accounts, ban them and let them in again. */

const noBan = {
  start_time_sealing: null,
  end_time_sealing: null,
  reason_for_suspension: null,
  sealing_operation_name: null,
  sealing_operation_time: null,
}

/**
 * Spreads the found ban over the empty fields of noBan, so a row without a ban has the same keys,
 * all null, and state 0.
 */
function standing(id: string, from: BarredFrom) {
  const found = banOf(id, from)
  return { ...noBan, ...found, state: found ? (1 as const) : (0 as const) }
}

/** Whoever reads through all numbers wants more than to find somebody. */
const searching = { for: roles.operations, most: 20 } as const

endpoint('POST /operation/user/search', searching, (_caller, sent) => {
  // The pattern from `containing` belongs with the ESCAPE clauses of the query. It is bound once
  // for each LIKE, so another column to search needs another argument.
  const wanted = containing(searchedPerson(text(sent.search)))
  return db
    .all<Pick<UserAccount, 'id' | 'name' | 'phone' | 'job_date'>>(
      `SELECT id, realname AS name, phone, create_time AS job_date
       FROM users -- reads all: staff know any part of a name or number
       WHERE (realname LIKE ? ESCAPE '\\' OR phone LIKE ? ESCAPE '\\') AND ${isStillThere()} ORDER BY id DESC LIMIT ?`,
      wanted,
      wanted,
      mostFound,
    )
    .map((user) => ({ ...user, ...standing(user.id, 'signing in') }))
})

endpoint('POST /operation/merchant/search', searching, (_caller, sent) => {
  const wanted = containing(searchedPerson(text(sent.search)))
  // The row type leaves out the ban's fields and state, which no column here supplies: `standing`
  // adds them below, for the bar on publishing.
  return db
    .all<Omit<MerchantAccount, keyof typeof noBan | 'state'>>(
      `SELECT merchants.id, shown_name AS name, entry_type, ${phoneToCall} AS contact_number, users.create_time AS create_date,
         merchants.create_time AS job_date, company_name, company_address
       FROM merchants JOIN users ON users.id = merchants.id -- reads all: staff know any part of a name or number
       WHERE shown_name IS NOT NULL AND ${isStillThere('users.phone')}
         AND (shown_name LIKE ? ESCAPE '\\' OR company_name LIKE ? ESCAPE '\\'
           OR ${phoneToCall} LIKE ? ESCAPE '\\' OR users.phone LIKE ? ESCAPE '\\')
       ORDER BY merchants.id DESC LIMIT ?`,
      wanted,
      wanted,
      wanted,
      wanted,
      mostFound,
    )
    .map((merchant) => ({ ...merchant, ...standing(merchant.id, 'publishing') }))
})

/**
 * All fields are unknown because they come straight from the request; `change` reads each through
 * text, whole or needed before using it.
 */
interface Change {
  id?: unknown
  state?: unknown
  start_time_sealing?: unknown
  end_time_sealing?: unknown
  reason_for_suspension?: unknown
}

/** A closed account would bring its ban back when the person returns. */
function free(caller: Caller, userId: string, from: BarredFrom) {
  for (const id of accountsAnswering(userId)) {
    // Read before the ban is lifted, because the note keeps its details. Accounts that had no ban
    // get neither a note nor a message.
    const wasBanned = banOf(id, from)
    unban(id, from)
    if (wasBanned) noteAct(caller.id, id, 'unban', { from, ...wasBanned })
    if (wasBanned && from === 'publishing')
      notifyUser(id, { kind: messageKinds.work, title: '您可以继续发布工作', content: '暂停发布工作的限制已解除。' })
  }
}

function change(caller: Caller, sent: Change, from: BarredFrom) {
  const id = text(sent.id)
  if (!db.one(`SELECT id FROM ${from === 'publishing' ? 'merchants' : 'users'} WHERE id = ?`, id))
    refuse('没有找到该账号，请返回后重试。', 400)
  // Stands before the choice between ban and release, so staff can do neither to any account of
  // their own.
  if (isSamePerson(id, caller.id)) refuse('不能对自己的账号封号或解封。', 400)
  // The fallback of -1 keeps a missing or unreadable state from passing for 0, which would lift a
  // ban that nobody meant to lift.
  if (whole(sent.state, -1) === 0) return free(caller, id, from)
  if (whole(sent.state) !== 1) refuse('请选择封号或解封。', 400)
  // One of them alone could keep out everybody who might object.
  if (from === 'signing in' && accountsToBar(id).some((one) => rolesOf(one).includes(roles.operations)))
    refuse('运营人员的账号不能在这里封号。', 400)
  // A standing ban isn't written over: to change its days or reason, lift it first.
  if (banOf(id, from)) refuse('该账号已封号，请先解封。', 400)
  const [first, last] = [text(sent.start_time_sealing), text(sent.end_time_sealing)]
  if (!isDay(first) || !isDay(last)) refuse('请选择时间', 400)
  // Days are compared as text, which follows the calendar only because isDay has accepted both. A
  // single day passes, as does a ban that began earlier and ends today.
  if (last < first) refuse('封号结束时间不能早于开始时间。', 400)
  if (last < today()) refuse('封号结束时间已过，请重新选择。', 400)
  const reason_for_suspension = needed(sent.reason_for_suspension, '请输入原因', 400)
  const { name } = db.one<{ name: string }>('SELECT realname AS name FROM users WHERE id = ?', caller.id)!
  // Shared by the ban and its note. The operator's name goes only to the ban, since the note has
  // the caller's id.
  const details = {
    start_time_sealing: `${first} 00:00:00`,
    // The last day is banned as well.
    end_time_sealing: `${last} 23:59:59`,
    reason_for_suspension,
  }
  for (const account of accountsToBar(id)) {
    ban(account, from, { ...details, sealing_operation_name: name })
    noteAct(caller.id, account, 'ban', { from, ...details })
    // Whoever can't sign in reads it there.
    if (from === 'publishing')
      notifyUser(account, {
        kind: messageKinds.work,
        title: '您被暂停发布工作',
        content: `${daysInWords(first, last)}期间不能发布工作。原因：${sentence(reason_for_suspension)}已发布的工作仍可处理，如有异议请联系客服。`,
      })
  }
}

const access = { for: roles.operations, long: { reason_for_suspension: longestBanReason } } as const

endpoint('POST /operation/user/state/edit', access, (caller, sent) => {
  change(caller, sent, 'signing in')
  return null
})

endpoint('POST /operation/merchant/state/edit', access, (caller, sent) => {
  change(caller, sent, 'publishing')
  return null
})
