import { $http, getStoredUserInfo } from '@/services'
import { invitationTarget } from '@contract/partners/activation'

const unknownUser = '未找到该用户'

/** How many people the user has invited, of how many that open the partner account. A refusal comes as its text. */
export async function fetchInvitations() {
  const { status, codemsg, data } = await $http.post('/qelapi/partner/queryInviteProgress', {
    partner_id: getStoredUserInfo().staffId ?? '',
  })
  return {
    invited: data?.invite_count || 0,
    target: data?.target_count || invitationTarget,
    // Whoever has never invited anybody isn't known there.
    refusal: status === '0000' || codemsg === unknownUser ? '' : codemsg,
  }
}
