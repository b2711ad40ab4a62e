/*
 * Loads the partner's customers page by page with the counts of their groups, and asks whether
 * there is news. Each request carries the times of the last look at three lists, which live in
 * storage and are moved to now by markLooked. One answer feeds both the list and the counts, and
 * starts the question behind hasNews without waiting for it.
 */
import { ref } from 'vue'
import { activation } from '@/subjects/customers/activation'
import { told } from '@/common/service/told'
import { usePagedList } from '@/common/use/usePagedList'
import { formatNowDateTime } from '@/common/util/dateText'
import { storage } from '@/platform/storage'
import { $http, getStoredUserInfo } from '@/services'
import type { CustomerGroups, CustomerRow } from '@contract/customers/customers'
import type { ApiResponse } from '@contract/envelope'

declare module '@/platform/storage' {
  interface StoredValues {
    /** When the partner last opened these lists from the tab. */
    newCircleAsteriskDay: string
    newCircleValuelessDay: string
    newCircleClaimingDay: string
  }
}

type Look = 'newCircleAsteriskDay' | 'newCircleValuelessDay' | 'newCircleClaimingDay'
export const markLooked = (list: Look) => storage.set(list, formatNowDateTime())

/** Who has never looked has seen all that is there. */
function lastLook(list: Look) {
  // The time is stored before it is read back, so a first request sends the present moment, and
  // later ones repeat it until markLooked is called again.
  if (!storage.get(list)) markLooked(list)
  return storage.get(list)!
}

/** The partner's customers, and how many of them stand in which group. */
export function useGroups() {
  const groups = ref({ starMark: 0, worthless: 0, asteriskCount: 0, valuelessCount: 0 })
  const hasNews = ref(false)

  async function lookForNews(staffId: string) {
    const answer = await $http
      .post('/qelapi/circle/feedIsRead', { qel_service_customer_id: staffId })
      .catch(() => undefined)
    // A failed request leaves hasNews as it was.
    if (answer) hasNews.value = answer.data?.is_read === true
  }

  const list = usePagedList<CustomerRow>(async (page) => {
    const expert_id = getStoredUserInfo().staffId ?? ''
    const looks = {
      claiming: lastLook('newCircleClaimingDay'),
      asterisk: lastLook('newCircleAsteriskDay'),
      valueless: lastLook('newCircleValuelessDay'),
    }
    const sent = { ...looks, expert_id, ...page, vip: activation() }
    const answer = told(
      await $http.get('/tarvoPartner/public/getCircleCustomerList', sent),
    ) as ApiResponse<CustomerGroups>
    // Reached for a refused answer too, but not when the request itself rejects.
    storage.remove('refreshCircle')
    void lookForNews(expert_id)
    // A refusal gives no rows and leaves the group counts untouched.
    if (!answer.success) return { ...answer, result: [] }
    // Whatever stands beside the list in the result is taken as the counts.
    const { list: found, ...counts } = answer.result
    groups.value = counts
    return { ...answer, result: found }
  })

  return { list, groups, hasNews }
}
