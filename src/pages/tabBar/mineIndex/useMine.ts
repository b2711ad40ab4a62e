/*
 * Holds the state of the mine tab in one reactive object and derives the menu from it. It starts
 * with what is stored on the device, and renew then asks the server for the rest, each answer
 * filling its own part when it arrives. The role ids decide which records are looked up, and role
 * and record together decide which entries show.
 */
import { computed, reactive } from 'vue'
import { sameSession } from '@/common/service/session'
import { merchantIn } from '@/subjects/merchants/merchantEntry'
import { $cache, $http, $store, getStoredUserInfo } from '@/services'
import { renewStaff } from '@/store/staff'
import { staffInfo } from '@/store'
import type { UserInfo } from '@contract/people/account'
import type { ApiResponse } from '@contract/envelope'
import type { Merchant } from '@contract/merchants'
import type { CustomerServiceAgent, PendingCounts } from '@contract/people/mine'
import { roles } from '@contract/people/roles'
import { holds, isAgent, isMerchant, menuFor, servesOthers, type Standing } from './menu'

declare module '@/common/util/MinCache' {
  interface CachedValues {
    mimeIndex_queryByKeyModel: CustomerServiceAgent
  }
}

const agentKept = 'mimeIndex_queryByKeyModel'
const keptFor = 64_800

interface Mine {
  user: Partial<UserInfo>
  level: number
  agent?: CustomerServiceAgent
  merchant?: Merchant
  pending: Partial<PendingCounts>
  medals: { icon: string }[]
}

/** A refusal or a failure leaves what is shown as it is; the user has been told by then. */
async function fill<Result>(request: Promise<ApiResponse<Result>>, take: (result: Result) => void) {
  // Taken before the wait, so that an answer which arrives in another session isn't shown to the
  // wrong user.
  const isSame = sameSession()
  const answer = await request.catch(() => undefined)
  if (answer?.success && answer.result && isSame()) take(answer.result)
}

/**
 * Only these two keys are returned, so assigning the result to mine leaves agent, merchant,
 * pending and medals alone.
 */
const stored = () => ({
  user: getStoredUserInfo() || {},
  level: Number(staffInfo()?.work_level ?? 0),
})

/** Everything the mine tab shows about the signed-in user. */
export function useMine() {
  const mine: Mine = reactive({
    ...stored(),
    agent: $cache.get(agentKept) ?? undefined,
    pending: {},
    medals: [],
  })
  const standing = (): Standing => ({ ...mine, roleId: mine.user.roleId })

  /** The records that open entries of the menu, for as long as they haven't. */
  function lookUp() {
    const id = mine.user.id ?? ''
    // An agent already known to be on duty, perhaps from the cache, isn't asked about again. A
    // frozen or absent one is asked about at each call.
    if (servesOthers(standing()) && !isAgent(standing())) {
      void fill($http.post('/customer/service/basics/info', { code: 'KFXX', key: 'user_id', user_id: id }), (agent) => {
        mine.agent = typeof agent === 'object' ? agent : undefined
        // isAgent reads the record assigned just above. Only an agent on duty is kept, so a frozen
        // one is looked up afresh next time.
        if (mine.agent && isAgent(standing())) $cache.set(agentKept, mine.agent, keptFor)
      })
    }
    if (holds(standing(), roles.merchant) && !isMerchant(standing())) {
      void fill($http.post('/task/merchant/info', { id }), (merchant) => {
        // fill hands over the bare result of a successful answer, while merchantIn takes a code
        // with it.
        mine.merchant = merchantIn({ code: 200, result: merchant })
      })
    }
  }

  async function renewUser() {
    Object.assign(mine, stored())
    // Remembered before the renewal to see afterwards whether the roles have changed. The first
    // lookup goes by the stored roles and needn't wait for the server; a second one follows only
    // if the role ids differ.
    const { roleId } = mine.user
    lookUp()
    await renewStaff().catch(() => {})
    Object.assign(mine, stored())
    if (mine.user.roleId !== roleId) lookUp()
  }

  // Nothing here is awaited, so a slow or failed request holds up none of the others.
  function renew() {
    void renewUser()
    $store.space.getProfitData().catch(() => {})
    void fill($http.get('/global/pending'), (pending) => void (mine.pending = pending))
    void fill($http.post('/mine/user/statistics/data'), ({ userMedalsList }) => {
      mine.medals = userMedalsList ?? []
    })
  }

  return { mine, menu: computed(() => menuFor(standing())), renew }
}
