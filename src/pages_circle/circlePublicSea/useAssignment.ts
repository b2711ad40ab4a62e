import { onScopeDispose, ref } from 'vue'
import { activation } from '@/subjects/customers/activation'
import type { PagedListState } from '@/common/use/usePagedList'
import { showToast } from '@/platform/overlay'
import { $http, getStoredUserInfo } from '@/services'
import type { PoolRow } from '@contract/customers/activity'

/** The server takes a while to show whom it has assigned: so often the list is asked for again, and so far apart. */
const [looks, pause] = [6, 1200]

const counts = ['count', 'num', 'number', 'total', 'assign_count', 'claim_count', 'success_count']

/** How many there are by the answer, under whichever name; 0 when it doesn't say. */
export function assignedCount(data: unknown) {
  const fields = (data ?? {}) as Record<string, unknown>
  const found = counts
    .map((name) => fields[name])
    .find((value) => value !== undefined && value !== null && value !== '')
  return Number(found) || 0
}

/** Gets a partner customers when the pool has none for them: once for each visit, and once more when they pull down. */
export function useAssignment(list: PagedListState<PoolRow>) {
  const assigning = ref(false)
  let tried = false
  let left = false
  onScopeDispose(() => void (left = true))

  async function lookForThem() {
    for (let look = 0; look < looks && !left; look++) {
      if (look) await new Promise((resolve) => setTimeout(resolve, pause))
      if (left) return
      await list.refresh()
      if (list.items.value.length || list.status.value === 'failed') return
    }
  }

  async function assign() {
    if (tried || assigning.value || activation() === '1') return
    tried = assigning.value = true
    const user_id = getStoredUserInfo().staffId ?? ''
    const answer = await $http
      .post('/tarvoPartner/public/batchClaimHighSeasCustomer', { user_id }, { inAddress: true })
      .catch(() => undefined)
    const refused = answer && Number(answer.code) !== 200
    // Without any answer they may have come all the same.
    if (!refused) await lookForThem()
    assigning.value = false
    if (left) return
    if (refused || (!answer && !list.items.value.length))
      return showToast({ title: answer?.message || '申请失败', duration: 2000 })
    const count = list.status.value !== 'failed' && (assignedCount(answer?.data) || list.items.value.length)
    if (count) showToast({ title: `已为您分配${count}个客户，请及时跟进`, duration: 2000 })
  }

  return { assigning, assign, allowAgain: () => void (tried = false) }
}
