import type { DistributionSettlement } from '../../../contract/distribution/figures'
import { messageKinds } from '../../../contract/messages'
import { yuan } from '../../core/cents'
import { now, today } from '../../core/clock'
import { db } from '../../core/database'
import type { Bill } from '../../core/ledger'
import { earn, repaidInWords } from '../../core/movements'
import { whenDue } from '../../core/passing'
import { dayInWords, notifyUser } from '../messages/notifications'
import { halfMonthOf, lastMonth, monthAfter, monthBefore, thisMonth } from '../partners/months'

/**
 * Commissions are worked out by half-months, and paid on the same day of the next month as the half-month began. Days
 * are "YYYY-MM-DD", or any moment of them.
 */
const monthOf = (day: string) => day.slice(0, 7)
const beginning = (day: string) => halfMonthOf(day).from.slice(8, 10)

export const paydayOf = (day: string) => `${monthAfter(monthOf(day))}-${beginning(day)}`

/** From then on nothing that was bought on a day can be sent back. */
export const certainFrom = (day: string) => `${paydayOf(day)} 00:00:00`

/** Whatever was bought before this month can't be sent back any more. */
export function firstUnsureMonth() {
  const { month, to } = lastMonth()
  return certainFrom(to) > now() ? month : thisMonth()
}

/** How a sum arrives: one that stands on sales waits for `thawTime` while the goods can be sent back. */
export function arrivalInWords(arrived: Bill[], thawTime: string | undefined, sales: string, least: string) {
  const sum = `${yuan(arrived[0]!.money)}元`
  if (!thawTime) return { title: '已到账', told: `${sum}已转入您的余额${repaidInWords(...arrived)}。` }
  const title = `${dayInWords(thawTime)}到账`
  return { title, told: `${sum}${title}：${sales}在那之前还能退货，退货后不足${least}会扣除。` }
}

export function halfMonthPaidOn(payday: string) {
  const { from, to } = halfMonthOf(`${monthBefore(monthOf(payday))}-${beginning(payday)}`)
  return { first: from.slice(0, 10), last: to.slice(0, 10) }
}

export const lastPayday = (day: string) => `${monthOf(day)}-${beginning(day)}`
export const nextPayday = (day: string) =>
  beginning(day) === '01' ? `${monthOf(day)}-16` : `${monthAfter(monthOf(day))}-01`

/** The half-month that the last payday was for. */
export const paidLast = () => halfMonthPaidOn(lastPayday(today()))

/** What leaves the shop after its payday counts for the half-month in which it leaves: it can still be sent back. */
export const leavesLate =
  (table: string) =>
  ({ id, sent_time }: { id: string; sent_time: string | null }) => {
    const row = db.one<{ day: string }>(
      `SELECT calculated_date AS day FROM ${table} WHERE id = ? AND settled_time IS NULL`,
      id,
    )
    if (row && sent_time && paydayOf(row.day) <= sent_time.slice(0, 10))
      db.update(table, id, { calculated_date: halfMonthOf(sent_time).to })
  }

interface Earnings {
  /** Has a row for each sale, with the `settled_time` at which it was paid. */
  table: string
  /** The columns of who has earned it, and of the day that it counts for. What has both in common is paid together. */
  owner: string
  day: string
  lastDue: () => string
  /** Which rows are a caller's, by their id. */
  own?: string
  /** A condition on the rows that can be paid yet; all can without one. */
  ready?: string
  /** What it is called when it has arrived. */
  name: string
}

interface Due {
  owner: string
  day: string
}

type Sum = Parameters<typeof earn>[0]

/** Commissions of influencers are explained on a page of their own. */
const billPage = ({ by }: Sum) => (by === 'influencers' ? 'historyBillDetails' : 'billDetails')

function pay(sum: Sum, name: string) {
  if (!sum.cents) return
  const arrived = earn(sum)
  const { id } = arrived[0]!
  notifyUser(sum.user, {
    kind: messageKinds.user,
    title: `${name}已到账`,
    content: `${yuan(sum.cents)}元已转入您的余额${repaidInWords(...arrived)}。点开看看这笔钱是怎么算出来的。`,
    door: ['看账单', billPage(sum), { id }],
    // Each sum waits for its reader, also when the next one has come.
    card: { kind: `earned by ${sum.by}`, about: id, profile_picture: '/static/images/distribution/commission.png' },
  })
}

/**
 * Pays earnings once their payday has come, and tells of it. `add` finds them by `unpaid`, which wants the day and the
 * owner, and answers what they come to. Answers what pays everybody right away.
 */
export function payEarnings(
  { table, owner, day, lastDue, own = `${owner} = ?`, ready = 'true', name }: Earnings,
  add: (due: Due, unpaid: string) => Sum,
) {
  const unpaid = `settled_time IS NULL AND ${day} = ? AND ${owner} = ? AND ${ready}`
  return whenDue(
    table,
    { own, due: () => [`settled_time IS NULL AND ${day} <= ? AND ${ready}`, lastDue()], by: [owner, day] },
    (found) => {
      const due = { owner: found[owner]!, day: found[day]! }
      pay(add(due, unpaid), name)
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
