import { before } from '../../core/clock'
import { halfMonthOf, monthAfter } from '../partners/months'

/**
 * Commissions are worked out by half-months, and paid on the same day of the next month as the half-month began. Days
 * are "YYYY-MM-DD".
 */
const monthOf = (day: string) => day.slice(0, 7)
const beginning = (day: string) => halfMonthOf(day).from.slice(8, 10)

export const paydayOf = (day: string) => `${monthAfter(monthOf(day))}-${beginning(day)}`

export function halfMonthPaidOn(payday: string) {
  const monthBefore = monthOf(before('1s', `${monthOf(payday)}-01 00:00:00`))
  const { from, to } = halfMonthOf(`${monthBefore}-${beginning(payday)}`)
  return { first: from.slice(0, 10), last: to.slice(0, 10) }
}

export const lastPayday = (day: string) => `${monthOf(day)}-${beginning(day)}`
export const nextPayday = (day: string) =>
  beginning(day) === '01' ? `${monthOf(day)}-16` : `${monthAfter(monthOf(day))}-01`
