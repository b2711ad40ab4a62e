import {
  merchantBillTypes,
  moneyStates as states,
  walletBillKinds,
  withdrawMethods,
  frozenStates,
  type MoneyState,
} from '../../contract/money'
import { now } from './clock'
import { db, type Value } from './database'
import { newId } from './ids'
import { life } from './life'
import { refuse } from './refuse'
import { schema } from './schema'

/**
 * All money of the back end, in whole cents. A bill says what it does to its account, and the balance changes
 * with it: neither can be written without the other. Nothing but this module writes them; `movements.ts` and
 * `taskMoney.ts` have a name for everything that money does.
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

  // Gift money used to be shared out over a task's whole history; from here on each bill says its part.
  `ALTER TABLE bills ADD COLUMN debt INTEGER NOT NULL DEFAULT 0;
  ALTER TABLE bills ADD COLUMN task_gift INTEGER NOT NULL DEFAULT 0;
  UPDATE bills SET task_gift = -gift WHERE movement IN ('freeze', 'move back', 'refund');
  UPDATE bills SET task_gift = -(SELECT min(sum(before.task_gift), bills.money / 10) FROM bills AS before
      WHERE before.task_id = bills.task_id /*quicker*/ AND before.task_id <> '' /**/ AND before.account = 'funds')
    WHERE id IN (SELECT max(id) FROM bills WHERE movement = 'pay' AND account = 'funds' AND method = 3 GROUP BY task_id);
  UPDATE bills SET due_time = thaw_time
    WHERE movement = 'pay' AND account = 'funds' AND end_time IS NULL AND EXISTS (
      SELECT 1 FROM bills AS earned WHERE earned.movement = 'pay' AND earned.key = bills.key AND earned.due_time IS NOT NULL);
  CREATE INDEX bills_due_of_owner ON bills (owner_id, due_time) WHERE due_time IS NOT NULL;
  CREATE TABLE movements (
    key TEXT NOT NULL,
    movement TEXT NOT NULL,
    terms TEXT NOT NULL,
    PRIMARY KEY (key, movement)
  ) STRICT, WITHOUT ROWID;
  INSERT INTO movements SELECT DISTINCT key, movement, '' FROM bills;
  CREATE TABLE balances (
    account TEXT NOT NULL,
    owner_id TEXT NOT NULL,
    available INTEGER NOT NULL CHECK (available >= 0),
    frozen INTEGER NOT NULL CHECK (frozen >= 0),
    gift INTEGER NOT NULL CHECK (gift >= 0),
    debt INTEGER NOT NULL CHECK (debt >= 0),
    PRIMARY KEY (account, owner_id)
  ) STRICT, WITHOUT ROWID;
  INSERT INTO balances SELECT account, owner_id, sum(available), sum(frozen), sum(gift), 0 FROM bills GROUP BY 1, 2;
  CREATE TABLE task_balances (
    task_id TEXT PRIMARY KEY,
    frozen INTEGER NOT NULL CHECK (frozen >= 0),
    gift INTEGER NOT NULL CHECK (gift >= 0)
  ) STRICT, WITHOUT ROWID;
  INSERT INTO task_balances SELECT task_id, sum(frozen), sum(task_gift) FROM bills
    WHERE account = 'funds' AND task_id <> '' GROUP BY 1`,

  `CREATE INDEX bills_of_movement ON bills (owner_id, movement, create_time)`,

  // Pay that a complaint holds used to go on naming the day on which it would have been free.
  `UPDATE bills SET thaw_time = NULL WHERE movement = 'pay' AND due_time IS NULL AND end_time IS NULL`,

  // Fines beyond a merchant's balance named all of it, and what was taken later named its part again.
  `UPDATE bills SET money = -available WHERE movement = 'penalty' AND account = 'funds' AND debt > 0`,

  // Several bills may change a balance in the same second. In this order they did; an older one has none.
  `ALTER TABLE bills ADD COLUMN turn TEXT NOT NULL DEFAULT ''`,

  // Half of all bills have the same account, and this index was taken where a better one stood beside it.
  'DROP INDEX bills_of_account',
])

schema('2026-12-25 12:22 ledger', ['ALTER TABLE bills ADD COLUMN untaxed INTEGER NOT NULL DEFAULT 0'])

/** A talent's wallet and a merchant's funds. One user may hold both. */
type Account = 'wallet' | 'funds'

/** What an account holds: free to use, set aside, given by the platform to be used for tasks; and what it owes. */
interface Holdings {
  available: number
  frozen: number
  gift: number
  debt: number
}

/** What is set aside for a task, and how much of that is gift money. */
interface TaskBalance {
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
  /** What it does to the gift money in the task's frozen money. */
  task_gift?: number
  tax?: number
  /** What it adds to the money that can be withdrawn without tax, or takes from it. */
  untaxed?: number
  state?: MoneyState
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

const held = (account: Account, owner: string): Holdings =>
  db.one<Holdings>(
    'SELECT available, frozen, gift, debt FROM balances WHERE account = ? AND owner_id = ?',
    account,
    owner,
  ) ?? { available: 0, frozen: 0, gift: 0, debt: 0 }

export const taskBalance = (taskId: string): TaskBalance =>
  db.one<TaskBalance>('SELECT frozen, gift FROM task_balances WHERE task_id = ?', taskId) ?? { frozen: 0, gift: 0 }

/** What is still set aside for a task. */
export const frozenFor = (taskId: string) => taskBalance(taskId).frozen

const tooLittle = { wallet: '可提现余额不足。', funds: '可用金额不足，请先充值。' }

type Change = Pick<Bill, keyof Holdings | 'task_gift'>

/** Changes the balances by what a bill does, and writes on it what is there then. Nothing falls below zero. */
function balance(bill: Pick<Bill, 'id' | 'account' | 'owner_id' | 'task_id'>, by: Change, at: string) {
  const { id, account, owner_id, task_id } = bill
  const had = held(account, owner_id)
  const [available, frozen, gift] = [had.available + by.available, had.frozen + by.frozen, had.gift + by.gift]
  const task = account === 'funds' && task_id ? taskBalance(task_id) : { frozen: 0, gift: 0 }
  if (available < 0) refuse(tooLittle[account])
  if (gift < 0) refuse('赠送金不足。')
  if (account === 'funds' && task_id) {
    task.frozen += by.frozen
    task.gift += by.task_gift
    if (task.frozen < 0) refuse('该工作的冻结金额不足。')
    db.run('INSERT OR REPLACE INTO task_balances VALUES (?, ?, ?)', task_id, task.frozen, task.gift)
  }
  const after = [available, frozen, gift, had.debt + by.debt]
  db.run('INSERT OR REPLACE INTO balances VALUES (?, ?, ?, ?, ?, ?)', account, owner_id, ...after)
  db.update('bills', id, {
    available_after: available,
    frozen_after: frozen,
    task_frozen_after: task.frozen,
    turn: newId(),
  })
  // Whoever owes pays it back from the next money that comes in, at the moment at which it does.
  if (had.debt && by.available > 0) payDebt(id, account, owner_id, Math.min(had.debt, available), at)
}

function payDebt(cause: string, account: Account, owner_id: string, cents: number, at: string) {
  const bill = {
    account,
    owner_id,
    available: -cents,
    debt: -cents,
    ...(account === 'funds'
      ? { type: merchantBillTypes.penalty, money: cents, method: withdrawMethods.available }
      : { type: walletBillKinds.fee, money: -cents }),
    title: '补扣欠款',
    way: '补扣欠款',
    remark: '补扣此前余额不足的部分',
  }
  write('debt paid', cause, 0, bill, at)
}

function write(movement: string, key: string, part: number, entry: Entry, at = now()) {
  const nothing = { available: 0, frozen: 0, gift: 0, debt: 0, task_gift: 0, state: states.settled, task_id: '' }
  const ends = entry.due_time || entry.thaw_time ? null : at
  const bill = { id: newId(), movement, key, part, ...nothing, create_time: at, end_time: ends, ...entry }
  db.insert('bills', bill)
  balance(bill, bill, at)
}

const ended = ({ due_time }: Bill) => {
  const at = due_time && due_time < now() ? due_time : now()
  return { due_time: null, change_time: at, end_time: at }
}

/** A merchant reads on the settlement when its money arrives, and when it has arrived. */
function tellMerchant({ movement, key }: Bill, changes: Pick<Partial<Bill>, 'due_time' | 'thaw_time' | 'end_time'>) {
  const settlements = "SELECT id FROM bills WHERE movement = ? AND key = ? AND account = 'funds'"
  for (const { id } of db.all<{ id: string }>(settlements, movement, key)) db.update('bills', id, changes)
}

function thaw(bill: Bill) {
  const { end_time, ...end } = ended(bill)
  tellMerchant(bill, { due_time: null, end_time })
  return { ...end, end_time, available: bill.frozen, frozen: 0 }
}

/** Nobody knows until when, so no day is named either. */
function hold(bill: Bill) {
  const open = { due_time: null, thaw_time: null }
  tellMerchant(bill, open)
  return open
}

function takeBack(bill: Bill) {
  tellMerchant(bill, { due_time: null, thaw_time: null })
  return { ...ended(bill), frozen: 0, money: -bill.money }
}

type Request = 'thaw' | 'hold' | 'take back' | 'pay out' | 'fail'

/** A talent's money is back on the same bill. A merchant's bill says so, and another one brings the money back. */
const failed = (bill: Bill): Record<string, Value> =>
  bill.account === 'wallet'
    ? { ...ended(bill), available: 0 }
    : { due_time: null, thaw_time: null, title: `${bill.title}（失败，已退回）` }

/** What may become of a bill after it is written. */
const bills = life<Bill, never, MoneyState, Request>({ table: 'bills', column: 'state', who: {} }, [
  { from: frozenStates, request: 'thaw', who: 'time', to: states.settled, does: thaw },
  // While people disagree about a pay, time doesn't decide.
  { from: states.frozenPay, request: 'hold', who: 'time', to: states.frozenPay, does: hold },
  { from: frozenStates, request: 'take back', who: 'time', to: states.returned, does: takeBack },
  { from: states.withdrawing, request: 'pay out', who: 'time', to: states.withdrawn, does: ended },
  { from: states.withdrawing, request: 'fail', who: 'time', to: states.withdrawalFailed, does: failed },
])

const billOf = (id: string) => db.one<Bill>('SELECT * FROM bills WHERE id = ?', id) ?? refuse('没有这笔账单。')

const onPayouts: ((bill: Bill) => void)[] = []
/** For whoever tells people that their money has arrived. */
export const whenPaidOut = (happens: (bill: Bill) => void) => void onPayouts.push(happens)

const onFreed: ((bill: Bill) => void)[] = []
/** The same for frozen money that its owner can use since its time has come. */
export const whenFree = (happens: (bill: Bill) => void) => void onFreed.push(happens)

function move(before: Bill, request: Request) {
  const bill = bills.pass(before.id, request)
  const by = { available: bill.available - before.available, frozen: bill.frozen - before.frozen }
  if (by.available || by.frozen) balance(bill, { ...by, gift: 0, debt: 0, task_gift: 0 }, bill.change_time ?? now())
  if (request === 'pay out') onPayouts.forEach((happens) => happens(bill))
  return bill
}

/** Lists about everybody bring so many bills up to date at a time: nobody waits until thousands have been paid. */
const atOnce = 100

/**
 * What time alone has done to somebody's money since anyone last looked, in its order: frozen pay becomes available,
 * payouts arrive. Whatever reads their bills calls it first; without an owner, for lists about everybody.
 */
export function letTimePass(owner?: string) {
  const due = `due_time <= ? ${owner === undefined ? '' : 'AND owner_id = ?'}`
  const values = owner === undefined ? [now()] : [now(), owner]
  if (!db.one(`SELECT 1 FROM bills WHERE ${due}`, ...values)) return
  db.transaction(() => {
    // To a merchant only the dates of settlements change, and thousands may end together.
    // With a plus, so that they are found by their time: by their kind most of them ended long ago.
    const settled = "+movement = 'pay' AND +account = 'funds'"
    db.run(`UPDATE bills SET end_time = due_time, due_time = NULL WHERE ${due} AND ${settled}`, ...values)
    const limit = owner === undefined ? `LIMIT ${atOnce}` : ''
    for (const bill of db.all<Bill>(`SELECT * FROM bills WHERE ${due} ORDER BY due_time, id ${limit}`, ...values)) {
      if (bill.state === states.withdrawing) move(bill, 'pay out')
      else {
        const free = move(bill, 'thaw')
        onFreed.forEach((happens) => happens(free))
      }
    }
  })
}

/** Time ends none of the payouts that are under way any more, overdue ones neither. Whoever asks decides about them. */
export function stopPayouts() {
  const underWay = `due_time IS NOT NULL AND state = ${states.withdrawing}`
  const payouts = db.all<{ id: string }>(`SELECT id FROM bills WHERE ${underWay} ORDER BY due_time`)
  db.run(`UPDATE bills SET due_time = NULL WHERE ${underWay}`)
  return payouts
}

/** Moves a bill on. What its life doesn't allow is refused, so nothing happens twice. */
export const change = (id: string, request: Request) =>
  db.transaction(() => {
    letTimePass(billOf(id).owner_id)
    return move(billOf(id), request)
  })

/** Sets another moment from which a frozen pay is available, also for one that was held. */
export const postpone = (id: string, thaw_time: string) =>
  db.transaction(() => {
    const moment = { due_time: thaw_time, thaw_time }
    tellMerchant(change(id, 'hold'), moment)
    db.update('bills', id, moment)
  })

/** The bills of a movement that has been booked. */
export const booked = (movement: string, key: string) =>
  db.all<Bill>('SELECT * FROM bills WHERE movement = ? AND key = ? ORDER BY part', movement, key)

/** What follows from a movement, or undoes it, may be booked under the same key. Nothing else may. */
const causes: Record<string, string> = {
  'hand over': 'freeze',
  refund: 'freeze',
  'pay taken back': 'pay',
}
const causeOf = (movement: string) => causes[movement] ?? movement

/** What a movement is about. All numbers are amounts in cents. */
type Terms = Record<string, string | number>

function check(terms: Terms) {
  for (const [name, value] of Object.entries(terms)) {
    if (typeof value === 'number' && !(Number.isSafeInteger(value) && value >= 0)) {
      throw new TypeError(`${name} must be whole cents and not negative, not ${value}.`)
    }
  }
}

/**
 * Books a movement: all of its bills or, when an account can't bear it, none. It happens once for a key, the id of
 * what causes it: whoever asks again with the same terms is given the same bills. A key that is known for other
 * terms, or for another movement, is a mistake of the caller and never passes for a success.
 */
export function book(movement: string, key: string, terms: Terms, entries: () => Entry[]): Bill[] {
  check(terms)
  const wanted = JSON.stringify(terms)
  const known = db.all<{ movement: string; terms: string }>('SELECT movement, terms FROM movements WHERE key = ?', key)
  const done = known.find((one) => one.movement === movement)
  if (done?.terms === wanted || done?.terms === '') return booked(movement, key)
  const other = done ?? known.find((one) => causeOf(one.movement) !== causeOf(movement))
  if (other)
    throw new Error(`"${key}" is the key of another ${other.movement} (${other.terms}), not of ${movement} ${wanted}.`)
  db.transaction(() => {
    db.insert('movements', { key, movement, terms: wanted })
    for (const [part, entry] of entries().entries()) {
      letTimePass(entry.owner_id)
      write(movement, key, part, entry)
    }
  })
  return booked(movement, key)
}

export function holdings(account: Account, owner: string) {
  letTimePass(owner)
  return held(account, owner)
}
