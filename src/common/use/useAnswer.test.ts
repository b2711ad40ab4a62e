/*
 * Checks when `useAnswer` asks again by itself, counting the calls of a mocked `ask` while the
 * hooks of a made-up page are run by hand. No component is mounted.
 */
import { createApp, effectScope, ref } from 'vue'
import { expect, it, vi } from 'vitest'
import { lookAgain, newHooks, pageKey, run, type Page } from '@/platform/page'
import { useAnswer } from './useAnswer'

/**
 * The app context lets the hooks find the page by `pageKey`, and the effect scope gives
 * `onScopeDispose` something to belong to.
 */
function onPage(ask: Parameters<typeof useAnswer>[0]) {
  const page = { hooks: newHooks(), visible: ref(true) } as unknown as Page
  const app = createApp({}).provide(pageKey, page)
  return { page, ...app.runWithContext(() => effectScope().run(() => useAnswer(ask))!) }
}

it('what a broken line has kept away is asked for when the user or the line is back, and only then', async () => {
  const ask = vi.fn().mockRejectedValue(undefined)
  const { page, result, status, load } = onPage(ask)
  await run(page, 'show')
  // Nothing was loaded yet, so the status is `idle` and there is no failure to make good.
  expect(ask).not.toHaveBeenCalled()
  await load()
  expect(status.value).toBe('failed')

  ask.mockResolvedValue({ success: true, code: 200, message: '', result: 'there' })
  await run(page, 'show')
  expect([result.value, status.value]).toEqual(['there', 'idle'])
  await run(page, 'show')
  expect(ask).toHaveBeenCalledTimes(2)
  await lookAgain(page)
  expect(ask).toHaveBeenCalledTimes(3)
})

it('a page that reads by itself whenever it is shown asks once', async () => {
  const ask = vi.fn().mockRejectedValue(undefined)
  const { page, load } = onPage(ask)
  page.hooks.show.add(load)
  await load()
  await run(page, 'show')
  // One call is the `load` above, the other the page's own.
  expect(ask).toHaveBeenCalledTimes(2)
})
