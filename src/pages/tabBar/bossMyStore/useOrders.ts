import { reactive, watch } from 'vue'
import { sameQuestion, usePagedList } from '@/common/use/usePagedList'
import { storage } from '@/platform/storage'
import { $http, getStoredUserInfo } from '@/services'
import type { SearchField } from './order'
import { latestDays } from '@/subjects/partners/ranges'

const everything = () => ({ range: 1, days: latestDays(1), words: '' })

/** The store's orders and its best-selling goods, both by the same days. */
export function useOrders() {
  const filter = reactive({ ...everything(), by: 'platform_order_sn' as SearchField, kind: 0 })

  // Another way to search can be chosen long before the next search.
  const question = sameQuestion(() => ({
    id: getStoredUserInfo().staffId ?? '',
    flag: filter.kind,
    startDate: `${filter.days.first} 00:00:00`,
    endDate: `${filter.days.last} 23:59:59`,
    vip: storage.get('isVip') || '',
    [filter.by]: filter.words,
  }))
  const orders = usePagedList((page) => $http.get('/tarvoPartner/public/getOrderList', { ...page, ...question(page) }))
  const goods = usePagedList((page) =>
    $http.get('/wxdistribution/distributionGoodsList', {
      ...page,
      page_tab: 1,
      startDate: `${filter.days.first} 00:00:00`,
      endDate: `${filter.days.last} 23:59:59`,
    }),
  )

  watch(
    () => [filter.days, filter.kind],
    () => orders.load(),
    { immediate: true },
  )
  watch(
    () => filter.days,
    () => goods.load(),
    { immediate: true },
  )

  /** As it was when the page was opened. The days are another object, so both lists load. */
  const reset = () => void Object.assign(filter, everything())

  return { filter, orders, goods, reset }
}
