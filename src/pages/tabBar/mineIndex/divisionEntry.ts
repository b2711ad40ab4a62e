import { storage } from '@/platform/storage'
import { $http, $message, getStoredUserInfo, $Router } from '@/services'
import { partner, renewPartner } from '@/store/partner'
import { offerPartnership } from '@/subjects/partners/offerPartnership'
import { partnerLevels } from '@contract/partners/accounts'
import { joinStates } from '@contract/partners/divisions'

/** The client shows texts of code 503 by itself. */
const tell = ({ code, message }: { code: number; message: string }) => code !== 503 && $message.toast(message, 2)

/** The division that the user leads, or the form for a new one. */
export async function openDivision(isTop: () => boolean) {
  await renewPartner().catch(() => {})
  if (partner.hasEnded.value) return offerPartnership('您的合伙人权益已到期，续期后可以继续管理部门。')
  if (partner.level.value < partnerLevels.supervisor) {
    return $message.toast('创建团队需要升级为主管级合伙人，快去完成升级指标吧！', 2)
  }
  const answer = await $http.get('/tarvoPartner/public/query_mine_team_group_info', {
    staff_id: getStoredUserInfo().staffId ?? '',
  })
  if (!isTop()) return
  // Only somebody who surely has none is asked to create one.
  if (answer.code !== 200) return tell(answer)
  if (!Object.keys(answer.result ?? {}).length)
    return $Router.push({ name: 'createDivision', params: { type: 'create' } })
  storage.set('division_myDivision_data', answer.result)
  $Router.push({ name: 'myDivision' })
}

/** The division that the user belongs to, the one that they wait for, or the search for one. */
export async function openJoinedDivision(isTop: () => boolean) {
  const answer = await $http.get('/tarvoPartner/public/query_mine_join_team_group_info', {
    join_team_group_user_id: getStoredUserInfo().staffId ?? '',
  })
  const { code, result } = answer
  if (!isTop()) return
  if (!result) return code === 200 ? $Router.push({ name: 'searchDivision' }) : tell(answer)
  if (code !== 200 || Number(result.join_status) !== joinStates.joined) {
    return $Router.push({ name: 'joinDivision', params: { data: JSON.stringify(result.team_group_info) } })
  }
  storage.set('division_myTeam_data', result)
  $Router.push({ name: 'division-myTeam' })
}
