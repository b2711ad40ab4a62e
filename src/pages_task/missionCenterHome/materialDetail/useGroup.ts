import { computed, ref, watch } from 'vue'
import { useAnswer } from '@/common/use/useAnswer'
import { usePagedList } from '@/common/use/usePagedList'
import { onShow } from '@/platform/page'
import { $http } from '@/services'
import { usePlatforms } from '@/subjects/distribution/platforms'
import { tabs } from '@/subjects/materials/groupTabs'
import {
  materialKinds as kinds,
  type Combination,
  type Material,
  type MaterialKind,
  type UsageState,
} from '@contract/materials'

/** One group with its four lists. Each keeps what it shows while another tab is open. */
export function useGroup(id: string) {
  const tab = ref<number>(tabs.combinations)
  const search = ref('')
  const sort = ref<0 | 1>(0)
  const usage = ref<UsageState | ''>('')
  const { platforms, platform, load: loadPlatforms } = usePlatforms()

  const { result: info, load: loadInfo } = useAnswer(() =>
    $http.get('/materialModule/findMaterialProductsById', { id, platform: platform.value }),
  )
  const combinations = usePagedList<Combination>((page) =>
    $http.get('/materialModule/pageCombination', {
      ...page,
      material_product_id: id,
      usage_status: usage.value,
      combination_name: search.value.trim(),
      sort: sort.value,
      platform: platform.value,
    }),
  )
  const materialsOf = (type: MaterialKind) =>
    usePagedList<Material>((page) => {
      const name = type === kinds.copy ? search.value.trim() : ''
      return $http.get('/materialModule/pageMaterial', {
        ...page,
        material_product_id: id,
        type,
        name,
        sort: sort.value,
      })
    })
  const [copies, videos, pictures] = [materialsOf(kinds.copy), materialsOf(kinds.video), materialsOf(kinds.pictures)]
  const lists = [combinations, copies, videos, pictures]
  const list = computed(() => lists[tab.value]!)

  let begun = false
  onShow(async () => {
    // Without their names there is still everything to see: how it stands on any platform.
    await loadPlatforms().catch(() => {})
    begun = true
    void loadInfo()
    // The hidden lists count towards what the group may hold.
    lists.forEach((one) => void one.renew())
  })

  watch(tab, () => void (search.value = ''))
  // The words of the last list are gone by then, those that were only typed as well.
  watch(tab, () => list.value.load(), { flush: 'post' })
  watch(sort, () => list.value.load())
  watch([usage, platform], () => {
    if (!begun) return
    void loadInfo()
    void combinations.load()
  })

  const views = computed(() => videos.total.value + pictures.total.value)
  return {
    tab,
    search,
    sort,
    usage,
    platform,
    platforms,
    info,
    loadInfo,
    combinations,
    copies,
    videos,
    pictures,
    list,
    views,
  }
}
