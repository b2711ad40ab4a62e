/*
 * Checks the two texts of a browsing entry, with stays on both sides of the minute: 59 seconds, 60
 * and 125.
 */
import { expect, test } from 'vitest'
import { trackText, trackTime } from './tracks'

test.each([
  [{ create_time: '2026-05-01 07:30:00', page: '首页', second: 59 }, '浏览 首页', '05-01 07:30 · 停留59秒'],
  [{ create_time: '2026-05-01 07:30:00', page: '', content: '签到', second: 60 }, '签到', '05-01 07:30 · 停留1分0秒'],
  [{ create_time: '2026-05-01 07:30:00', second: 125 }, '-', '05-01 07:30 · 停留2分5秒'],
  [{ second: 0 }, '-', ''],
])('%j reads "%s", "%s"', (entry, text, time) => {
  expect([trackText(entry), trackTime(entry)]).toEqual([text, time])
})
