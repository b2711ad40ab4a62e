/*
 * Checks the month grid and the shift between months on dates chosen for their edges: a February
 * of exactly four weeks, a March that needs six, and the turn of a year.
 */
import { expect, it } from 'vitest'
import type { PlannedSettlement } from '@contract/money'
import { monthCells, shiftMonth } from './calendar'

it.each([
  ['2027-02', 28, '2027-02-01', '2027-02-28'],
  ['2026-03', 42, '2026-02-23', '2026-04-05'],
  ['2026-12', 35, '2026-11-30', '2027-01-03'],
])('%s fills %i cells from %s to %s', (month, count, first, last) => {
  const cells = monthCells(month)
  expect([cells.length, cells[0]?.time, cells.at(-1)?.time]).toEqual([count, first, last])
  expect(cells.filter(({ timeState }) => timeState === 1).every(({ time }) => time.startsWith(month))).toBe(true)
})

it('warns of days whose settlement has failed or lacks money, and leaves other months empty', () => {
  const day = (date: string, ...states: (number | string)[]) => ({
    date,
    list: states.map((implementation_status) => ({ implementation_status }) as PlannedSettlement),
  })
  // The state '3' given as text still warns, since states are compared as numbers. The first of
  // April does stand in March's grid, but only cells of the shown month look up their settlements,
  // so it stays empty.
  const days = [day('2026-03-05', 1, 2), day('2026-03-06', 2, '3'), day('2026-03-07', 0), day('2026-04-01', 0)]
  const marked = monthCells('2026-03', days).filter(({ promptData }) => promptData.length)
  expect(marked.map(({ time, warnState }) => [time, warnState])).toEqual([
    ['2026-03-05', false],
    ['2026-03-06', true],
    ['2026-03-07', true],
  ])
})

it('goes from month to month across the years', () => {
  expect([shiftMonth('2026-12', 1), shiftMonth('2027-01', -1)]).toEqual(['2027-01', '2026-12'])
})
