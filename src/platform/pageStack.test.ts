// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { createApp, h, nextTick, ref, type App, type Component } from 'vue'
import { askBeforeLeaving, onBackPress, onShow, usePageForResult, useTimers } from './page'
import PageStack from './PageStack.vue'
import {
  closePage,
  navigateBack,
  navigateTo,
  readAddress,
  reLaunch,
  stack,
  startPageStack,
  switchTab,
  topPage,
} from './pageStack'

/**
 * `/form` calls this when it is set up, not when `pages` is written, so a single component serves
 * every test. `openForm` fills it before it opens the page.
 */
let setup = () => {}
const seen: string[] = []
const late = ref(false)
const Late: Component = { setup: () => (onShow(() => seen.push('late')), () => null) }
const pages: Record<string, Component> = {
  '/tab/one': { render: () => (late.value ? h(Late) : null) },
  '/tab/two': { render: () => null },
  '/form': { setup: () => (setup(), () => h('form')) },
  '/other': { render: () => null },
  '/video': { render: () => h('video') },
}

let app: App
/**
 * `load` is async, so a page's component arrives some promise turns after the stack has changed.
 * Only promises are awaited here, so this also works under fake timers.
 */
const settle = async () => {
  for (let turn = 0; turn < 5; turn++) await nextTick()
}
const paths = () => stack.map((page) => page.path)
/** What the browser does for the phone's key and the edge swipe. */
const pressBack = () => dispatchEvent(new PopStateEvent('popstate', { state: { depth: stack.length - 1 } }))
/**
 * The arrow calls `navigateBack` directly. The key goes through `onPopState`, which works out the
 * steps: with three pages and the browser at depth 3, the event says 2, so one page is to close.
 * Both give a reason, so the page is asked.
 */
const waysBack = { arrow: () => navigateBack(1, 'arrow'), key: pressBack }
const tap = (label: string) =>
  [...document.querySelectorAll('button')]
    .filter((button) => button.textContent?.trim() === label)
    .at(-1)!
    .click()

// Must run before any navigation, because each one consults these rules.
startPageStack({
  resolve: (path) => (path in pages ? path : undefined),
  isTab: (path) => path.startsWith('/tab/'),
  window: () => ({}),
  load: async (path) => pages[path]!,
  entry: '/tab/one',
  afterLast: () => {},
})

beforeEach(async () => {
  document.body.innerHTML = '<div id="app"></div>'
  seen.length = 0
  late.value = false
  // The stack and the tabs belong to the module and outlive a test. This drops them all, so each
  // test starts with a single tab page.
  reLaunch('/tab/one')
  app = createApp({ render: () => [h(PageStack), h('div', { id: 'overlays' })] })
  app.mount('#app')
  await settle()
})
afterEach(() => {
  // Unmounting ends the components' scopes, and with them their hooks, back handlers and timers.
  app.unmount()
  vi.restoreAllMocks()
})

/**
 * `written` runs inside the form's setup, where the page can be injected. From a fresh start the
 * stack becomes `/tab/one`, `/other`, `/form`, so going back once lands on a page that is no tab.
 */
async function openForm(written: () => void) {
  setup = written
  navigateTo('/other')
  navigateTo('/form')
  await settle()
}

describe.each(Object.entries(waysBack))('a page that is left by the %s', (_, goBack) => {
  test('asks first, stays when the user thinks better of it, and closes once when they confirm', async () => {
    const changed = ref(true)
    await openForm(() => askBeforeLeaving(() => changed.value && '确定退出吗？'))
    goBack()
    await settle()
    expect([paths().at(-1), document.body.textContent]).toEqual(['/form', expect.stringContaining('确定退出吗？')])
    tap('取消')
    await settle()
    goBack()
    await settle()
    tap('确定')
    await settle()
    // Exactly one page is gone: the answer calls `back()`, which gives no reason and so isn't
    // asked about again.
    expect(paths()).toEqual(['/tab/one', '/other'])

    changed.value = false
    // The stack now holds `/other` twice below the new form. With nothing changed the question is
    // false, and the page closes within the call, so no settling is needed before the check.
    await openForm(() => askBeforeLeaving(() => changed.value && '确定退出吗？'))
    goBack()
    expect(paths().at(-1)).toBe('/other')
  })

  test.each([
    ['goes back', () => navigateBack(), ['/tab/one', '/other']],
    ['goes to a tab', () => void switchTab('/tab/two'), ['/tab/two']],
    ['opens another page', () => void navigateTo('/other'), ['/tab/one', '/other', '/form', '/other']],
  ])('may have a handler that %s by itself, without an answer', async (_name, handler, left) => {
    // `leaveApp` calls `history.back()`. After the switch to a tab one page is left, and if the
    // key's step were still carried out there, the app would be left.
    const leave = vi.spyOn(history, 'back')
    const asked = vi.fn(handler)
    await openForm(() => onBackPress(asked))
    goBack()
    // The handlers answer nothing, yet `staysOpen` sees that the form is no longer on top and
    // drops the user's own step. Going back from three pages therefore leaves two, not one.
    expect(paths()).toEqual(left)
    expect(asked).toHaveBeenCalledTimes(1)
    expect(leave).not.toHaveBeenCalled()
  })
})

