// @vitest-environment happy-dom
import { createApp, h } from 'vue'
import { expect, it, vi } from 'vitest'
import FormRow from './FormRow.vue'

// Both rounds put one button in the slot; only the `several` flag differs, so the flag, not a
// count of buttons, holds the tap back.
it('a tap on the label presses the only button of a row, and none of several', () => {
  for (const [several, presses] of [
    [false, 1],
    [true, 0],
  ] as const) {
    const pressed = vi.fn()
    const place = document.body.appendChild(document.createElement('div'))
    const app = createApp(() =>
      h(FormRow, { label: '类型', several }, () => h('button', { type: 'button', onClick: pressed })),
    )
    app.mount(place)
    place.querySelector<HTMLElement>('.label')!.click()
    expect(pressed).toHaveBeenCalledTimes(presses)
    // Each round has an app and a spy of its own.
    app.unmount()
  }
})
