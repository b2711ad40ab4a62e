import { after, before, today } from '../../core/clock'
import { text } from '../../core/read'

export interface Span {
  from: string
  to: string
}

const monthForm = /^\d{4}-(0[1-9]|1[0-2])$/

const daysIn = (month: string) => new Date(Number(month.slice(0, 4)), Number(month.slice(5)), 0).getDate()
const spanOf = (month: string, first: string, last: string | number): Span => ({
  from: `${month}-${first} 00:00:00`,
  to: `${month}-${last} 23:59:59`,
})

export const thisMonth = () => today().slice(0, 7)

/** A month named as "YYYY-MM", from its first second to its last; the current one for whatever names none. */
export function monthSpan(named: unknown = ''): Span & { month: string } {
  const month = monthForm.test(text(named)) ? text(named) : thisMonth()
  return { month, ...spanOf(month, '01', daysIn(month)) }
}

/** "8月" */
export const monthName = (month: string) => `${Number(month.slice(5))}月`
/** "2027年8月" */
export const monthInWords = (month: string) => `${month.slice(0, 4)}年${monthName(month)}`

export const monthAfter = (month: string) => after('1s', monthSpan(month).to).slice(0, 7)
export const monthBefore = (month: string) => before('1s', monthSpan(month).from).slice(0, 7)
export const lastMonth = () => monthSpan(monthBefore(thisMonth()))

/** The end of the same day some months later, or of a later one where that month is too short: 31 December leads to 3 March. */
export function monthsLater(months: number, moment: string) {
  const [year, month, day] = moment.slice(0, 10).split('-').map(Number) as [number, number, number]
  return `${new Date(Date.UTC(year, month - 1 + months, day)).toISOString().slice(0, 10)} 23:59:59`
}

/** Earnings are settled by half-months: from the 1st to the 15th, and from the 16th to the month's end. */
export function halfMonthOf(moment: string): Span {
  const month = moment.slice(0, 7)
  return moment.slice(8, 10) > '15' ? spanOf(month, '16', daysIn(month)) : spanOf(month, '01', 15)
}
