import { shallowRef } from 'vue'

/** What takes no taps for a moment: the whole phone, or the page without the tab bar, which stays where it is. */
export const guarded = shallowRef<'all' | 'page'>()

const doubleTap = 300
let turn = 0

/**
 * For whatever changes under the finger: the second tap of a double tap would press what has just come to lie there.
 * Pages and popups do this by themselves; a button that gives way to another one in its place asks for it.
 */
export function holdTaps(where: 'all' | 'page' = 'all') {
  const own = ++turn
  guarded.value = where
  // Counted from the frame that shows the change: a slow phone may need a while for it.
  requestAnimationFrame(() => setTimeout(() => own === turn && (guarded.value = undefined), doubleTap))
}
