import { onScopeDispose, ref, watch } from 'vue'
import { showToast } from '@/platform/overlay'
import { onStop, stopSounds } from './sounds'

/** Shown until a sound has told how long it is. */
const unknownDuration = 100

/** One sound of the app: while it plays, no other does. */
export function useSound(url: () => string) {
  const sound = new Audio()
  sound.preload = 'metadata'
  const currentTime = ref(0)
  const duration = ref(unknownDuration)
  const status = ref(false)

  sound.ontimeupdate = () => void (currentTime.value = sound.currentTime)
  sound.ondurationchange = () =>
    void (duration.value = Number.isFinite(sound.duration) ? sound.duration : unknownDuration)
  sound.onended = () => {
    status.value = false
    currentTime.value = 0
    sound.currentTime = 0
  }

  function stop() {
    sound.pause()
    status.value = false
  }
  onStop(stop)

  watch(
    url,
    (address) => {
      if (!address) return
      stop()
      sound.src = address
      currentTime.value = 0
      duration.value = unknownDuration
    },
    { immediate: true },
  )
  onScopeDispose(() => {
    stop()
    // Else the browser goes on loading it.
    sound.removeAttribute('src')
  })

  async function startPlay() {
    if (status.value) return stop()
    stopSounds()
    status.value = true
    try {
      await sound.play()
    } catch (reason) {
      // Stopping a sound that has not begun yet ends here too.
      if ((reason as Error).name === 'AbortError') return
      status.value = false
      showToast({ title: '音频播放失败' })
    }
  }

  function seek(seconds: number) {
    sound.currentTime = Math.min(Math.max(0, seconds), duration.value)
    currentTime.value = sound.currentTime
  }
  /** As the default it holds for the next address too. */
  const setRate = (rate: number) => void (sound.playbackRate = sound.defaultPlaybackRate = rate)

  return { currentTime, duration, status, startPlay, seek, setRate }
}
