// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { createApp, h } from 'vue'
import { closeTopOverlay, followPages, hideLoading, openOverlay, showLoading, showModal, showToast } from './overlay'

const text = () => document.getElementById('overlays')!.textContent
/**
 * Takes the last button with that label, since later overlays are appended after earlier ones.
 */
const tap = (label: string) =>
  [...document.querySelectorAll('button')]
    .filter((button) => button.textContent?.trim() === label)
    .at(-1)!
    .click()

beforeEach(() => {
  vi.useFakeTimers()
  document.body.innerHTML = '<div id="app"></div>'
  // Mounting a real app matters: overlays look for the nearest mounted root around their layer and
  // take its context, which is how `$hotline` reaches them.
  const app = createApp({ render: () => h('div', { id: 'overlays' }) })
  app.config.globalProperties.$hotline = '400-000-2026'
  app.mount('#app')
})
afterEach(() => void vi.useRealTimers())

describe('notices', () => {
  test('a toast covers the loading indicator for its time, and only for that', () => {
    showLoading({ title: '提交中' })
    showToast({ title: '已保存', duration: 1000 })
    expect(text()).toBe('已保存')
    // Three characters need 600 ms of reading, less than the duration, so the toast ends at
    // exactly 1000 ms with no extra time.
    vi.advanceTimersByTime(1000)
    expect(text()).toBe('提交中')
    hideLoading()
    expect(text()).toBe('')
  })

  test('a later toast has its full time; ending the work leaves it standing', () => {
    showLoading()
    showToast({ title: '一', duration: 1000 })
    vi.advanceTimersByTime(900)
    // This has to cancel the first toast's timeout, which would otherwise end the second one after
    // only 100 ms.
    showToast({ title: '二', duration: 1000 })
    hideLoading()
    vi.advanceTimersByTime(900)
    expect(text()).toBe('二')
    vi.advanceTimersByTime(100)
    expect(text()).toBe('')
  })

  test('a long text stays until it can have been read, but keeps nobody from going on', () => {
    const long = '您的银行卡号与户名不一致，请核对后重新填写'
    const blocks = () => !!document.querySelector('#overlays .mask')
    showToast({ title: long, duration: 1000, mask: true })
    expect(blocks()).toBe(true)
    // The text has 21 characters and so needs 4200 ms. After its own 1000 ms it stays for the
    // other 3200, but without its mask.
    vi.advanceTimersByTime(1000)
    expect([text(), blocks()]).toEqual([long, false])
    // A toast in its extra time gives way to the indicator, while one within its duration would
    // cover it.
    showLoading({ title: '提交中' })
    expect(text()).toBe('提交中')
    hideLoading()
    vi.advanceTimersByTime(long.length * 200 - 1000)
    expect(text()).toBe('')
  })

  // The 14 characters ask for 2800 ms. At 500 the toast is within its duration and may finish it,
  // ending at 1000 without extra time; at 1500 it is in the extra time and goes as soon as the
  // dialog opens.
  test.each([500, 1500])('a long text never lies over what was opened after %i ms', async (time) => {
    const long = '如果需要更改绑定，请联系客服'
    showToast({ title: long, duration: 1000 })
    vi.advanceTimersByTime(time)
    const answer = showModal({ content: '去绑定？' })
    vi.advanceTimersByTime(500)
    expect(text()).not.toContain(long)
    tap('确定')
    await answer
  })
})

describe('what waits for an answer', () => {
  test('each of two dialogs gets its own answer, and the back key closes the upper one only', async () => {
    const lower = showModal({ content: '删除草稿？' })
    const upper = showModal({ content: '账号已封停', showCancel: false, confirmText: '知道了' })
    expect(closeTopOverlay()).toBe(true)
    expect(await upper).toEqual({ confirm: false })
    // A closed overlay stays in the document while it fades for 150 ms; running the timers removes
    // it.
    vi.runAllTimers()
    expect(text()).toContain('删除草稿？')
    tap('确定')
    expect(await lower).toEqual({ confirm: true })
    expect(closeTopOverlay()).toBe(false)
  })

  test('a question takes the place of the loading indicator, and gives it back while the work goes on', async () => {
    showLoading({ title: '跳转中' })
    const answer = showModal({ content: '去续期？' })
    // The dialog remembers the indicator it opened over, and that one is held back while the
    // dialog is open.
    expect(text()).not.toContain('跳转中')
    tap('确定')
    await answer
    vi.runAllTimers()
    expect(text()).toBe('跳转中')
    hideLoading()
  })

  test('a dialog that keeps the back key stays, and so do the pages', () => {
    // Nothing closes this one, so it stays in the module's list of open overlays for the tests
    // that follow. A test that expects `closeTopOverlay` to answer false has to run before it.
    void openOverlay({ render: () => h('p', '更新') }, {}, { keepsBack: true })
    expect(closeTopOverlay()).toBe(true)
    expect(text()).toBe('更新')
  })

  test('any component can stand there, with the services of the app', async () => {
    const Hotline = {
      emits: ['done'],
      render(this: { $hotline: string; $emit(name: 'done', result: string): void }) {
        return h('button', { onClick: () => this.$emit('done', '拨打') }, this.$hotline)
      },
    }
    // `openOverlay` passes its own closing function as `onDone`, so whatever is emitted with
    // `done` becomes the answer.
    const answer = openOverlay<string>(Hotline)
    tap('400-000-2026')
    expect(await answer).toBe('拨打')
  })

  test('what a page has opened waits while another covers it, and ends with it; a notice of the app stays', async () => {
    // Page 2 is on top now, so the question and the first indicator belong to it; the notice
    // opened with `ofApp` belongs to no page.
    followPages([1, 2])
    const question = showModal({ content: '删除草稿？' })
    void showModal({ content: '账号已封停' }, { ofApp: true })
    showLoading({ title: '提交中' })
    followPages([1, 2, 3])
    const boxes = () => [...document.querySelectorAll('#overlays > :not([hidden])')]
    // The empty array drops boxes without text, such as the notice place when it has nothing to
    // tell.
    const seen = () => boxes().flatMap((box) => box.textContent || [])
    expect(seen()).toEqual([expect.stringContaining('账号已封停')])
    // There is one indicator at a time: this one belongs to page 3 and replaces that of page 2.
    showLoading({ title: '加载中' })
    expect(seen()).toContain('加载中')
    hideLoading()
    expect(closeTopOverlay()).toBe(true)
    // Covered overlays are passed over, so a second press of the back key leaves the hidden
    // question unanswered.
    closeTopOverlay()
    vi.runAllTimers()
    followPages([1, 2])
    expect(seen()).toEqual([expect.stringContaining('删除草稿？')])
    showLoading({ title: '提交中' })
    // Page 2 is no longer in the stack: its question closes without a result, which `showModal`
    // turns into a refusal, and its indicator is dropped.
    followPages([4])
    expect(await question).toEqual({ confirm: false })
    vi.runAllTimers()
    expect(text()).toBe('')
  })
})
