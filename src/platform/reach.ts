import { computed, nextTick, shallowReactive, shallowRef, watch } from 'vue'

/**
 * Where the user is: on the page on top, or in what lies above it, such as a question or a sheet. Nothing below can be
 * reached, by a screen reader or the keyboard either. Whatever comes up takes the focus, which puts the keyboard away
 * too; whoever comes back is where they had left.
 */
const above = shallowReactive<HTMLElement[]>([])
const page = shallowRef<HTMLElement | null>()
const place = computed(() => above.at(-1) ?? page.value)

/** How much lies above all pages. */
export const covers = computed(() => above.length)
export const isCovered = computed(() => covers.value > 0)
export const reachPage = (section: HTMLElement | null) => void (page.value = section)

/** What was used last in each place. iPhones give no focus to a button that is tapped, so taps count as well. */
const used = new WeakMap<HTMLElement, HTMLElement>()
function remember({ target }: Event) {
  const control = (target as Element).closest?.<HTMLElement>('a, button, input, textarea, [tabindex]')
  if (control && place.value?.contains(control)) used.set(place.value, control)
}
for (const event of ['click', 'focusin']) globalThis.addEventListener?.(event, remember, true)

let height = 0
let names = 0
/** What was reached last is also seen above the others. */
export function reach(box: HTMLElement) {
  if (above.includes(box)) return
  Object.assign(box.style, { position: 'relative', zIndex: `${++height}` })
  above.push(box)
}
export function leave(box: HTMLElement) {
  used.delete(box)
  if (above.includes(box)) above.splice(above.indexOf(box), 1)
}

const isTyped = (control?: HTMLElement) => control?.matches('textarea, input:not([type=checkbox], [type=radio])')

function takeFocus(box: HTMLElement) {
  const last = used.get(box)
  const dialog = box.querySelector<HTMLElement>('[role$=dialog]')
  for (const element of [dialog, box]) if (element) element.tabIndex = -1
  // One without a name is called by its first words.
  const words = dialog?.getAttribute('aria-label') ? undefined : dialog?.querySelector('h1, h2, h3, p')
  if (words) dialog!.setAttribute('aria-labelledby', (words.id ||= `words-${++names}`))
  // A field that was left would bring the keyboard back up.
  const wanted = last ? !isTyped(last) && last : box.querySelector<HTMLElement>('[autofocus]')
  for (const element of [wanted, dialog, box]) {
    if (box.contains(document.activeElement)) return
    if (element) element.focus({ preventScroll: true })
  }
}

watch(
  place,
  async (now) => {
    for (const box of above) box.inert = box !== now
    await nextTick()
    // A button that has asked something is locked until the answer has reached it.
    if (now && used.get(now)?.matches(':disabled')) await new Promise((resolve) => setTimeout(resolve, 50))
    if (now && now === place.value) takeFocus(now)
  },
  { flush: 'post' },
)
