// @vitest-environment happy-dom
import { createApp, h, withDirectives } from 'vue'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { vHold } from './hold'

// The fake clock moves `Date.now` as well, by which the directive measures how long the finger
// stayed down.
beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

it('tells a hold once, whether or not the phone knows a context menu, and a tap as a tap', () => {
  const [held, tapped] = [vi.fn(), vi.fn()]
  const box = document.createElement('div')
  createApp(() => h('div', { onClick: tapped }, withDirectives(h('b'), [[vHold, held]]))).mount(box)
  // The counts returned are running totals over all touches so far, so each expectation builds on
  // the one before.
  const touch = (ms: number, during?: string) => {
    const tell = (name: string) =>
      box.querySelector('b')!.dispatchEvent(new Event(name, { bubbles: true, cancelable: true }))
    tell('pointerdown')
    if (during) tell(during)
    vi.advanceTimersByTime(ms)
    for (const name of ['pointerup', 'click']) tell(name)
    return [held.mock.calls.length, tapped.mock.calls.length]
  }
  expect(touch(100)).toEqual([0, 1])
  expect(touch(700)).toEqual([1, 1])
  // The context menu has already run the action, so the release after 700 ms must not run it
  // again.
  expect(touch(700, 'contextmenu')).toEqual([2, 1])
  // The list is scrolled.
  expect(touch(700, 'pointercancel')).toEqual([2, 2])
})
