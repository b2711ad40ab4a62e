import { ref, watch } from 'vue'
import { askForFirstCards } from '@/subjects/messages/firstCards'
import { onShow } from '@/platform/page'
import { $cache, $http, $store } from '@/services'
import { renewStaff } from '@/store/staff'
import { staffInfo } from '@/store'
import { takeFilters } from '@contract/tasks/takes'

declare module '@/common/util/MinCache' {
  interface CachedValues {
    /** The news about others have been asked for. */
    broadcast_message: boolean
  }
}

async function countTasks() {
  const query = { pageNo: 1, pageSize: 10, status: takeFilters.toDo, recycle_bin: 0 }
  const answer = await $http.get('/user/tasks/findMyTaskList', query).catch(() => undefined)
  if (answer?.success) $store.SET_TASKTOTAL(answer.result.total)
  return !!answer?.success
}

const hasNoStore = () => !Number(staffInfo()?.wx_distribution_flag)

/**
 * What the home tab does for a signed-in user when it shows. `warnOfDefaultPassword` is called once, when the
 * letter has been put away: two notices on top of each other are none.
 */
export function useGreeting(warnOfDefaultPassword: () => void) {
  const counted = ref(false)
  const letterDone = ref(false)
  watch(
    () => counted.value && letterDone.value,
    () => $cache.get('passwordIsDefault') && warnOfDefaultPassword(),
  )

  let isFirst = true
  onShow(async () => {
    if (!$store.token) return
    void askForFirstCards()
    // The first time it also tells whether the account is banned, later whether it has got a store.
    if (isFirst || hasNoStore()) renewStaff().catch(() => {})
    isFirst = false
    if (await countTasks()) counted.value = true
  })
  return { letterDone }
}
