import { shallowRef } from 'vue'
import { showToast } from '@/platform/overlay'
import { $cache } from '@/services'
import { keepRegions } from '@/store'
import type { DictItem } from '@contract/system'
import { pickPath } from './index'
import type { Value } from './wheels'

/** Provinces, their cities, their districts; empty until `loadRegions` has been called. */
export const regions = shallowRef<DictItem[]>([])
const read = () => void (regions.value = $cache.get('administrativeDivisionData') ?? [])

/** They come with the sign-in, and may have missed it on a bad line. */
export async function loadRegions() {
  if (!regions.value.length) read()
  if (regions.value.length) return
  await keepRegions()
  read()
}

/**
 * A province, its city and its district, as entries with `value` and `text`. The last entry also carries the whole
 * way as `all_value` and `all_text`.
 */
export function pickRegion(chosen: readonly Value[] = []) {
  loadRegions().catch(() => showToast({ title: '地区加载失败，请检查网络后重试' }))
  return pickPath(regions, { title: '请选择城市', chosen, names: ['省份', '城市', '区县'] })
}
