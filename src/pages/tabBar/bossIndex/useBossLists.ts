/*
 * Fills seven sections of one page, each held by its own kept(), which shows what $cache has and
 * asks the server only while there is nothing to show. An answer passes through the section's ask
 * function, which cuts lists to five or six rows, then into the ref and the cache. useBossLists
 * starts load on onShow and also hands it out, so a call when everything is filled costs no
 * request.
 */
import { reactive } from 'vue'
import { useAnswer } from '@/common/use/useAnswer'
import { onShow } from '@/platform/page'
import { $cache, $http } from '@/services'
import type { CachedKey, CachedValues } from '@/common/util/MinCache'
import type { BossFigures, RankedBrand, RankedGoods, RankedStore, RankedTeam } from '@contract/boss/rankings'
import type { ApiResponse, PageResult } from '@contract/envelope'

declare module '@/common/util/MinCache' {
  interface CachedValues {
    bossIndex_newWxGoodsRankData: RankedGoods[]
    bossIndex_dataStatistics: BossFigures
    bossIndex_shopRankingList: RankedStore[]
    bossIndex_teamRankingList: RankedTeam[]
    bossIndex_newProductList: RankedGoods[]
    bossIndex_hotBrandsList: RankedBrand[]
    bossIndex_newBrandsList: RankedBrand[]
  }
}

/** Rankings change slowly: what has come is shown for 18 hours without asking again. */
const keptFor = 64_800
/**
 * An empty list counts as nothing shown and is asked for again at the next load; the figures
 * object counts as filled even when its numbers are zero.
 */
const isFilled = (shown: unknown) => (Array.isArray(shown) ? shown.length > 0 : !!shown)

function kept<Key extends CachedKey>(key: Key, ask: () => Promise<ApiResponse<CachedValues[Key]>>) {
  const { result: shown, status, load: read } = useAnswer(ask)
  // The cache is read just once, at setup; later loads look only at this ref.
  shown.value = $cache.get(key) ?? undefined
  async function load() {
    // The test comes first, so a filled section sends nothing. The cache is written only after
    // read() has given something truthy, so a failed read leaves it as it was.
    if (!isFilled(shown.value) && (await read())) $cache.set(key, shown.value!, keptFor)
  }
  return reactive({ shown, status, load })
}

const five = { pageNo: 1, pageSize: 5 }
async function firstFive<Row>(asked: Promise<ApiResponse<PageResult<Row>>>) {
  const { result, ...envelope } = await asked
  // The other envelope fields pass through unchanged; only the page is swapped for its rows, and a
  // missing page becomes an empty list.
  return { ...envelope, result: result?.records ?? [] }
}

export function useBossLists() {
  const lists = {
    figures: kept('bossIndex_dataStatistics', () => $http.get('/boss/page/dataStatistics')),
    bestSellers: kept('bossIndex_newWxGoodsRankData', async () => {
      const { result, ...envelope } = await $http.get('/wxdistribution/homePage/wxGoodsRank')
      return { ...envelope, result: (result ?? []).slice(0, 6) }
    }),
    stores: kept('bossIndex_shopRankingList', () => firstFive($http.get('/boss/page/shop/revenue/ranking', five))),
    teams: kept('bossIndex_teamRankingList', () => firstFive($http.get('/boss/page/team/revenue/ranking', five))),
    newGoods: kept('bossIndex_newProductList', () => firstFive($http.get('/boss/page/newProduct', five))),
    hotBrands: kept('bossIndex_hotBrandsList', () => firstFive($http.get('/boss/page/hotBrands', five))),
    newBrands: kept('bossIndex_newBrandsList', () => firstFive($http.get('/boss/page/newBrands', five))),
  }
  const load = () => Promise.all(Object.values(lists).map((list) => list.load()))
  onShow(() => void load())
  return { ...lists, load }
}
