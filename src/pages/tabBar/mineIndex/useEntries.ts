import { merchantEntry } from '@/subjects/merchants/merchantEntry'
import { useSubmit } from '@/common/use/useSubmit'
import { usePage } from '@/platform/page'
import { navigateTo } from '@/platform/pageStack'
import { storage } from '@/platform/storage'
import { $http, $message, $Router, getStoredUserInfo } from '@/services'
import { partnerLevels } from '@contract/partners/accounts'
import { partner, renewPartner } from '@/store/partner'
import type { Division, JoinedDivision } from '@contract/people/mine'
import type { EntryText, MenuEntry } from './menu'

declare module '@/platform/storage' {
  interface StoredValues {
    division_myDivision_data: Division
    division_myTeam_data: JoinedDivision
  }
}

const division = '/pages_circle/division/'

/** Opens what stands behind the menu. Some entries ask the server first where the user belongs. */
export function useEntries() {
  const { isTop } = usePage()

  async function openMerchant() {
    const answer = await $http.post('/task/merchant/info', { id: getStoredUserInfo().id ?? '' })
    const page = merchantEntry(answer)
    if (page && isTop()) $Router.push(page)
  }

  async function openDivision() {
    await renewPartner().catch(() => {})
    if (partner.level.value < partnerLevels.supervisor) return $message.toast('创建团队需要升级为主管级合伙人，快去完成升级指标吧！', 2)
    const query = { staff_id: getStoredUserInfo().staffId ?? '' }
    const { code, result } = await $http.get('/tarvoPartner/public/query_mine_team_group_info', query)
    if (!isTop()) return
    if (code !== 200 || !Object.keys(result ?? {}).length) return navigateTo(`${division}createDivision?type=create`)
    storage.set('division_myDivision_data', result)
    navigateTo(`${division}myDivision`)
  }

  async function openJoinedDivision() {
    const query = { join_team_group_user_id: getStoredUserInfo().staffId ?? '' }
    const { code, result } = await $http.get('/tarvoPartner/public/query_mine_join_team_group_info', query)
    if (!isTop()) return
    if (!result) return navigateTo(`${division}searchDivision`)
    if (code !== 200 || Number(result.join_status) !== 3) {
      return navigateTo(`${division}joinDivision`, { params: { data: JSON.stringify(result.team_group_info) } })
    }
    storage.set('division_myTeam_data', result)
    navigateTo(`${division}myTeam`)
  }

  const asking: Partial<Record<EntryText, [ask: () => Promise<unknown>, waiting?: string]>> = {
    zu商家: [openMerchant, '跳转中'],
    我的部门: [openDivision],
    我加入的部门: [openJoinedDivision],
  }

  const { submit: open } = useSubmit(async ({ text, route }: MenuEntry) => {
    if (route) return $Router.push({ name: route })
    const [ask, waiting] = asking[text]!
    $message.loading(waiting)
    await ask().finally($message.loaded)
  })
  return { open }
}
