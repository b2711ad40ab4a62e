import type { DistributionSettlement } from '../../../contract/distribution/figures'
import { yuan } from '../../core/cents'
import { now, today } from '../../core/clock'
import { db } from '../../core/database'
import { settleInParts } from '../../core/passing'
import { halfMonthOf, monthAfter, monthBefore } from '../partners/months'

/**
 * Commissions are worked out by half-months, and paid on the same day of the next month as the half-month began. Days
 * are "YYYY-MM-DD".
 */
const monthOf = (day: string) => day.slice(0, 7)
const beginning = (day: string) => halfMonthOf(day).from.slice(8, 10)

export const paydayOf = (day: string) => `${monthAfter(monthOf(day))}-${beginning(day)}`

export function halfMonthPaidOn(payday: string) {
  const { from, to } = halfMonthOf(`${monthBefore(monthOf(payday))}-${beginning(payday)}`)
  return { first: from.slice(0, 10), last: to.slice(0, 10) }
}

export const lastPayday = (day: string) => `${monthOf(day)}-${beginning(day)}`
export const nextPayday = (day: string) =>
  beginning(day) === '01' ? `${monthOf(day)}-16` : `${monthAfter(monthOf(day))}-01`

/** The half-month that the last payday was for. */
export const paidLast = () => halfMonthPaidOn(lastPayday(today()))

interface Earnings {
  /** Has a row for each sale, with the `settled_time` at which it was paid. */
  table: string
  /** The columns of who has earned it, and of the day that it counts for. What has both in common is paid together. */
  owner: string
  day: string
  lastDue: () => string
  /** Which rows are a caller's, by their id. */
  own?: string
}

interface Due {
  owner: string
  day: string
}

/**
 * Pays earnings once their payday has come. `pay` finds them by `unpaid`, which wants the day and the owner. Answers
 * what pays everybody right away.
 */
export function payEarnings(
  { table, owner, day, lastDue, own = `${owner} = ?` }: Earnings,
  pay: (due: Due, unpaid: string) => void,
) {
  const unpaid = `settled_time IS NULL AND ${day} = ? AND ${owner} = ?`
  return settleInParts(
    (caller) =>
      db.all<Due>(
        `SELECT DISTINCT ${owner} AS owner, ${day} AS day FROM ${table}
         WHERE settled_time IS NULL AND ${day} <= ? ${caller ? `AND ${own}` : ''} LIMIT 100`,
        lastDue(),
        ...(caller ? [caller.id] : []),
      ),
    (due) => {
      pay(due, unpaid)
      db.run(`UPDATE ${table} SET settled_time = ? WHERE ${unpaid}`, now(), due.day, due.owner)
    },
  )
}

type Days = ReturnType<typeof halfMonthPaidOn>

/** What is paid next, and what was paid last, for whatever is settled by these days. */
export function settlementBy(centsOf: (payday: string, days: Days) => number): DistributionSettlement {
  const [next, last] = [nextPayday(today()), lastPayday(today())]
  const [coming, paid] = [halfMonthPaidOn(next), halfMonthPaidOn(last)]
  return {
    pending_settlement_commission: yuan(centsOf(next, coming)),
    estimatedStart: coming.first,
    estimatedEnd: coming.last,
    monthly_settled_income: yuan(centsOf(last, paid)),
    settledStart: paid.first,
    settledEnd: paid.last,
    nextAccount: next,
  }
}
