import { moment } from '@/common/util/moment'
import { settlementStates as states, type FundPlan, type PlannedSettlement } from '@contract/money'

export interface CalendarCell {
  /** "YYYY-MM-DD". */
  time: string
  /** 0 a day of the month before, 1 of the month shown, 2 of the next one. */
  timeState: 0 | 1 | 2
  promptData: PlannedSettlement[]
  /** A settlement has failed or lacks money. */
  warnState: boolean
}

export type Days = FundPlan['list']

const warns = ({ implementation_status: state }: PlannedSettlement) =>
  Number(state) === states.failed || Number(state) === states.short

/** The days of a month ("YYYY-MM") in whole weeks, which begin on Monday. */
export function monthCells(month: string, days: Days = []): CalendarCell[] {
  const first = moment(`${month}-01`)
  const before = (first.day() + 6) % 7
  const length = first.daysInMonth()
  const after = (7 - ((before + length) % 7)) % 7
  return Array.from({ length: before + length + after }, (_, at) => {
    const time = first.add(at - before).format('YYYY-MM-DD')
    const timeState = at < before ? 0 : at < before + length ? 1 : 2
    const promptData = (timeState === 1 && days.find(({ date }) => date === time)?.list) || []
    return { time, timeState, promptData, warnState: promptData.some(warns) }
  })
}

export const shiftMonth = (month: string, by: number) => moment(`${month}-01`).add(by, 'months').format('YYYY-MM')
