import { isEmpty } from './empty'
import { moment, type MomentInput } from './moment'
import { serverNow } from './serverTime'

/** The date and time texts that travel to and from the servers, in China's time. */

const dateWith = (separator?: string) => ['YYYY', 'MM', 'DD'].join(separator || '-')

export const formatNowDateTime = (separator?: string) => moment().format(`${dateWith(separator)} HH:mm:ss`)

export const formatNowDate = (separator?: string) => moment().format(dateWith(separator))

export const formatYesterdayDate = (separator?: string) => moment().add(-1).format(dateWith(separator))

export const formatDateDaysBefore = (date: string, days: number | string) =>
  moment(date).add(-Number(days)).format('YYYY-MM-DD')

const dateForm = /^\d+[-/]\d{1,2}[-/]\d{1,2}( \d{1,2}:\d{1,2}(:\d{1,2})?)?$/
const timeOf = (text: string) => (dateForm.test(text) ? moment(text).valueOf() : NaN)

/** 1 when the first is later, -1 when it is earlier, 0 when they are equal or one is no date. */
export const compareDateText = (first: string, second: string) => Math.sign(timeOf(first) - timeOf(second)) || 0

export const replaceDateDashes = (text: string, separator: string) => text.replaceAll('-', separator)

/** Only other builds of the app call it. */
export const sliceDateText = (text: string, separator: string, start: number | string, end: number | string) =>
  replaceDateDashes(text.slice(Number(start), Number(end)), separator)

/** When it is over, in milliseconds. A date alone ends with its day. */
export const endTime = (end: MomentInput) =>
  moment(typeof end === 'string' && !end.includes(':') ? `${end} 23:59:59` : end).valueOf()

/** Whether something still runs that the servers end at that time; nothing runs without an end. */
export const isAhead = (end: MomentInput, now = serverNow()) => !isEmpty(end) && moment(end).valueOf() > now

/** What is left until the end, in the parts a countdown shows; all zero once it is over. */
export function remainingTime(end: MomentInput, now = serverNow()) {
  const last = isEmpty(end) ? now : endTime(end)
  const seconds = Math.max(0, Math.round((last - now) / 1000)) || 0
  return {
    day: Math.floor(seconds / 86_400),
    h: Math.floor(seconds / 3600) % 24,
    m: Math.floor(seconds / 60) % 60,
    s: seconds % 60,
  }
}

export interface HalfMonth {
  /** 3 is the period of today, 1 the oldest. */
  id: number
  name: string
  start: string
  end: string
}

/** Earnings are settled from the 1st to the 15th and from the 16th to the month's end. The last three, newest first. */
export function halfMonths(): HalfMonth[] {
  const today = moment()
  const current = today.format('DD') > '15' ? 1 : 0
  return [0, 1, 2].map((back) => {
    const month = today.startOf().add(Math.floor((current - back) / 2), 'months')
    const secondHalf = (current - back) % 2 !== 0
    const lastDay = secondHalf ? month.daysInMonth() : 15
    return {
      id: 3 - back,
      name: `${month.months()}月${secondHalf ? 16 : 1}-${lastDay}日`,
      start: month.format(`YYYY-MM-${secondHalf ? 16 : '01'}`),
      end: month.format(`YYYY-MM-${lastDay}`),
    }
  })
}

const find = (id: number) => halfMonths().find((period) => period.id === id)

/** One field of one half-month, for other builds of the app; the empty text for a number that names no period. */
export const halfMonthPeriodHelpers = {
  getStart: (id: number) => find(id)?.start ?? '',
  getEnd: (id: number) => find(id)?.end ?? '',
  dateTime: (id: number) => find(id)?.name ?? '',
}

/** "12月1-15日", of two days "YYYY-MM-DD". */
export const periodLabel = (start: string, end: string) =>
  `${Number(start.slice(5, 7))}月${Number(start.slice(8, 10))}-${end.slice(8, 10)}日`
