/*
 * Checks the wording of the time left, the lines shown for each status of a take, and whether its
 * pay has arrived. The time is passed in as `now` wherever a result depends on it, so the cases
 * don't age.
 */
import { describe, expect, it } from 'vitest'
import type { MyTaskRow, TakeState } from '@contract/tasks/takes'
import { linesOf, payOf, timeLeft } from './lines'

const now = new Date('2026-03-10 12:00:00').valueOf()

// A date without a time lasts until the end of its day: from noon that leaves 11 full hours.
// 2026-06-18 is 100 days away and so is capped at 99+, and a deadline that has passed gives 0
// hours.
it.each([
  ['2026-03-13', '预计剩余3天11个小时'],
  ['2026-03-10', '预计剩余11个小时'],
  ['2026-03-10 13:30:00', '预计剩余1个小时'],
  ['2026-06-18', '预计剩余99+天11个小时'],
  ['2026-03-09', '预计剩余0个小时'],
])('words the time until %s', (deadline, text) => {
  expect(timeLeft(deadline, now)).toBe(text)
})

describe('the times of a take', () => {
  const row = {
    end_date: '2026-03-05',
    create_time: '2026-03-01 09:00:00',
    feedback_deadline: '2026-03-12',
    feedback_time: '2026-03-08 10:00:00',
    revenue_settlement_time: '2026-03-15 10:00:00',
  } as MyTaskRow

  // Each row names the labels for a merchant's work first, then those for the platform's own.
  // Lines without an `official` mark, such as 反馈截止时间, appear in both.
  it.each<[status: TakeState, ofMerchant: string[], official: string[]]>([
    [0, ['报名结束时间', '工作结束时间'], []],
    [10, ['反馈截止时间'], ['反馈截止时间']],
    [20, ['报名结束时间', '工作结束时间'], ['工作领取时间']],
    [30, ['报名结束时间', '工作结束时间'], ['工作反馈时间']],
    [46, [], []],
    [48, ['工作结束时间'], []],
    [51, ['到账时间'], ['到账时间']],
    [70, [], []],
  ])('at %i', (status, ofMerchant, official) => {
    const labels = (is_level_system_task: number) =>
      linesOf({ ...row, status, is_level_system_task }, now).map(({ label }) => label)
    expect([labels(0), labels(1)]).toEqual([ofMerchant, official])
  })

  it('tell whether a pay is still to come', () => {
    const pay = (status: TakeState, day: string) => payOf({ ...row, status, revenue_settlement_time: day }, now)
    // At status 50 the arrival date decides: the 15th is after `now`, the 1st before it. Status 46
    // has no pay to tell of, whatever the date.
    expect([pay(50, '2026-03-15 10:00:00'), pay(50, '2026-03-01 10:00:00'), pay(46, '')]).toEqual([
      'expected',
      'paid',
      undefined,
    ])
  })

  it('leave out what nobody knows yet', () => {
    // The null deadline becomes an empty text, and its line is filtered out. `now` can be left out
    // because neither line at this status counts down.
    expect(linesOf({ ...row, status: 0, is_level_system_task: 0, feedback_deadline: null })).toEqual([
      { label: '报名结束时间', text: '2026-03-05 23:59:59' },
    ])
  })
})
