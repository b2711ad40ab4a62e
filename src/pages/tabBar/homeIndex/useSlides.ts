/*
 * Gives the carousel entries from the cache, or from the server once loadSlides finds none. A
 * failed or refused request leaves the list empty, so the next call asks again.
 */
import { ref } from 'vue'
import { $cache, $http } from '@/services'

declare module '@/common/util/MinCache' {
  interface CachedValues {
    homeIndex_config_value: string[]
  }
}

const kept = 'homeIndex_config_value'

/** The configured entries of the header's carousel, asked for once a day. */
export function useSlides() {
  const slides = ref($cache.get(kept) ?? [])

  async function loadSlides() {
    if (slides.value.length) return
    const query = { type: 9, config_key: 'homepage_carousel_image' }
    const answer = await $http.get('/global/public/key/config', query).catch(() => undefined)
    if (!answer?.success) return
    // One text holds all entries: "a,b" becomes two slides.
    slides.value = answer.result.config_value.split(',')
    $cache.set(kept, slides.value, 86_400)
  }
  return { slides, loadSlides }
}
