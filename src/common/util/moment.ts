import { isEmpty } from './empty'
import { serverNow } from './serverTime'

interface DateParts {
  year?: number | string
  /** 1 to 12. */
  month?: number | string
  date?: number | string
}

/**
 * Texts are times of China, as the servers write them, wherever the phone is. A `Date` is a day in a calendar and
 * stands for what it shows on this phone, so now is `moment()` and never `new Date()`. A number is milliseconds since
 * the epoch; nothing is now, by the servers' clock: which day it is, and whether something is over, they decide.
 */
export type MomentInput = string | number | Date | DateObject | DateParts | null | undefined

type AddUnit = 'years' | 'months' | 'month' | 'days' | 'day' | 'hours' | 'minutes' | 'seconds'
type DiffUnit = 'years' | 'days' | 'hours' | 'minutes' | '秒'

const day = 86_400_000
const lengths = { years: 365 * day, days: day, hours: 3_600_000, minutes: 60_000, seconds: 1000, 秒: 1000 }

const chinaOffset = 8 * lengths.hours
/** The point in time at which clocks in China show this. */
const pointAt = (...shown: Parameters<typeof Date.UTC>) => Date.UTC(...shown) - chinaOffset
/** What clocks in China show, in the UTC parts of a date. */
const clockAt = (time: number) => new Date(time + chinaOffset)

/** Whole hours, minutes or days as clocks and dates show them. */
export const twoDigits = (value: number | string) => `${Math.floor(Number(value))}`.padStart(2, '0')

function readText(text: string) {
  const plain = text.replace('T', ' ').replace(' 上午', '').replace(' 下午', '')
  const gap = plain.includes(':') ? plain.indexOf(' ') : -1
  const [dateText, timeText] = gap < 0 ? [plain, ''] : [plain.slice(0, gap), plain.slice(gap + 1)]
  const parts = /^\s*(\d+)(?:[-/.](\d+))?(?:[-/.](\d+))?\s*$/.exec(dateText)
  if (!parts) return NaN
  const [, year, month = 1, date = 1] = parts
  const [hours = 0, minutes = 0, seconds = 0, ...more] = timeText
    ? timeText.split(':').map((part) => parseInt(part))
    : []
  return pointAt(Number(year), Number(month) - 1, Number(date), hours, minutes, more.length ? 0 : seconds)
}

function readParts({ year, month, date }: DateParts) {
  const today = clockAt(serverNow())
  return pointAt(
    Number(isEmpty(year, today.getUTCFullYear())),
    Number(isEmpty(month, today.getUTCMonth() + 1)) - 1,
    Number(isEmpty(date, today.getUTCDate())),
  )
}

const readDate = (date: Date) => date.getTime() - date.getTimezoneOffset() * lengths.minutes - chinaOffset

function read(input: MomentInput): number {
  if (isEmpty(input)) return serverNow()
  if (typeof input === 'string') return readText(input)
  if (typeof input === 'number') return input
  if (input instanceof Date) return readDate(input)
  return input instanceof DateObject ? input.time : readParts(input as DateParts)
}

/** One point in time, told in China's time. Nothing changes it: every operation gives a new one. */
class DateObject {
  /** Milliseconds since the epoch. Not private, or the type would be lost on its way through a `ref`. */
  readonly time: number

  constructor(input: MomentInput) {
    this.time = read(input)
  }

  isMoment() {
    return true
  }

  valueOf() {
    return this.time
  }

  /** For calendars, which draw a `Date` by what it shows on this phone. */
  dateTime() {
    const clock = clockAt(this.time)
    const [year, month, date] = [clock.getUTCFullYear(), clock.getUTCMonth(), clock.getUTCDate()]
    return new Date(year, month, date, this.hour(), this.minute(), this.second(), clock.getUTCMilliseconds())
  }

  year() {
    return clockAt(this.time).getUTCFullYear()
  }

  /** 1 to 12. */
  months() {
    return clockAt(this.time).getUTCMonth() + 1
  }

  /** The day of the week, 0 for Sunday to 6. */
  day() {
    return clockAt(this.time).getUTCDay()
  }

  hour() {
    return clockAt(this.time).getUTCHours()
  }

  minute() {
    return clockAt(this.time).getUTCMinutes()
  }

  second() {
    return clockAt(this.time).getUTCSeconds()
  }

  /** A month that lacks the day runs into the next one: 31 January and one month is 2 or 3 March. */
  add(amount: number | string, unit: AddUnit = 'days') {
    const count = Math.trunc(Number(amount))
    const clock = clockAt(this.time)
    if (unit === 'years') clock.setUTCFullYear(clock.getUTCFullYear() + count)
    else if (unit === 'months' || unit === 'month') clock.setUTCMonth(clock.getUTCMonth() + count)
    else clock.setTime(clock.getTime() + count * (unit === 'day' ? lengths.days : lengths[unit]))
    return new DateObject(clock.getTime() - chinaOffset)
  }

  /** Whole units from the other point in time to this one, rounded down. */
  diff(other?: MomentInput, unit: DiffUnit = 'days') {
    return Math.floor((this.time - read(other)) / lengths[unit])
  }

  isBefore(other: MomentInput, unit?: 'month') {
    const that = new DateObject(other)
    return unit === 'month' ? this.startOf().time < that.startOf().time : this.time < that.time
  }

  startOf(_unit?: 'month') {
    return new DateObject(pointAt(this.year(), this.months() - 1, 1))
  }

  /** The last second of the month. */
  endOf(_unit?: 'month') {
    return new DateObject(pointAt(this.year(), this.months(), 0, 23, 59, 59))
  }

  daysInMonth() {
    return clockAt(this.endOf().time).getUTCDate()
  }

  /** From Monday to Saturday, 0 is the Monday of the same week; on a Sunday it is the one to come. */
  weekday(n: number) {
    return this.add(n - this.day() + 1)
  }

  /** How long ago the given text lies, as people say it. */
  from(text: string) {
    if (!text?.includes('-') || !text.includes(':')) return text
    const [now, then] = [new DateObject(serverNow()), new DateObject(text)]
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
    return Number.isNaN(this.time) ? '' : fill(pattern, clockAt(this.time))
  }
}

/** Each token is filled once. The single letters come last, when only their own places are left. */
function fill(pattern: string, clock: Date) {
  const [month, day] = [clock.getUTCMonth() + 1, clock.getUTCDate()]
  return pattern
    .replace('YYYY', `${clock.getUTCFullYear()}`)
    .replace('MM', twoDigits(month))
    .replace('DD', twoDigits(day))
    .replace('HH', twoDigits(clock.getUTCHours()))
    .replace('mm', twoDigits(clock.getUTCMinutes()))
    .replace('ss', twoDigits(clock.getUTCSeconds()))
    .replace('M', `${month}`)
    .replace('D', `${day}`)
}

export const moment = (input?: MomentInput) => new DateObject(input)
