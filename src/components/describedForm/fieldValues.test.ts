/*
 * Pins down how field values are turned into defaults, picker limits, saved texts, script values
 * and shown texts. Each case builds a small field description and passes it to one conversion,
 * with a sheet's differences where the result depends on them. The clock is frozen before every
 * test, because defaults and limits are counted from now.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { ControlKind, FormField } from '@contract/forms/descriptions'
import { childrenInputAdd, feedback, formComponent } from './differences'
import { defaultOf, disabledDate, isSame, readValue, savedValue, shownValue, transformMoney } from './fieldValues'

const field = (kind: ControlKind, more: Partial<FormField> = {}): FormField => ({
  id: '1',
  attributeCode: 'it',
  showName: '它',
  dictObjectControlTypeName: kind,
  dictObjectControlTypeId: kind,
  ...more,
})

// Month 0 is January, so now is 2026-01-31 08:09:10. The last day of a month makes steps of a day
// or more cross into February.
beforeEach(() => void vi.useFakeTimers({ now: new Date(2026, 0, 31, 8, 9, 10) }))
afterEach(() => void vi.useRealTimers())

// The number counts days for dates, minutes for times and years for years, and may arrive as text.
// A default of 0 means now and isn't taken as empty, while an upload ignores its default.
it.each<[ControlKind, string | number, string]>([
  ['date', 0, '2026-01-31'],
  ['date', '-1', '2026-01-30'],
  ['datehalf', 1, '2026-02-01'],
  ['datetime', 30, '2026-01-31 08:39:10'],
  ['time', 0, '08:09:10'],
  ['year', -1, '2025'],
  ['day', 0, '31'],
  ['input', 7, '7'],
  ['photo', 3, ''],
])('a new %s field with the default %s begins with "%s"', (kind, inputDefaultValue, begins) => {
  expect(defaultOf(field(kind, { inputDefaultValue }), formComponent)).toBe(begins)
})

it('a month begins as the sheet writes it', () => {
  // From the middle of the month, adding one lands in February without touching the question of
  // day 31.
  vi.setSystemTime(new Date(2026, 0, 15))
  const month = field('month', { inputDefaultValue: 1 })
  expect([formComponent, feedback].map((sheet) => defaultOf(month, sheet))).toEqual(['2026-02', '02'])
})

// Plain numbers count days from today: 31 January plus 30 is 2 March, as February has 28 days. In
// brackets the months count from the current one, so (1月10日) is 10 February. A part without an
// operator sets no limit.
it.each([
  ['>=0&<=30', '2026-01-31', '2026-03-02'],
  ['==5', '2026-02-05', '2026-02-05'],
  ['> 5', '2026-02-05', ''],
  ['>=(0月1日)&<=(1月10日)', '2026-01-01', '2026-02-10'],
  ['', '', ''],
  ['most', '', ''],
])('the limits "%s" offer days from "%s" to "%s"', (inputValueParam, first, last) => {
  const limited = field('date', { inputValueParam })
  expect([disabledDate(limited, 'start'), disabledDate(limited, 'end')]).toEqual([first, last])
})

// Only text that starts with four digits is reformatted, so "5", "08:30" and "02" pass unchanged.
it('sends dates in the format of the table, and leaves alone what is none', () => {
  const sent = (kind: ControlKind, value: string, sheet = formComponent) => savedValue(field(kind), value, sheet)
  expect(sent('datetime', '2026-01-31 08:09')).toBe('2026-01-31 08:09:00')
  expect(sent('datetime', '2026-01-31 08:09:10', feedback)).toBe('2026-01-31 08:09')
  expect([sent('day', '5'), sent('time', '08:30'), sent('month', '02'), sent('checkbox', '1,2')]).toEqual([
    '5',
    '08:30',
    '02',
    '1,2',
  ])
})

// Without `typedValues`, as in `feedback`, the text keeps its trailing zero.
it('gives scripts numbers where the sheet knows them', () => {
  expect(readValue(field('int'), '', childrenInputAdd)).toBe(0)
  expect(readValue(field('double'), '2.50', childrenInputAdd)).toBe(2.5)
  expect(readValue(field('double'), '2.50', feedback)).toBe('2.50')
})

it('shows the text of a choice, and nothing for what only stands for nothing', () => {
  const fromDict = field('select', { dictObjectElementValueTypeId: 'dict' })
  expect(shownValue(fromDict, { it: 3, it_name: '客服部' })).toBe('客服部')
  expect(shownValue(fromDict, { it: 3 })).toBe('3')
  expect(shownValue(field('datetime'), { it: '2024-03-05 08:09:10' })).toBe('2024-03-05 08:09')
  for (const nothing of ['setEmptyZor', 'null', 'undefined', '&nbsp;', null])
    expect(shownValue(field('input'), { it: nothing })).toBe('')
})

// Only the part before the point is grouped, so 2345 stays as it is.
it('groups the digits of money that has a point', () => {
  expect(['', 2345.5, 2345, '1234567.89'].map(transformMoney)).toEqual(['0', '2,345.5', '2345', '1,234,567.89'])
})

// An empty value is never converted to a number; otherwise '' would equal 0.
it('compares as scripts do: by what a value says, not by its type', () => {
  expect([
    isSame('1', 1),
    isSame('1.0', 1),
    isSame('', null),
    isSame('null', ''),
    isSame('1', 2),
    isSame('', 0),
  ]).toEqual([true, true, true, true, false, false])
})
