import { moneyStates as states } from '../../contract/money'
import { now } from './clock'
import { db, type Value } from './database'
import { newId } from './ids'
import { life } from './life'
import { refuse } from './refuse'
import { schema } from './schema'

/**
 * All money of the back end, in whole cents. A bill says what it does to its account, and what an account
 * holds is the sum of its bills: neither can be written without the other. Nothing but this module
 * writes bills; `movements.ts` has a name for everything that money does.
 */
schema('ledger', [
  `CREATE TABLE bills (
    id TEXT PRIMARY KEY,
    movement TEXT NOT NULL,
    key TEXT NOT NULL,
    part INTEGER NOT NULL,
    account TEXT NOT NULL CHECK (account IN ('wallet', 'funds')),
    owner_id TEXT NOT NULL,
    available INTEGER NOT NULL,
    frozen INTEGER NOT NULL,
    gift INTEGER NOT NULL,
    state INTEGER NOT NULL,
    due_time TEXT,
    type INTEGER,
    money INTEGER NOT NULL,
    tax INTEGER NOT NULL DEFAULT 0,
    title TEXT NOT NULL,
    way TEXT NOT NULL DEFAULT '',
    method INTEGER NOT NULL DEFAULT 0,
    task_id TEXT NOT NULL DEFAULT '',
    task_name TEXT NOT NULL DEFAULT '',
    task_number TEXT NOT NULL DEFAULT '',
    merchant_name TEXT NOT NULL DEFAULT '',
    remark TEXT NOT NULL DEFAULT '',
    create_time TEXT NOT NULL,
    thaw_time TEXT,
    change_time TEXT,
    end_time TEXT,
    available_after INTEGER NOT NULL DEFAULT 0 CHECK (available_after >= 0),
    frozen_after INTEGER NOT NULL DEFAULT 0 CHECK (frozen_after >= 0),
    task_frozen_after INTEGER NOT NULL DEFAULT 0 CHECK (task_frozen_after >= 0),
    UNIQUE (movement, key, part)
  ) STRICT;
  CREATE INDEX bills_of_account ON bills (account, owner_id, available, frozen, gift);
  CREATE INDEX bills_of_task ON bills (task_id, account, frozen) WHERE task_id <> '';
  CREATE INDEX bills_due ON bills (due_time) WHERE due_time IS NOT NULL`,
])

/** A talent's wallet and a merchant's funds. One user may hold both. */
type Account = 'wallet' | 'funds'

/** What an account holds: free to use, set aside, and given by the platform to be used for tasks. */
interface Holdings {
  available: number
  frozen: number
  gift: number
}

/** What a person reads on a bill. */
interface Wording {
  type?: number | null
  title: string
  way?: string
  method?: number
  task_id?: string
  task_name?: string
  task_number?: string
  merchant_name?: string
  remark?: string
}

export interface Entry extends Partial<Holdings>, Wording {
  account: Account
  owner_id: string
  /** The amount on the bill. */
  money: number
  tax?: number
  state?: number
  /** When time alone moves it on. */
  due_time?: string | null
  thaw_time?: string | null
}

export interface Bill extends Required<Omit<Entry, 'type' | 'due_time' | 'thaw_time'>> {
  id: string
  movement: string
  key: string
  part: number
  type: number | null
  due_time: string | null
  thaw_time: string | null
  create_time: string
  change_time: string | null
  end_time: string | null
  available_after: number
  frozen_after: number
}

const held = (account: Account, owner: string) =>
  db.one<Holdings>(
    `SELECT coalesce(sum(available), 0) AS available, coalesce(sum(frozen), 0) AS frozen, coalesce(sum(gift), 0) AS gift
     FROM bills WHERE account = ? AND owner_id = ?`,
    account,
    owner,
  )!

/** What is still set aside for a task. */
export const frozenFor = (taskId: string) =>
  db.one<{ frozen: number }>(
    "SELECT coalesce(sum(frozen), 0) AS frozen FROM bills WHERE task_id = ? AND task_id <> '' AND account = 'funds'",
    taskId,
  )!.frozen

const tooLittle = { wallet: '可提现余额不足。', funds: '可用金额不足，请先充值。' }

