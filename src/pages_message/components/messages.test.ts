/*
 * Checks which page a message's first button leads to, and how its time is written relative to a
 * fixed today.
 */
import { expect, test, vi } from 'vitest'
import type { SmsMessage } from '@contract/messages'
import { pageOf, shortTime, type Kind } from './messages'

// shortTime asks for the current time itself; without a fixed clock its test would fail on other
// days.
vi.useFakeTimers({ now: new Date('2026-05-01 12:00:00') })

/**
 * The second button is there to show that only the first counts.
 */
const button = (content: string) =>
  JSON.stringify([
    { text: '查看', content },
    { text: '不看', content: 'other' },
  ])

// '[]' has no first button, and 'null' throws when it is destructured; buttonOf turns both into an
// empty button.
test.each<[Kind, string, string, unknown]>([
  ['work', button('task-index'), '{"state":1}', { name: 'task-index', params: { state: 1 } }],
  ['user', button('task-index'), '{"state":1}', { name: 'task-index', params: { state: 1, source: 'message' } }],
  ['user', button('button_content'), '{}', undefined],
  ['user', button(''), '{}', undefined],
  ['work', button('task-index'), 'state=1', undefined],
  ['work', '[]', '{}', undefined],
  ['work', 'null', '{}', undefined],
])('a %s message with the button %s and the parameters %s', (kind, buttons, param, page) => {
  expect(pageOf({ buttons, param } as SmsMessage, kind)).toEqual(page)
})

test('only a message of today is shown without its date', () => {
  const times = ['2026-05-01 08:05:00', '2026-04-30 23:59:00', '2025-05-01 08:05:00']
  // The third time has today's day and month but another year, so it keeps its date.
  expect(times.map(shortTime)).toEqual(['08:05', '04-30 23:59', '05-01 08:05'])
})
