import {
  settlementStates as states,
  moneyStates,
  type FundPlan,
  type PlannedSettlement,
  type SettlementState,
} from '../../../contract/money'
import { roles } from '../../../contract/people/roles'
import { yuan } from '../../core/cents'
import { today } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint } from '../../core/endpoint'
import { frozenFor, holdings } from '../../core/ledger'
import { text } from '../../core/read'
import { schema } from '../../core/schema'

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

  // The work itself says what it is going to cost.
  'DROP TABLE expected_settlements',
])

/** A pay that is still to come, and the day by which its work is due. */
export interface Expected {
  key: string
  task_id: string
  task_name: string
  date: string
  cents: number
}

/** Who knows what is still to be paid for a merchant's running tasks; their own module says so. */
let comingPays: (merchantId: string) => Expected[] = () => []
export const findComingPaysWith = (find: typeof comingPays) => void (comingPays = find)

interface Covered extends Expected {
  /** What neither the task's frozen money nor the balance pays. */
  missing: number
}

/**
 * Lays the money against the settlements to come, day by day: the task's own first, then what is available. That is
 * less than nothing for whoever owes: what they pay in goes there first.
 */
export function cover(coming: Expected[], available: number, frozenIn: (taskId: string) => number): Covered[] {
  const frozen = new Map<string, number>()
  return coming.map((expected) => {
    const own = frozen.get(expected.task_id) ?? frozenIn(expected.task_id)
    const beyond = Math.max(expected.cents - own, 0)
    const missing = beyond && Math.max(beyond - available, 0)
    frozen.set(expected.task_id, own - expected.cents + beyond)
    available -= beyond - missing
    return { ...expected, missing }
  })
}

/** What lays claim to the merchant's money up to the end of a month, in its order. */
const open = (merchant: string, month: string) =>
  comingPays(merchant)
    .filter(({ date }) => date <= `${month}-31`)
    .sort((one, other) => one.date.localeCompare(other.date) || one.key.localeCompare(other.key))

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

const itemOf = (
  { key, date, task_name, cents }: Omit<Expected, 'task_id'>,
  state: SettlementState,
  reason: string,
): Item => ({
  date,
  item: { id: key, task_name, implementation_status: state, frozen_amount: yuan(cents), reason },
})

const moved = (merchant: string, movement: string, month: string) =>
  db.one<{ cents: number }>(
    `SELECT coalesce(sum(money), 0) AS cents FROM bills WHERE ${ofMonth} AND state <> ${moneyStates.withdrawalFailed}`,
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

const itemOfComing = (pay: Covered) =>
  pay.missing ? itemOf(pay, states.short, yuan(pay.missing)) : itemOf(pay, states.covered, '')

function planOf(merchant: string, month: string): FundPlan {
  const { available, debt } = holdings('funds', merchant)
  const coming = cover(open(merchant, month), available - debt, frozenFor).filter(({ date }) => date.startsWith(month))
  const past = month < today().slice(0, 7)
  const missing = sum(coming.map((pay) => pay.missing))
  return {
    available_amount: yuan(available),
    debt: yuan(debt),
    subtract_amount: yuan(missing),
    plan_amount: yuan(past ? moved(merchant, 'top up', month) : missing),
    amount_to_be_settled: yuan(past ? moved(merchant, 'transfer out', month) : sum(coming.map(({ cents }) => cents))),
    list: byDay([...done(merchant, month), ...coming.map(itemOfComing)]),
  }
}

endpoint('POST /task/capital/steward', { for: roles.merchant }, ({ id }, sent) => {
  const month = text(sent.month)
  return planOf(id, /^\d{4}-\d\d$/.test(month) ? month : today().slice(0, 7))
})
