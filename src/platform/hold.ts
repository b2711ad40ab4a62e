import type { ObjectDirective } from 'vue'

const longEnough = 500

const actions = new WeakMap<HTMLElement, () => unknown>()

/**
 * Runs when something has been held for a moment, in place of the tap: `<b v-hold="copy">`. Android tells it as a
 * context menu. iPhones don't, and let nothing be copied before the finger is lifted.
 */
export const vHold: ObjectDirective<HTMLElement, () => unknown> = {
  beforeMount(element, { value }) {
    actions.set(element, value)
    let since = Infinity
    let held = false
    const hold = () => {
      if (!held) actions.get(element)!()
      held = true
    }
    element.addEventListener('pointerdown', () => {
      since = Date.now()
      held = false
    })
    element.addEventListener('pointercancel', () => void (since = Infinity))
    element.addEventListener('pointerup', () => Date.now() - since >= longEnough && hold())
    element.addEventListener('contextmenu', (event) => {
      event.preventDefault()
      hold()
    })
    element.addEventListener('click', (event) => held && event.stopPropagation())
    // Otherwise the phone begins to select the text.
    for (const name of ['user-select', '-webkit-user-select', '-webkit-touch-callout'])
      element.style.setProperty(name, 'none')
  },
  updated: (element, { value }) => void actions.set(element, value),
}
