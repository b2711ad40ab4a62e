import { usePagedList } from '@/common/use/usePagedList'
import { $http } from '@/services'
import type { FeedRow } from '@contract/customers/activity'
import { fromCircle, statsPage } from '../lists'

/** All that one customer did. This list knows the customer by their `id`, unlike the others of its back end. */
export const useHistory = (id: string) =>
  usePagedList<FeedRow>(async (page) =>
    fromCircle(await $http.post('/qelapi/circle/userFeedList', { ...statsPage(page), user_id: id })),
  )
