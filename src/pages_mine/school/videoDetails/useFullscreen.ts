import { ref, type Ref } from 'vue'

/** iPhones know full screen only for the video itself, under a name of their own. */
type Video = HTMLVideoElement & { webkitEnterFullscreen?: () => void }

export function useFullscreen(player: Readonly<Ref<HTMLVideoElement | null>>) {
  const isFullscreen = ref(false)

  function enter() {
    const video = player.value as Video | null
    if (video?.requestFullscreen) video.requestFullscreen().catch(() => {})
    else video?.webkitEnterFullscreen?.()
  }

  return {
    isFullscreen,
    enter,
    /** For `v-on` of the video. */
    events: {
      fullscreenchange: () => void (isFullscreen.value = !!document.fullscreenElement),
      webkitbeginfullscreen: () => void (isFullscreen.value = true),
      webkitendfullscreen: () => void (isFullscreen.value = false),
    },
  }
}
