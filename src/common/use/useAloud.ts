import { onScopeDispose, ref, type Ref } from 'vue'
import { gesture } from '@/platform/gesture'

const touches = ['touchend', 'click', 'keydown'] as const

/**
 * Starts a video with its sound, and tells whether it runs. Browsers refuse that until the user has touched the app:
 * then it plays silently, and the first touch brings the sound and does nothing else. Phones that save power refuse
 * that too, and wait for a tap.
 *
 *   const { hushed, start, broughtSound } = useAloud(player)
 *   const onTap = () => broughtSound() || toggle()
 *   <video ref="player" :muted="hushed" @click="onTap" />
 */
export function useAloud(player: Readonly<Ref<HTMLVideoElement | null>>) {
  const hushed = ref(false)
  let bringing = -1

  async function start() {
    const video = player.value
    // What has failed plays only after it was loaded anew.
    if (video?.error) video.load()
    try {
      await video?.play()
    } catch (reason) {
      // Pausing a video that has not begun yet ends here too.
      if (!video || (reason as Error).name !== 'NotAllowedError') return false
      hushed.value = video.muted = true
      await video.play().catch(() => void (hushed.value = video.muted = false))
    }
    return !!video && !video.paused
  }

  function onTouch() {
    // The end of a swipe is no touch to the browser, which would stop the video.
    if (!hushed.value || navigator.userActivation?.isActive === false) return
    hushed.value = false
    bringing = gesture()
  }
  for (const touch of touches) document.addEventListener(touch, onTouch, true)
  onScopeDispose(() => touches.forEach((touch) => document.removeEventListener(touch, onTouch, true)))

  return { hushed, start, broughtSound: () => bringing === gesture() }
}
