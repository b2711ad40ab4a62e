import { createApp, effectScope } from 'vue'
import { expect, test } from 'vitest'
import { newHooks, pageKey, run, type Page } from '@/platform/page'
import { useSubmit } from './useSubmit'

/** A button on a page, and a server that answers when the test says so. */
function button(options?: Parameters<typeof useSubmit>[1]) {
  const app = createApp({})
  const page = { hooks: newHooks() } as Page
  app.provide(pageKey, page)
  const answers: { resolve(answer: unknown): void; reject(reason?: unknown): void }[] = []
  const action = () => new Promise((resolve, reject) => void answers.push({ resolve, reject }))
  const { busy, submit } = app.runWithContext(() => effectScope().run(() => useSubmit(action, options))!)
  const settled = () => new Promise((resolve) => setTimeout(resolve))
  return {
    busy,
    answers,
    tap: () => void submit(),
    answer: (answer: unknown) => (answers.at(-1)!.resolve(answer), settled()),
    lose: () => (answers.at(-1)!.reject(), settled()),
    show: () => run(page, 'show'),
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
  expect(busy.value).toBe(true)
  await answer({ success: true })
  expect(busy.value).toBe(true)
  await show()
  expect(busy.value).toBe(false)
})

test('after a lost answer the state is read again before the next tap counts', async () => {
  let known = () => {}
  const { tap, lose, busy } = button({ recheck: () => new Promise<void>((resolve) => (known = resolve)) })
  tap()
  await lose()
  expect(busy.value).toBe(true)
  known()
  await new Promise((resolve) => setTimeout(resolve))
  expect(busy.value).toBe(false)
})
