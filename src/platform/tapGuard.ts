import { shallowRef } from 'vue'

/** What takes no taps for a moment: the whole phone, or the page without the tab bar, which stays where it is. */
export const guarded = shallowRef<'all' | 'page'>()

/** How long after the first tap the second one may come, in milliseconds. */
export const doubleTap = 300
let turn = 0

/**
 * For whatever changes under the finger: the second tap of a double tap would press what has just come to lie there.
 * Pages, popups, long lists and whatever `useSubmit` sends do this by themselves; a button that gives way to another
 * one without asking the server, as one that takes its own thing away, asks for it.
 */
export function holdTaps(where: 'all' | 'page' = 'all') {
  const own = ++turn
  guarded.value = where
  // Counted from the frame that shows the change: a slow phone may need a while for it.
  requestAnimationFrame(() => setTimeout(() => own === turn && (guarded.value = undefined), doubleTap))
}
