import { isEmpty } from './empty'

interface DateParts {
  year?: number | string
  /** 1 to 12. */
  month?: number | string
  date?: number | string
}

/** Texts are read as local time; a number is milliseconds since the epoch; nothing is now. */
export type MomentInput = string | number | Date | DateObject | DateParts | null | undefined

type AddUnit = 'years' | 'months' | 'month' | 'days' | 'day' | 'hours' | 'minutes' | 'seconds'
type DiffUnit = 'years' | 'days' | 'hours' | 'minutes' | '秒'

const day = 86_400_000
const lengths = { years: 365 * day, days: day, hours: 3_600_000, minutes: 60_000, seconds: 1000, 秒: 1000 }

/** Whole hours, minutes or days as clocks and dates show them. */
export const twoDigits = (value: number | string) => `${Math.floor(Number(value))}`.padStart(2, '0')

function readText(text: string) {
  const plain = text.replace('T', ' ').replace(' 上午', '').replace(' 下午', '')
  const gap = plain.includes(':') ? plain.indexOf(' ') : -1
  const [dateText, timeText] = gap < 0 ? [plain, ''] : [plain.slice(0, gap), plain.slice(gap + 1)]
  const parts = /^\s*(\d+)(?:[-/.](\d+))?(?:[-/.](\d+))?\s*$/.exec(dateText)
  if (!parts) return new Date(NaN)
  const [, year, month = 1, date = 1] = parts
  const [hours = 0, minutes = 0, seconds = 0, ...more] = timeText ? timeText.split(':').map((part) => parseInt(part)) : []
  return new Date(Number(year), Number(month) - 1, Number(date), hours, minutes, more.length ? 0 : seconds)
}

function readParts({ year, month, date }: DateParts) {
  const today = new Date()
  return new Date(
    Number(isEmpty(year, today.getFullYear())),
    Number(isEmpty(month, today.getMonth() + 1)) - 1,
    Number(isEmpty(date, today.getDate())),
  )
}

function read(input: MomentInput): Date {
  if (isEmpty(input)) return new Date()
  if (typeof input === 'string') return readText(input)
  if (typeof input === 'number' || input instanceof Date) return new Date(input)
  if (input instanceof DateObject) return input.dateTime()
  return readParts(input as DateParts)
}

/** One point in time, in the phone's local time. Nothing changes it: every operation gives a new one. */
class DateObject {
  /** Milliseconds since the epoch. Not private, or the type would be lost on its way through a `ref`. */
  readonly time: number

  constructor(input: MomentInput) {
    this.time = read(input).getTime()
  }

  isMoment() {
    return true
  }

  valueOf() {
    return this.time
  }

  dateTime() {
    return new Date(this.time)
  }

  year() {
    return this.dateTime().getFullYear()
  }

  /** 1 to 12. */
  months() {
    return this.dateTime().getMonth() + 1
  }

  /** The day of the week, 0 for Sunday to 6. */
  day() {
    return this.dateTime().getDay()
  }

  hour() {
    return this.dateTime().getHours()
  }

  minute() {
    return this.dateTime().getMinutes()
  }

  second() {
    return this.dateTime().getSeconds()
  }

  /** A month that lacks the day runs into the next one: 31 January and one month is 2 or 3 March. */
  add(amount: number | string, unit: AddUnit = 'days') {
    const count = Math.trunc(Number(amount))
    const date = this.dateTime()
    if (unit === 'years') date.setFullYear(date.getFullYear() + count)
    else if (unit === 'months' || unit === 'month') date.setMonth(date.getMonth() + count)
    else if (unit === 'hours' || unit === 'minutes' || unit === 'seconds') date.setTime(this.time + count * lengths[unit])
    else date.setDate(date.getDate() + count)
    return new DateObject(date)
  }

  /** Whole units from the other point in time to this one, rounded down. */
  diff(other?: MomentInput, unit: DiffUnit = 'days') {
    return Math.floor((this.time - read(other).getTime()) / lengths[unit])
  }

  isBefore(other: MomentInput, unit?: 'month') {
    const that = new DateObject(other)
    return unit === 'month' ? this.startOf().time < that.startOf().time : this.time < that.time
  }

  startOf(_unit?: 'month') {
    return new DateObject(new Date(this.year(), this.months() - 1, 1))
  }

  /** The last second of the month. */
  endOf(_unit?: 'month') {
    return new DateObject(new Date(this.year(), this.months(), 0, 23, 59, 59))
  }

  daysInMonth() {
    return this.endOf().dateTime().getDate()
  }

  /** From Monday to Saturday, 0 is the Monday of the same week; on a Sunday it is the one to come. */
  weekday(n: number) {
    return this.add(n - this.day() + 1)
  }

  /** How long ago the given text lies, as people say it. */
  from(text: string) {
    if (!text?.includes('-') || !text.includes(':')) return text
    const [now, then] = [new DateObject(Date.now()), new DateObject(text)]
    const minutes = now.diff(then, 'minutes')
    const hours = now.diff(then, 'hours')
    const days = now.diff(then)
    if (minutes < 10) return '刚刚'
    if (minutes <= 60) return `${minutes}分钟前`
    if (hours <= 24) return `${hours}小时前`
    if (days <= 5) return `${days}天前`
    return then.format('MM-DD HH:mm')
  }

  /** "Q" and "W" give the quarter and the day of the week as numbers, "周" its name; else a text by pattern. */
  format(pattern: 'Q' | 'W'): number
  format(pattern: 'newDate'): Date
  format(pattern: string): string
  format(pattern: string) {
    if (pattern === 'Q') return Math.ceil(this.months() / 3)
    if (pattern === 'W') return this.day()
    if (pattern === '周') return `周${'日一二三四五六'[this.day()]}`
    if (pattern === 'newDate') return this.dateTime()
    return Number.isNaN(this.time) ? '' : fill(pattern, this.dateTime())
  }
}

/** Each token is filled once. The single letters come last, when only their own places are left. */
function fill(pattern: string, date: Date) {
  const [month, day] = [date.getMonth() + 1, date.getDate()]
  return pattern
    .replace('YYYY', `${date.getFullYear()}`)
    .replace('MM', twoDigits(month))
    .replace('DD', twoDigits(day))
    .replace('HH', twoDigits(date.getHours()))
    .replace('mm', twoDigits(date.getMinutes()))
    .replace('ss', twoDigits(date.getSeconds()))
    .replace('M', `${month}`)
    .replace('D', `${day}`)
}

export const moment = (input?: MomentInput) => new DateObject(input)
