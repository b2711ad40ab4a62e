import { settlementStates as states, type FundPlan, type PlannedSettlement } from '../../../contract/money'
import { roles } from '../../../contract/people/roles'
import { yuan } from '../../core/cents'
import { today } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { frozenFor, holdings } from '../../core/ledger'
import { text } from '../../core/read'
import { schema } from '../../core/schema'
import type { PaidTask } from '../../core/taskMoney'

/**
 * What running tasks are going to pay, and on which day. A settlement has happened as soon as the ledger
 * holds a pay under its key.
 */
schema('fundPlans', [
  `CREATE TABLE expected_settlements (
    key TEXT PRIMARY KEY,
    merchant_id TEXT NOT NULL,
    task_id TEXT NOT NULL,
    task_name TEXT NOT NULL,
    date TEXT NOT NULL,
    cents INTEGER NOT NULL
  ) STRICT;
  CREATE INDEX expected_settlements_of_merchant ON expected_settlements (merchant_id, date)`,
])

/** `key` is the one under which the pay will be booked. Expecting it again changes the day or the amount. */
export const expectSettlement = (expected: { key: string; cents: number; date: string; task: PaidTask }) =>
  db.run(
    'INSERT OR REPLACE INTO expected_settlements VALUES (?, ?, ?, ?, ?, ?)',
    expected.key,
    expected.task.merchantId,
    expected.task.id,
    expected.task.name,
    expected.date,
    expected.cents,
  )

interface Expected {
  key: string
  task_id: string
  task_name: string
  date: string
  cents: number
}

interface Covered extends Expected {
  /** The part that the task's frozen money doesn't pay, and what is missing for it. */
  beyond: number
  missing: number
}

/** Lays the money against the settlements to come, day by day: the task's own first, then what is available. */
export function cover(coming: Expected[], available: number, frozenIn: (taskId: string) => number): Covered[] {
  const frozen = new Map<string, number>()
  return coming.map((expected) => {
    const own = frozen.get(expected.task_id) ?? frozenIn(expected.task_id)
    const beyond = Math.max(expected.cents - own, 0)
    const missing = Math.max(beyond - available, 0)
    frozen.set(expected.task_id, own - expected.cents + beyond)
    available -= beyond - missing
    return { ...expected, beyond, missing }
  })
}

/** What the month hasn't paid yet, and all that comes before its end and lays claim to the same money. */
const open = (merchant: string, month: string) =>
  db.all<Expected>(
    `SELECT * FROM expected_settlements
     WHERE merchant_id = ? AND date BETWEEN ? AND ?
       AND NOT EXISTS (SELECT 1 FROM movements WHERE movement = 'pay' AND movements.key = expected_settlements.key)
     ORDER BY date, key`,
    merchant,
    month < today() ? month : today(),
    `${month}-31`,
  )

interface Item {
  date: string
  item: PlannedSettlement
}

/** The merchant's bills of a movement in a month: its name, the first day and the end of the last. */
const ofMonth = "account = 'funds' AND owner_id = ? AND movement = ? AND create_time BETWEEN ? AND ?"
const spanOf = (month: string) => [`${month}-01`, `${month}-32`] as const

const done = (merchant: string, month: string) =>
  db
    .all<Expected & { returned: number }>(
      `SELECT key, task_name, substr(create_time, 1, 10) AS date, sum(money) AS cents,
         EXISTS (SELECT 1 FROM movements WHERE movements.key = bills.key AND movement = 'pay taken back') AS returned
       FROM bills WHERE ${ofMonth} GROUP BY key ORDER BY create_time`,
      merchant,
      'pay',
      ...spanOf(month),
    )
    .map((pay) => (pay.returned ? itemOf(pay, states.failed, '酬劳已退回') : itemOf(pay, states.done, '')))

const itemOf = ({ key, date, task_name, cents }: Expected, state: number, reason: string): Item => ({
  date,
  item: { id: key, task_name, implementation_status: state, frozen_amount: yuan(cents), reason },
})

const moved = (merchant: string, movement: string, month: string) =>
  db.one<{ cents: number }>(
    `SELECT coalesce(sum(money), 0) AS cents FROM bills WHERE ${ofMonth} AND state <> 60`,
    merchant,
    movement,
    ...spanOf(month),
  )!.cents

const sum = (amounts: number[]) => amounts.reduce((all, one) => all + one, 0)

function byDay(items: Item[]): FundPlan['list'] {
  const days = new Map<string, PlannedSettlement[]>()
  items.forEach(({ date, item }) => days.set(date, [...(days.get(date) ?? []), item]))
  return [...days].sort(([a], [b]) => a.localeCompare(b)).map(([date, list]) => ({ date, list }))
}

function planOf(merchant: string, month: string): FundPlan {
  const { available } = holdings('funds', merchant)
  const expected = open(merchant, month)
  const missed = expected.filter(({ date }) => date < today() && date.startsWith(month))
  const coming = cover(
    expected.filter(({ date }) => date >= today()),
    available,
    frozenFor,
  ).filter(({ date }) => date.startsWith(month))
  const past = month < today().slice(0, 7)
  return {
    available_amount: yuan(available),
    subtract_amount: yuan(sum(coming.map(({ missing }) => missing))),
    plan_amount: yuan(past ? moved(merchant, 'top up', month) : sum(coming.map(({ beyond }) => beyond))),
    amount_to_be_settled: yuan(past ? moved(merchant, 'transfer out', month) : sum(coming.map(({ cents }) => cents))),
    list: byDay([
      ...done(merchant, month),
      ...missed.map((settlement) => itemOf(settlement, states.failed, '到期未结算')),
      ...coming.map((settlement) =>
        settlement.missing
          ? itemOf(settlement, states.short, yuan(settlement.missing))
          : itemOf(settlement, states.covered, ''),
      ),
    ]),
  }
}

endpoint('POST /task/capital/steward', { for: roles.merchant }, ({ id }, sent) => {
  const month = text(sent.month)
  return planOf(id, /^\d{4}-\d\d$/.test(month) ? month : today().slice(0, 7))
})
