import { ref, watch } from 'vue'
import { onPageScroll, useTimers } from '@/platform/page'

/** Which cell lies under the screen. Each is as high as the screen. */
export const indexAt = (scrollTop: number, cellHeight: number) => Math.round(Math.abs(scrollTop) / cellHeight)

const settled = 80

/** The video that is looked at: the one on which the page has come to rest, with no finger on it. */
export function useCurrent(arrived: (index: number) => unknown) {
  const kValue = ref(0)
  const { after } = useTimers()
  let scrollTop = 0
  let touching = false
  let forget = () => {}
  function settle() {
    forget()
    forget = after(settled, () => {
      if (!touching) kValue.value = indexAt(scrollTop, innerHeight)
    })
  }
  onPageScroll((now) => {
    scrollTop = now.scrollTop
    settle()
  })
  watch(kValue, arrived)

  const hold = (held: boolean) => () => {
    touching = held
    if (!held) settle()
  }
  return { kValue, touches: { touchstart: hold(true), touchend: hold(false), touchcancel: hold(false) } }
}
