import { computed, shallowRef, watch } from 'vue'
import { $http } from '@/services'
import { videoPlatform, type PlatformCode } from '@contract/distribution/platforms'

const icons: Record<PlatformCode, string> = { 1: 'Douyin', 2: 'Wechat', 3: 'Redbook', 4: 'Kuaishou' }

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
  const { success, result } = await $http.get('/global/public/type/config', { type: 4 })
  if (success)
    known.value = result.map(({ config_value, name, remark }) => ({ value: config_value, text: name, icon: remark }))
}
/** What several lists wait for is read once. */
let reading: Promise<void> | undefined
const readOnce = () => (reading ??= read().finally(() => (reading = undefined)))

/** The platforms that can be chosen, of which the first one is chosen at first. */
export function usePlatforms(begin = 0) {
  const chosen = shallowRef('')
  const current = computed(() => known.value.find(({ value }) => value === chosen.value))
  async function load() {
    if (!known.value.length) await readOnce()
    chosen.value ||= (known.value[begin] ?? known.value[0])?.value ?? ''
    if (!chosen.value) throw new Error('There is no platform to choose.')
  }
  /** Asks once a platform is chosen, so that whatever is about one waits, fails and is tried again together with them. */
  async function onPlatform<Answer>(ask: () => Promise<Answer>) {
    await load()
    return ask()
  }
  /** Somebody has chosen another one. The first one is no change: it was waited for. */
  const onChange = (then: () => unknown) => watch(chosen, (_next, before) => void (before && then()))
  return { platforms: known, platform: chosen, current, load, onPlatform, onChange }
}
