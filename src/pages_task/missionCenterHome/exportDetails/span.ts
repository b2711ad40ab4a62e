import { formatDateDaysBefore } from '@/common/util/dateText'

/** What the bills of a span are asked for by; the server knows the days of the fixed ones. */
export const spans = [
  { text: '近一周', dateType: 'week', days: 7 },
  { text: '近一月', dateType: 'month', days: 30 },
  { text: '自定义时间', dateType: 'custom' },
] as const

export interface Span {
  /** "YYYY-MM-DD". */
  start: string
  end: string
}

/** The days of a fixed span, which ends yesterday. */
export const fixedSpan = (days: number, yesterday: string): Span => ({
  start: formatDateDaysBefore(yesterday, days),
  end: yesterday,
})

/**
 * From when to when a date can be chosen: never after yesterday, and on the right side of the other date once that was
 * chosen.
 */
export function limitsOf(which: keyof Span, { start, end }: Span, yesterday: string) {
  const first = which === 'end' && start !== yesterday ? start : '1990-01-01'
  return { first, last: which === 'start' ? end : yesterday }
}
