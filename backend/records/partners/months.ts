import { today } from '../../core/clock'
import { text } from '../../core/read'

export interface Span {
  from: string
  to: string
}

const monthForm = /^\d{4}-(0[1-9]|1[0-2])$/

const daysIn = (month: string) => new Date(Number(month.slice(0, 4)), Number(month.slice(5)), 0).getDate()

/** A month named as "YYYY-MM", from its first second to its last; the current one for whatever names none. */
export function monthSpan(named: unknown): Span & { month: string } {
  const month = monthForm.test(text(named)) ? text(named) : today().slice(0, 7)
  return { month, from: `${month}-01 00:00:00`, to: `${month}-${daysIn(month)} 23:59:59` }
}
