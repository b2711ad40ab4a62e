import { useIntention } from '@/common/use/useIntention'
import { storage } from '@/platform/storage'
import { $http, $message, getStoredUserInfo } from '@/services'
import { keepStaffInfo } from '@/store'

/** Notes who has invited the user who has just signed in; once for an account. Nobody has to wait for it in vain. */
export async function noteInvitation(invitationCode: string) {
  const { id = '', alternateFieldOne } = getStoredUserInfo()
  if (alternateFieldOne) return
  const typed = { id, invitationCode }
  const answer = await useIntention()
    .confirmed(typed, (sent) => $http.get('/user/createInvitationCode', sent))
    .catch(() => undefined)
  if (answer) storage.remove('invitation')
  if (answer?.success) keepStaffInfo(answer.result)
  else if (!answer && invitationCode) $message.error('邀请码没有记下，请在“邀请好友”里绑定。')
}
