import { moment, twoDigits } from '@/common/util/moment'
import { dayPaid, type SignInDay } from '@contract/goods/dailyRewards'

export interface Cell {
  /** "MM.DD" */
  time: string
  /** 0 before today, 1 today, 2 after today. */
  theSameDay: 0 | 1 | 2
  /** 0 of the month before, 1 of this month, 2 of the next one. */
  timeState: 0 | 1 | 2
  /** Signed in and paid, or all work done. */
  isDone?: boolean
  red_envelope?: string
  /** Nobody misses a day before they have joined. */
  isBefore?: boolean
}

const textOf = (day: Date) => `${twoDigits(day.getMonth() + 1)}.${twoDigits(day.getDate())}`
const week = 7

/** Whole weeks from Monday on, with this month in them. `joined` is the moment from which on days count. */
export function buildCalendar(now: Date, joined?: string | null): Cell[] {
  const since = joined ? new Date(`${joined.slice(0, 10)}T00:00:00`).getTime() : Infinity
  const [year, month, today] = [now.getFullYear(), now.getMonth(), now.getDate()]
  const leading = (new Date(year, month, 1).getDay() + week - 1) % week
  const days = new Date(year, month + 1, 0).getDate()
  const cells = Math.ceil((leading + days) / week) * week
  return Array.from({ length: cells }, (_, at) => {
    const day = at - leading + 1
    const date = new Date(year, month, day)
    return {
      time: textOf(date),
      isBefore: date.getTime() < since,
      theSameDay: day < today ? 0 : day === today ? 1 : 2,
      timeState: day < 1 ? 0 : day > days ? 2 : 1,
    }
  })
}

const isPaid = ({ state }: SignInDay) => Number(state) === dayPaid

export function withRecords(cells: Cell[], records: SignInDay[]) {
  const known = new Map(records.map((record) => [moment(record.completion_date).format('MM.DD'), record]))
  return cells.map((cell) => {
    const record = known.get(cell.time)
    return record && isPaid(record) ? { ...cell, isDone: true, red_envelope: record.red_envelope } : cell
  })
}

/** How often the user has signed in in a month ("YYYY-MM"); nothing while that isn't known. */
export const countOf = (records: SignInDay[] | undefined, month: string) =>
  records?.filter((record) => record.completion_date.startsWith(month) && isPaid(record)).length

export function weekOfToday(cells: Cell[]) {
  const start = Math.floor(cells.findIndex(({ theSameDay }) => theSameDay === 1) / week) * week
  return cells.slice(start, start + week)
}

/** "03.05" reads 3.5. */
export const labelOf = ({ time, theSameDay }: Cell) => (theSameDay === 1 ? '今天' : time.replace(/0(?=\d)/g, ''))
