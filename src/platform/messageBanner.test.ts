// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { showNativeMessage } from './messageBanner'

beforeEach(() => {
  // The card starts its timeout as soon as it is shown, so the fake clock has to be in place
  // before each test begins.
  vi.useFakeTimers()
  document.body.innerHTML = '<div id="overlays"></div>'
})
afterEach(() => void vi.useRealTimers())

const item = { title: '新任务', content: '有一条任务等您处理' }
const banner = () => document.querySelector<HTMLElement>('.banner')!
const swipe = (by: number) => {
  banner().dispatchEvent(new PointerEvent('pointerdown', { clientY: 100, buttons: 1 }))
  banner().dispatchEvent(new PointerEvent('pointermove', { clientY: 100 - by, buttons: 1 }))
}

test('it goes by itself after its time, without a word', () => {
  const told = vi.fn()
  const shown = showNativeMessage(item, told)
  // The default 3000 ms are over, but the 300 ms slide ends only at 3300, and until then a leaving
  // card still reports "active".
  vi.advanceTimersByTime(3200)
  expect(shown.getStatus()).toBe('active')
  vi.advanceTimersByTime(200)
  expect(shown.getStatus()).toBe('close')
  expect(document.body.textContent).toBe('')
  expect(told).not.toHaveBeenCalled()
})

test('a push of more than 25 px sends it away, and what follows is not told a second time', () => {
  const told = vi.fn()
  // The long duration keeps the card's own timer out of the test while 800 seconds pass between
  // the two pushes.
  const shown = showNativeMessage(item, told, 900_000)
  swipe(25)
  vi.advanceTimersByTime(800_000)
  expect(told).not.toHaveBeenCalled()
  swipe(26)
  // The card is already leaving, so this tap finds it no longer active and isn't told.
  banner().click()
  expect(told.mock.calls).toEqual([[{ type: 'move', result: item }]])
  vi.advanceTimersByTime(500)
  expect(shown.getStatus()).toBe('close')
})