/** Writes on a bill what its account holds after it. Whatever would leave less than nothing is refused. */
function balance({ id, account, owner_id, task_id }: Pick<Bill, 'id' | 'account' | 'owner_id' | 'task_id'>) {
  const { available, frozen, gift } = held(account, owner_id)
  if (available < 0) refuse(tooLittle[account])
  if (gift < 0) refuse('赠送金不足。')
  const taskFrozen = frozenFor(task_id)
  if (taskFrozen < 0 || frozen < 0) refuse('该工作的冻结金额不足。')
  db.update('bills', id, { available_after: available, frozen_after: frozen, task_frozen_after: taskFrozen })
}

const ended = ({ due_time }: Bill) => {
  const at = due_time && due_time < now() ? due_time : now()
  return { due_time: null, change_time: at, end_time: at }
}

/** A merchant reads on the settlement when its money arrives, and when it has arrived. */
const tellMerchant = ({ movement, key }: Bill, change: 'end_time' | 'thaw_time', moment: string | null) =>
  db.run(`UPDATE bills SET ${change} = ? WHERE movement = ? AND key = ? AND account = 'funds'`, moment, movement, key)

function thaw(bill: Bill) {
  const end = ended(bill)
  tellMerchant(bill, 'end_time', end.end_time)
  return { ...end, available: bill.frozen, frozen: 0 }
}

function takeBack(bill: Bill) {
  tellMerchant(bill, 'thaw_time', null)
  return { ...ended(bill), frozen: 0, money: -bill.money }
}

type Change = 'thaw' | 'hold' | 'take back' | 'pay out' | 'fail'

/** A talent's money is back on the same bill. A merchant's bill says so, and another one brings the money back. */
const failed = (bill: Bill): Record<string, Value> =>
  bill.account === 'wallet'
    ? { ...ended(bill), available: 0 }
    : { due_time: null, thaw_time: null, title: `${bill.title}（失败，已退回）` }

/** What may become of a bill after it is written. */
const bills = life<Bill, never, number, Change>({ table: 'bills', column: 'state', who: {} }, [
  { from: [states.frozen, states.frozenPay], request: 'thaw', who: 'time', to: states.settled, does: thaw },
  // While people disagree about a pay, time doesn't decide.
  { from: states.frozenPay, request: 'hold', who: 'time', to: states.frozenPay, does: () => ({ due_time: null }) },
  { from: states.frozenPay, request: 'take back', who: 'time', to: states.returned, does: takeBack },
  { from: states.withdrawing, request: 'pay out', who: 'time', to: states.withdrawn, does: ended },
  { from: states.withdrawing, request: 'fail', who: 'time', to: states.withdrawalFailed, does: failed },
])

function move(id: string, request: Change) {
  const bill = bills.pass(id, request)
  // Talents read a bill under the time of its last change, merchants under that of its beginning.
  if (bill.account === 'wallet') balance(bill)
  return bill
}

/**
 * What time alone has done since somebody last looked, in its order: frozen pay becomes available, payouts
 * arrive. Everything that reads bills calls it first.
 */
export function letTimePass() {
  const due = () =>
    db.one<{ id: string; state: number }>(
      'SELECT id, state FROM bills WHERE due_time <= ? ORDER BY due_time, id LIMIT 1',
      now(),
    )
  for (let bill = due(); bill; bill = due()) move(bill.id, bill.state === states.withdrawing ? 'pay out' : 'thaw')
}

/** Moves a bill on. What its life doesn't allow is refused, so nothing happens twice. */
export function change(id: string, request: Change) {
  letTimePass()
  return move(id, request)
}

/** The bills of a movement that has been booked. */
export const booked = (movement: string, key: string) =>
  db.all<Bill>('SELECT * FROM bills WHERE movement = ? AND key = ? ORDER BY part', movement, key)

/**
 * Books a movement: all of its bills or, when an account can't bear it, none. It happens once for a key,
 * the id of what causes it; whoever asks again is given the same bills.
 */
export function book(movement: string, key: string, entries: Entry[]): Bill[] {
  letTimePass()
  const done = booked(movement, key)
  if (done.length) return done
  db.transaction(() => {
    for (const [part, entry] of entries.entries()) {
      const nothing = { available: 0, frozen: 0, gift: 0, state: states.settled }
      const ends = entry.due_time || entry.thaw_time ? null : now()
      const bill = { id: newId(), movement, key, part, ...nothing, create_time: now(), end_time: ends, ...entry }
      db.insert('bills', bill)
      balance({ task_id: '', ...bill })
    }
  })
  return booked(movement, key)
}

export function holdings(account: Account, owner: string) {
  letTimePass()
  return held(account, owner)
}
