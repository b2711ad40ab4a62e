import { ref, watch } from 'vue'

/** Whether the app is on the screen: another app or browser tab in front of it counts as hidden. */
export const inForeground = ref(true)
if (typeof document !== 'undefined') {
  const read = () => (inForeground.value = document.visibilityState !== 'hidden')
  read()
  document.addEventListener('visibilitychange', read)
}

export const onAppShow = (handler: () => void) =>
  watch(inForeground, (shown) => shown && handler(), { immediate: true })
export const onAppHide = (handler: () => void) => watch(inForeground, (shown) => !shown && handler())
