// @vitest-environment happy-dom
import { createApp, h, nextTick, ref } from 'vue'
import { expect, it, vi } from 'vitest'
import { newHooks, pageKey, run, type Page } from '@/platform/page'
import ListEnd from './ListEnd.vue'

it('asks again for what has failed when the page is shown again, and only then', async () => {
  const page = { hooks: newHooks(), announced: true } as Page
  const status = ref<'loading' | 'failed'>('loading')
  // It fails every time and passes through 'loading', so the list end is taken away and drawn
  // anew. If being drawn were enough to ask again, this would go round without end.
  const retry = vi.fn(async () => {
    status.value = 'loading'
    await nextTick()
    status.value = 'failed'
  })
  // Some pages draw the end only once a read has failed.
  const app = createApp(() => status.value === 'failed' && h(ListEnd, { status: 'failed', onRetry: retry }))
  app.provide(pageKey, page).component('van-loading', {}).mount(document.createElement('div'))
  status.value = 'failed'
  await new Promise((done) => setTimeout(done, 20))
  expect(retry).not.toHaveBeenCalled()
  await run(page, 'show')
  // Leaves time for the second failure to be drawn, which must not lead to another call.
  await new Promise((done) => setTimeout(done, 20))
  expect(retry).toHaveBeenCalledTimes(1)
})
