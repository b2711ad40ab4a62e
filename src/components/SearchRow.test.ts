// @vitest-environment happy-dom
import { createApp, h, nextTick, ref } from 'vue'
import { expect, it } from 'vitest'
import { usePagedList } from '@/common/use/usePagedList'
import { newHooks, pageKey, type Page } from '@/platform/page'
import SearchRow from './SearchRow.vue'

/**
 * Mounts a search row beside a paged list. `text` is the search the row has handed over,
 * `searches` holds what it told its page, and `asked` the text at each read of the list.
 */
function searching(clearable: boolean) {
  const text = ref('')
  const searches: string[] = []
  const asked: string[] = []
  const box = document.createElement('div')
  // Set by `setup` while the app mounts, so it is there before the return below reads it.
  let list!: Pick<ReturnType<typeof usePagedList>, 'load' | 'refresh'>
  const app = createApp({
    setup() {
      list = usePagedList(async () => {
        asked.push(text.value)
        return { success: true, code: 200, message: '', result: [] }
      })
      return () =>
        h(SearchRow, {
          modelValue: text.value,
          'onUpdate:modelValue': (typed: string) => void (text.value = typed),
          clearable,
          onSearch: (words: string) => void searches.push(words),
        })
    },
  })
  app.provide(pageKey, { hooks: newHooks() } as Page)
  app.mount(box)
  const field = box.querySelector('input')!
  return {
    text,
    asked,
    list,
    searches,
    type(words: string) {
      // Setting the value from code fires no event, so the row learns of it only through the
      // `input` event that follows.
      field.value = words
      field.dispatchEvent(new Event('input'))
      return nextTick()
    },
    confirm: () => box.querySelector('form')!.dispatchEvent(new Event('submit')),
    // Without a clear mark there is nothing to click, and the call does nothing.
    clear: () => box.querySelector<HTMLElement>('[aria-label=清除]')?.click(),
  }
}

it('searches as typed, and takes a search back when the field is emptied', async () => {
  const { searches, type, confirm, clear } = searching(true)
  await type(' 面膜 ')
  confirm()
  await type('')
  await type('口红')
  await type('')
  await type('口红')
  clear()
  // The words arrive with their blanks. The field is emptied three times but only two empty
  // searches follow, because 口红 was never confirmed and emptying it need not take back a search
  // each time.
  expect(searches).toEqual([' 面膜 ', '', ''])
})

it('without a clear mark searches only when asked', async () => {
  const { searches, type, confirm, clear } = searching(false)
  await type('面膜')
  confirm()
  clear()
  await type('')
  expect(searches).toEqual(['面膜'])
})

it('leaves the last search as it is while another one is typed', async () => {
  const { text, type, confirm } = searching(true)
  await type('面膜')
  // What is typed stays within the row until it is confirmed, so the page's text is still empty
  // here.
  expect(text.value).toBe('')
  confirm()
  await type('面膜和口')
  expect(text.value).toBe('面膜')
})

it('searches by what stands in the field when a tab or a filter is chosen', async () => {
  const { asked, list, type } = searching(true)
  await type('面膜')
  await list.refresh()
  await list.load()
  // Nothing confirms the text in this test, yet the later of the two reads is made with it.
  expect(asked).toEqual(['', '面膜'])
})
