import { computed, shallowRef } from 'vue'
import { $http } from '@/services'
import { videoPlatform } from '@contract/distribution/platforms'

const icons: Record<number, string> = { 1: 'Douyin', 2: 'Wechat', 3: 'Redbook', 4: 'Kuaishou' }

/** What a card says of a platform, by its code or its name; nothing for one that is unknown. */
export function platformLook(wanted: unknown) {
  const platform = videoPlatform(wanted)
  return platform && { ...platform, icon: `/static/images/pages_mine/icon${icons[platform.code]}.png` }
}

export interface PlatformChoice {
  /** The platform's code. */
  value: string
  text: string
  icon: string
}

const known = shallowRef<PlatformChoice[]>([])

async function read() {
  if (known.value.length) return
  const { success, result } = await $http.get('/global/public/type/config', { type: 4 })
  if (success) known.value = result.map(({ config_value, name, remark }) => ({ value: config_value, text: name, icon: remark }))
}

/** The platforms that can be chosen, of which the first one is chosen at first. */
export function usePlatforms(begin = 0) {
  const chosen = shallowRef('')
  const current = computed(() => known.value.find(({ value }) => value === chosen.value))
  /** False when there is none to choose, which a list can't do without. */
  async function load() {
    await read().catch(() => {})
    chosen.value ||= (known.value[begin] ?? known.value[0])?.value ?? ''
    return !!chosen.value
  }
  return { platforms: known, platform: chosen, current, load }
}
