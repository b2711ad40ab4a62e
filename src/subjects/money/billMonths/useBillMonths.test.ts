/*
 * Drives useBillMonths against a server operated by hand, so that a test decides when a month is
 * answered and whether that succeeds. Most calls to the list are started without waiting, because
 * their promises end only after the test has given the answers.
 */
import { effectScope } from 'vue'
import { expect, test } from 'vitest'
import { placeOf, useBillMonths } from './useBillMonths'

const newest = ['12', '11', '10', '09', '08', '07', '06', '05', '04', '03', '02', '01'].map((month) => `2026-${month}`)
const envelope = <Result>(result: Result) => ({ success: true, code: 200, message: '', result })

/** A server whose answers are given by hand, as late and in the order that a case wants. */
function server(months = newest) {
  const asked: string[] = []
  const open = new Map<string, (succeeds: boolean) => void>()
  // The composable registers onScopeDispose, which outside a component needs a scope of its own.
  const list = effectScope().run(() =>
    useBillMonths<{ id: string }>({
      months: async () => envelope(months.map((month) => ({ month }))),
      bills: (month) =>
        new Promise<never>((resolve, reject) => {
          asked.push(month.slice(5))
          // The id begins with the month, so a test can tell when bills have landed in the wrong
          // one.
          const page = envelope({ records: [{ id: `${month} ${asked.length}` }] })
          open.set(month.slice(5), (succeeds) => (succeeds ? resolve(page as never) : reject()))
        }),
    }),
  )!
  // The timer fires after the pending promise callbacks, so by then the list has gone as far as it
  // can without a new answer.
  const settled = () => new Promise((resolve) => setTimeout(resolve))
  return {
    list,
    asked,
    async answer(month: string, succeeds = true) {
      await settled()
      open.get(month)!(succeeds)
      await settled()
    },
    async answerAll() {
      // An answer may bring the request for the next month, so this goes on until a round asks
      // nothing new. Answering a settled promise again has no effect.
      for (let before = -1; before !== asked.length; await settled()) {
        before = asked.length
        await settled()
        open.forEach((answer) => answer(true))
      }
    },
    shown: () => list.shown.value.map(({ month }) => month.slice(5)).join(' '),
  }
}

test('opens five months at a time, one after the other, down to the first', async () => {
  const { list, asked, answer, answerAll, shown } = server()
  void list.load()
  await answer('12')
  expect([asked, shown(), list.status.value]).toEqual([['12', '11'], '12', 'loading'])
  await answerAll()
  expect(shown()).toBe('12 11 10 09 08')
  void list.more()
  await answerAll()
  expect([shown(), list.finished.value]).toEqual(['12 11 10 09 08 07 06 05 04 03', false])
  void list.more()
  await answerAll()
  expect([shown(), list.finished.value]).toEqual([newest.map((month) => month.slice(5)).join(' '), true])
})

test('begins with a chosen month, and pulling down adds newer ones until the newest are there', async () => {
  const { list, answerAll, shown } = server()
  void list.load()
  await answerAll()
  void list.openAt(3)
  await answerAll()
  expect(shown()).toBe('09 08 07 06 05')
  // Place 3 is month 09. The first pull moves the top from 3 to 1, the second from 1 to 0, and the
  // third starts afresh with the newest five.
  for (const longer of ['11 10 09 08 07 06 05', '12 11 10 09 08 07 06 05', '12 11 10 09 08']) {
    void list.refresh()
    await answerAll()
    expect(shown()).toBe(longer)
  }
})

test('a late answer fills no month of the list that was asked for since', async () => {
  const { list, asked, answer, answerAll, shown } = server()
  void list.load()
  await answer('12')
  void list.openAt(7)
  // While this waits, 05 is asked for. The answer for 11 then belongs to an older question, so it
  // is dropped and 10 is not asked for.
  await answer('11')
  expect(asked).toEqual(['12', '11', '05'])
  await answerAll()
  expect(shown()).toBe('05 04 03 02 01')
  expect(list.shown.value.every(({ month, bills }) => bills![0]!.id.startsWith(month))).toBe(true)
})

test('a month that fails can be asked for again, and nothing that was seen is lost', async () => {
  const { list, asked, answer, answerAll, shown } = server()
  void list.load()
  await answer('12')
  await answer('11', false)
  expect([shown(), list.status.value]).toEqual(['12', 'failed'])
  void list.retry()
  await answerAll()
  // After its failure 11 is still first in the waiting list, so it is asked for twice and 12 only
  // once.
  expect([shown(), asked.join(' ')]).toEqual(['12 11 10 09 08', '12 11 11 10 09 08'])

  void list.load()
  await answer('12', false)
  expect([shown(), list.status.value]).toEqual(['12 11 10 09 08', 'failed'])
})

test('the list of a new user is empty and complete', async () => {
  const { list, shown } = server([])
  await list.load()
  expect([shown(), list.finished.value, list.status.value]).toEqual(['', true, 'idle'])
})

test.each([
  ['2026-10', 1],
  ['2026-09', 1],
  ['2026-12', 0],
  ['2025-01', 2],
])('%s opens place %d of December, October and August', (month, place) => {
  // For 2026-09 the last listed month that is not older is 2026-10, at place 1; for 2025-01 it is
  // 2026-08, at place 2.
  expect(placeOf([{ month: '2026-12' }, { month: '2026-10' }, { month: '2026-08' }], month)).toBe(place)
})
