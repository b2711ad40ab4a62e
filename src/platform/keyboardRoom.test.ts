// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { stayAboveKeyboard } from './keyboardRoom'

test("on iPhones the app's frame ends above the keyboard, and nowhere for the browser's own bar", () => {
  const view = Object.assign(new EventTarget(), { width: 390, height: 844 })
  vi.stubGlobal('visualViewport', view)
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('Mozilla/5.0 (iPhone; CPU iPhone OS 17_4 like Mac OS X)')
  stayAboveKeyboard()
  const keyboardAt = (height: number) => {
    view.height = height
    view.dispatchEvent(new Event('resize'))
    return document.documentElement.style.getPropertyValue('--keyboard') || '0px'
  }
  const field = document.body.appendChild(document.createElement('input'))
  // With no field focused, 780 simply becomes the new full height. No height is told, so the
  // property is still unset and the fallback answers.
  expect(keyboardAt(780)).toBe('0px')
  field.focus()
  // Now a field has the focus and the width is unchanged, so the full height stays 780: 780 - 508
  // = 272, above the smallest keyboard of 120.
  expect([keyboardAt(508), keyboardAt(780)]).toEqual(['272px', '0px'])
})
