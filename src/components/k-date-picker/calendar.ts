/** Which cells a date picker shows, how each is marked, and what a tap on one changes. */
export type Unit = 'day' | 'month' | 'year'

export interface Range {
  start?: Date
  end?: Date
}

export interface Limits {
  earliest?: Date
  latest?: Date
}

const parts = (date: Date, unit: Unit): [number, number, number] => [
  date.getFullYear(),
  unit === 'year' ? 0 : date.getMonth(),
  unit === 'day' ? date.getDate() : 1,
]

/** The first moment of the day, month or year; with a step, of one before or after it. */
export function startOf(date: Date, unit: Unit, step = 0) {
  const [year, month, day] = parts(date, unit)
  if (unit === 'day') return new Date(year, month, day + step)
  return unit === 'month' ? new Date(year, month + step, 1) : new Date(year + step, 0, 1)
}

export const endOf = (date: Date, unit: Unit) => new Date(startOf(date, unit, 1).getTime() - 1)

const compare = (a: Date | undefined, b: Date | undefined, unit: Unit) =>
  a && b ? startOf(a, unit).getTime() - startOf(b, unit).getTime() : NaN
export const isSame = (a: Date | undefined, b: Date | undefined, unit: Unit) => compare(a, b, unit) === 0

export const decadeOf = (date: Date) => date.getFullYear() - (date.getFullYear() % 10)

/** The cells of the month, year or decade around the date. A month begins with blanks up to its first weekday. */
export function cellsAround(date: Date, unit: Unit): (Date | undefined)[] {
  const [year, month] = [date.getFullYear(), date.getMonth()]
  if (unit === 'year') return Array.from({ length: 10 }, (_, index) => new Date(decadeOf(date) + index, 0, 1))
  if (unit === 'month') return Array.from({ length: 12 }, (_, index) => new Date(year, index, 1))
  const blanks = Array<undefined>(new Date(year, month, 1).getDay()).fill(undefined)
  const days = new Date(year, month + 1, 0).getDate()
  return [...blanks, ...Array.from({ length: days }, (_, index) => new Date(year, month, index + 1))]
}

export const isLimited = (cell: Date, { earliest, latest }: Limits) =>
  (!!earliest && cell < earliest) || (!!latest && cell > latest)

export const rangeMarks = (cell: Date, { start, end }: Range, unit: Unit) => ({
  isStart: isSame(cell, start, unit),
  isEnd: isSame(cell, end, unit),
  isInRange: compare(cell, start, unit) > 0 && compare(cell, end, unit) < 0,
})

/** A third tap begins a new range; a tap on an end takes that end back; a single unit can be both ends. */
export function tapRange(range: Range, cell: Date, unit: Unit): Range {
  const { start, end } = range
  const { isStart, isEnd } = rangeMarks(cell, range, unit)
  if (start && end && !isStart && !isEnd) return { start: cell }
  if (isStart && isEnd) return {}
  if (isStart) return end ? { end } : { start, end: cell }
  if (isEnd) return { start }
  if (start) return cell < start ? { start: cell, end: start } : { start, end: cell }
  if (end) return cell < end ? { start: cell, end } : { end: cell }
  return { start: cell }
}

/** The chosen dates, in the order they were tapped. */
export function tapDate(chosen: Date[], cell: Date, unit: Unit, multiple: boolean) {
  if (chosen.some((date) => isSame(date, cell, unit))) return chosen.filter((date) => !isSame(date, cell, unit))
  return multiple ? [...chosen, cell] : [cell]
}
