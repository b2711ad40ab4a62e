// @vitest-environment happy-dom
import { beforeEach, expect, test, vi } from 'vitest'
import { closeTopOverlay } from './overlay'
import { hide, showTopModal } from './topModal'

// Each test gets an empty container, so that `tap` can't find a dialog from the test before.
beforeEach(() => void (document.body.innerHTML = '<div id="overlays"></div>'))

/**
 * Clicks the last match outside inert overlays. Without a match the click throws, so a missing
 * button fails the test.
 */
const tap = (selector: string) =>
  [...document.querySelectorAll<HTMLElement>(`#overlays > :not([inert]) ${selector}`)].at(-1)!.click()

test('only the confirm button resolves; the mask answers when it may', async () => {
  const confirmed = showTopModal()
  tap('button:last-child')
  await expect(confirmed).resolves.toEqual({ res: true, types: 'confirm' })

  const cancelled = showTopModal()
  // This tap must change nothing: had the mask answered, the promise would reject with "cover"
  // before the cancel button is tapped.
  tap('.mask')
  tap('button:first-child')
  await expect(cancelled).rejects.toEqual({ res: false, types: 'cancel' })

  const covered = showTopModal({ IsclickEvent: true })
  tap('.mask')
  await expect(covered).rejects.toEqual({ res: false, types: 'cover' })
})

test('closed by the app or the back key it gives no answer', async () => {
  const answered = vi.fn()
  showTopModal().then(answered, answered)
  hide()
  showTopModal().then(answered, answered)
  closeTopOverlay()
  // Neither promise ever settles, so there is nothing to await: a wrong answer gets 200 ms to
  // arrive.
  await new Promise((resolve) => setTimeout(resolve, 200))
  expect(answered).not.toHaveBeenCalled()
  expect(document.body.textContent).toBe('')
})
