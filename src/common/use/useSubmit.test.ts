// @vitest-environment happy-dom
import { createApp, effectScope, ref } from 'vue'
import { expect, test, vi } from 'vitest'
import { announceShow, newHooks, onLook, pageKey, run, type Page } from '@/platform/page'
import { navigateBack, navigateTo, startPageStack, topPage, type PageRecord } from '@/platform/pageStack'
import { noAnswer } from '../service/http'
import { useSubmit } from './useSubmit'

/**
 * Paths stand for themselves, there are no tabs, and pages load at once, which is all these tests
 * need of navigation.
 */
const rules = { resolve: (path: string) => path, isTab: () => false, window: () => ({}), load: async () => ({}) }

/** A button on a page, and a server that answers when the test says so. */
function button(options?: Parameters<typeof useSubmit>[1], record?: PageRecord) {
  const app = createApp({})
  const page = { hooks: newHooks(), record: record ?? { id: 0 }, visible: ref(true) } as Page
  // Whatever the button injects is looked up in this app, so no component has to be mounted;
  // `runWithContext` below makes that possible.
  app.provide(pageKey, page)
  // There is one entry for each time the action ran, so its length tells how often something was
  // sent.
  const answers: { resolve(answer: unknown): void; reject(reason?: unknown): void }[] = []
  const action = () => new Promise((resolve, reject) => void answers.push({ resolve, reject }))
  const { busy, submit } = app.runWithContext(() => effectScope().run(() => useSubmit(action, options))!)
  // A timeout runs after the promise callbacks that are already queued, so the button has reacted
  // before a test looks at it.
  const settled = () => new Promise((resolve) => setTimeout(resolve))
  return {
    busy,
    answers,
    settled,
    tap: () => void submit(),
    answer: (answer: unknown) => (answers.at(-1)!.resolve(answer), settled()),
    // A rejection without a reason stands for a lost answer, as opposed to a refusal, which
    // resolves.
    lose: () => (answers.at(-1)!.reject(), settled()),
    show: () => run(page, 'show'),
    page,
    /** Another part of the same page. */
    beside: (setup: () => void) => app.runWithContext(() => effectScope().run(setup)),
  }
}

test('a second tap sends nothing until there is an answer', async () => {
  const { tap, answers, answer, busy } = button()
  tap()
  tap()
  expect(answers).toHaveLength(1)
  await answer({ success: true })
  expect(busy.value).toBe(false)
})

test('after a success the button waits for the page to leave, and takes taps when the user is back', async () => {
  const { tap, answer, show, busy } = button({ leaves: true })
  tap()
  await answer({ success: false })
  expect(busy.value).toBe(false)
  tap()
  // WeChat was open in between.
  await show()
  // Being shown does not free the button while its request is still under way.
  expect(busy.value).toBe(true)
  await answer({ success: true })
  // The success alone keeps it busy; the next show frees it.
  expect(busy.value).toBe(true)
  await show()
  expect(busy.value).toBe(false)
})

test('after a lost answer the state is read again before the next tap counts', async () => {
  let known = () => {}
  const { tap, lose, busy } = button({ recheck: () => new Promise<void>((resolve) => (known = resolve)) })
  tap()
  await lose()
  // `recheck` has begun but not ended, and the button stays busy until `known` is called.
  expect(busy.value).toBe(true)
  known()
  await new Promise((resolve) => setTimeout(resolve))
  expect(busy.value).toBe(false)
})

test.each([
  ['sends nothing more where it was done', 'done', 1],
  ['sends it again where it was not', false, 2],
])('whoever taps after a lost answer first learns what became of it, and %s', async (_, outcome, sent) => {
  startPageStack({ ...rules, entry: '/list', afterLast: () => {} })
  let isLineAway = true
  const recheck = vi.fn(() => (isLineAway ? noAnswer() : Promise.resolve(outcome)))
  for (const back of ['by the next tap', 'by the line’s return']) {
    isLineAway = true
    // The counts below are those of one round, so the calls of the round before are cleared.
    recheck.mockClear()
    const { tap, lose, answers, show, settled } = button({ recheck }, topPage())
    tap()
    await lose()
    tap()
    await settled()
    // One recheck followed the loss and one the second tap. Both failed, so it is still unknown
    // what became of the request and nothing is sent again.
    expect([recheck.mock.calls.length, answers.length]).toEqual([2, 1])
    isLineAway = false
    if (back === 'by the next tap') {
      tap()
      await settled()
      // The third recheck gets through. After 'done' it stays at one request, while `false` lets
      // the same tap send a second.
      expect(answers).toHaveLength(sent)
    } else {
      await show()
      // The return of the line settles what became of it but sends nothing by itself, even where
      // it was not done; that takes another tap.
      expect([recheck.mock.calls.length, answers.length]).toEqual([3, 1])
      await show()
    }
    // Once the outcome is known, showing the page again asks no more.
    expect(recheck).toHaveBeenCalledTimes(3)
  }
})

test('where a button has no way of its own to learn what became of it, the page reads again what it shows', async () => {
  const { tap, lose, page, beside } = button()
  const read: string[] = []
  page.hooks.show.add(() => read.push('on show'))
  beside(() => onLook(() => read.push('record')))
  tap()
  await lose()
  // Without a `recheck`, both the show hooks and the records run again, unlike after a refusal,
  // where the hooks are left alone.
  expect(read).toEqual(['on show', 'record'])
})

test('after a refusal the page reads its records again, and what it does when it is shown is left alone', async () => {
  const { tap, answer, page, beside } = button()
  const read: string[] = []
  page.hooks.show.add(() => read.push('on show'))
  beside(() => onLook(() => read.push('record')))
  for (const result of [{ success: true }, false, { success: false }]) {
    tap()
    await answer(result)
  }
  // The three answers together lead to one reading of the record and no run of the show hook.
  expect(read).toEqual(['record'])
})

test('whoever goes back before the answer has it on the page below, which reads its state again', async () => {
  startPageStack({ ...rules, entry: '/list', afterLast: () => {} })
  navigateTo('/form')
  // The button belongs to the form, which is on top of the stack at this moment and is left before
  // the answer comes.
  const { tap, answer } = button({ leaves: true }, topPage())
  let shown = 0
  const list = { hooks: newHooks(), visible: ref(true) } as unknown as Page
  list.hooks.show.add(() => shown++)
  tap()
  navigateBack(1, 'arrow')
  // The list has to be announced as the page now shown, which counts once; the late success then
  // makes it run its show hooks a second time.
  await announceShow(list)
  expect(shown).toBe(1)
  await answer({ success: true })
  expect(shown).toBe(2)
})

test('what was sent is asked for again, whatever has been typed since', async () => {
  const amount = ref(10)
  const asked: number[] = []
  async function pay(_amount: number) {
    // The field changes while the request is under way. `recheck` must still get the 10 that was
    // passed to `submit`, or it would ask about an amount that was never sent.
    amount.value = 500
    // The line is gone.
    return Promise.reject()
  }
  const { submit } = effectScope().run(() => useSubmit(pay, { recheck: (sent) => asked.push(sent) }))!
  await submit(amount.value)
  expect(asked).toEqual([10])
})
