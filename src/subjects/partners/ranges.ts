import { moment } from '@/common/util/moment'

/** First and last day, as "YYYY-MM-DD"; both empty until the user has chosen some. */
export interface Days {
  first: string
  last: string
}

export const figureRanges = [
  { value: 0, text: '今日' },
  { value: 1, text: '本周' },
  { value: 2, text: '本月' },
  { value: 3, text: '自定义' },
]
export const ownRange = 3

const day = (date: ReturnType<typeof moment>) => date.format('YYYY-MM-DD')

function daysOf(range: number, chosen: Days): Days {
  const today = moment()
  if (range === ownRange && chosen.first && chosen.last) return chosen
  if (range === 2) return { first: day(today.startOf()), last: day(today.endOf()) }
  // A week begins on its Monday.
  const weekday = (today.day() + 6) % 7
  if (range === 1) return { first: day(today.add(-weekday)), last: day(today.add(6 - weekday)) }
  return { first: day(today), last: day(today) }
}

/** From the first second of the range to its last one. */
export function spanOf(range: number, chosen: Days) {
  const { first, last } = daysOf(range, chosen)
  return { start_time: `${first} 00:00:00`, end_time: `${last} 23:59:59` }
}

export const orderRanges = [
  { value: 1, text: '近一月', days: 30 },
  { value: 2, text: '近7天', days: 7 },
  { value: 3, text: '近三月', days: 90 },
  { value: 4, text: '自定义' },
]
export const ownOrderRange = 4

/** The days up to today that a range of the order list names. */
export function latestDays(range: number): Days {
  const { days = 0 } = orderRanges.find(({ value }) => value === range) ?? {}
  return { first: day(moment().add(-days)), last: day(moment()) }
}

const between = (form: string, from: string, to: string) =>
  [from, to].map((date) => moment(date).format(form)).join('-')

/** "11.16-12.3" */
export const cycleText = (from: string, to: string) => (from && to ? between('M.D', from, to) : '')

/** "11月16-12月3日" */
export const writtenCycle = (from: string, to: string) => (from && to ? `${between('M月D', from, to)}日` : '')
