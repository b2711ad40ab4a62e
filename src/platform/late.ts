import { defineComponent, h, onMounted, ref, shallowRef, watch, type Component } from 'vue'
import { tellLost } from './overlay'

type Listeners = Record<string, ((value: unknown) => void) | undefined>

/**
 * A part of a page whose code is fetched when it is first needed:
 *
 *     const ScriptsPopup = late(() => import('./ScriptsPopup.vue'))
 *
 * A short cut of the line leaves nothing dead, as it does with Vue's own async components. A popup tells the user and
 * closes, so that the next tap asks for its code again; anything else offers to try again in its place. `close` is for
 * popups without `v-model:show`.
 */
export function late<Part extends Component>(
  load: () => Promise<{ default: Part }>,
  close?: (listeners: Listeners) => void,
) {
  const part = shallowRef<Part>()

  return defineComponent({
    inheritAttrs: false,
    props: { show: { type: Boolean, default: undefined } },
    setup(props, { attrs, slots }) {
      const isLost = ref(false)
      async function fetch() {
        isLost.value = false
        const code = await load().catch(() => undefined)
        part.value ??= code?.default
        // Nobody has asked for a popup that is fetched ahead of the tap.
        if (part.value || props.show === false) return
        const listeners = attrs as Listeners
        if (close) close(listeners)
        else if (props.show) listeners['onUpdate:show']?.(false)
        else return void (isLost.value = true)
        tellLost()
      }
      if (!part.value) onMounted(fetch)
      watch(
        () => props.show,
        (show) => void (show && !part.value && fetch()),
      )

      return () => {
        if (part.value) return h(part.value, props.show === undefined ? attrs : { ...attrs, show: props.show }, slots)
        return (
          isLost.value && h('button', { type: 'button', class: 'wordButton', onClick: fetch }, '加载失败，点击重试')
        )
      }
    },
  }) as unknown as Part
}
