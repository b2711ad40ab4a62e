import { $http, getStoredUserInfo } from '@/services'
import { keepStaffInfo } from '@/store'

/** Notes who has invited the user who has just signed in; once for an account. */
export async function noteInvitation(invitationCode: string) {
  const { id = '', alternateFieldOne } = getStoredUserInfo()
  if (alternateFieldOne) return
  const answer = await $http.get('/user/createInvitationCode', { id, invitationCode })
  if (answer.success) keepStaffInfo(answer.result)
}
