import { usePagedList } from '@/common/use/usePagedList'
import { $http } from '@/services'
import type { Sent } from '@contract/envelope'
import type { AffiliateGoods } from '@contract/goods/deals'

type Wish = Omit<Sent<'POST /tbk/material/optional'>, 'pageNo' | 'pageSize'>

/** Goods of the affiliate service, which doesn't count them: a short page is the last one. */
export const useDeals = (wish: () => Wish) =>
  usePagedList<AffiliateGoods>(
    async (page) => {
      const answer = await $http.post('/tbk/material/optional', { ...page, ...wish() })
      const records = answer.result?.result?.resultList ?? []
      return { ...answer, result: { records, total: 0, pages: 0, current: page.pageNo, size: page.pageSize } }
    },
    { id: ({ itemId }) => itemId },
  )