test('a part that comes into a page on the screen hears that it is shown, and a covered one rests', async () => {
  late.value = true
  await settle()
  // The page was announced before this part existed, so the call comes from `onMounted` in
  // `onShow`, not from the page's hooks.
  expect(seen).toEqual(['late'])
  // Comes before the form is opened, so that `every` lays its interval on the fake clock.
  vi.useFakeTimers()
  const tick = vi.fn()
  await openForm(() => useTimers().every(1000, tick))
  vi.advanceTimersByTime(2000)
  navigateTo('/other')
  await settle()
  vi.advanceTimersByTime(5000)
  // Two ticks come from the first 2000 ms. The 5000 ms under `/other` add none, since the page
  // isn't visible.
  expect(tick).toHaveBeenCalledTimes(2)
  vi.useRealTimers()
  // Four pages less three leaves the tab page, which is shown again and calls the part a second
  // time.
  navigateBack(3)
  await settle()
  expect(seen).toEqual(['late', 'late'])
})

test('a page hears what another one hands back, also when the app was closed in between', async () => {
  const done = vi.fn()
  let open = (_: { at: number }) => Promise.resolve()
  await openForm(() => (open = usePageForResult('/other', done)))
  // `open` runs up to its first `await` at once, so the page on top in the next line is already
  // the one it opened.
  void open({ at: 1 })
  closePage(topPage()!, 'written')
  await settle()
  // After a reload nobody waits for the page.
  navigateTo('/other', { params: { at: 2 } })
  await settle()
  // `navigateTo` left nobody in `waiting`, so the result is kept under the form's id until its
  // `onShow` claims it by path, with the parameters from the closed page's record.
  closePage(topPage()!, 'written later')
  await settle()
  expect(done.mock.calls).toEqual([
    ['written', { at: 1 }],
    ['written later', { at: 2 }],
  ])
})

test('a tab takes over what each switch hands to it', () => {
  switchTab('/tab/two', { params: { group: 1 } })
  switchTab('/tab/one')
  switchTab('/tab/two?group=2')
  // The parameters are replaced, not merged, and the 2 is a text because it was read from the
  // address.
  expect(topPage()?.params).toEqual({ group: '2' })
})

test('addresses carry plain values, and a web address with all that belongs to it', () => {
  navigateTo('/other', { params: { id: 7, owner: { name: '某人' }, group: '{"name":"某人"}' } })
  // `group` is a text that begins like a record, so it stays out of the address as `owner` does,
  // but the page keeps it.
  expect([location.search, topPage()?.params.group]).toEqual(['?id=7', '{"name":"某人"}'])
  const url = 'https://a.example/x?b=1&c=%20'
  // Unencoded, the rest of the query belongs to `url`, `&c=%20` included and not decoded. Encoded,
  // as below, it has no bare slash, so it is read as a usual parameter and `from` may follow it.
  expect(readAddress(`/web?from=2&url=${url}`).params).toEqual({ from: '2', url })
  expect(readAddress(`/web?url=${encodeURIComponent(url)}&from=2`).params).toEqual({ from: '2', url })
})

test('a video is silent while another page lies over it', async () => {
  const pause = vi.spyOn(HTMLMediaElement.prototype, 'pause').mockReturnValue()
  navigateTo('/video')
  await settle()
  expect(pause).not.toHaveBeenCalled()
  navigateTo('/other')
  await settle()
  // `contexts` holds the `this` of each call: one pause, on the video that is still in the
  // document under the other page.
  expect(pause.mock.contexts).toEqual([document.querySelector('video')])
})
