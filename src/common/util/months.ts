import { moment, type MomentInput } from './moment'

export interface YearOfMonths {
  year: number
  /** 1 to 12, earliest first. */
  months: number[]
}

/** Every month from the first to the last, by years. It is never empty: a first month to come counts as the last. */
export function monthsBetween(first: MomentInput, last: MomentInput = undefined): YearOfMonths[] {
  const end = moment(last)
  const start = moment(first)
  const from = start.isBefore(end) ? start : end
  const years = Array.from({ length: end.year() - from.year() + 1 }, (_, index) => from.year() + index)
  return years.map((year) => {
    const earliest = year === from.year() ? from.months() : 1
    const latest = year === end.year() ? end.months() : 12
    return { year, months: Array.from({ length: latest - earliest + 1 }, (_, index) => earliest + index) }
  })
}

export const monthText = (year: number | string, month: number | string) => `${year}-${`${month}`.padStart(2, '0')}`
