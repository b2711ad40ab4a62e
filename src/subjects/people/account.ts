import { encryptText } from '@/common/service/encryptText'
import { signInOutside } from '@/platform/outsideSignIn'
import { $http, $message, $store, authApi, getStoredUserInfo } from '@/services'
import { readStaff } from '@/store/staff'

/** Changes the name by which others know the user; what the phone shows changes once the server has it. */
export async function rename(realname: string) {
  const answer = await $http.post('/sys/user/appEdit', { realname })
  if (answer.success) $store.SET_INFO({ ...getStoredUserInfo(), realname })
  return answer.success
}

/**
 * Binds the WeChat account that the user confirms there, so that they can sign in with it. Its name becomes theirs
 * here too. Answers with the name, or with nothing when it came to nothing; the user has been told then.
 */
export async function bindWeChat() {
  const account = await signInOutside('weixin', '/notify/signIn').catch(() => $message.error('授权失败！'))
  if (!account) return
  const { id, name } = account
  const bound = await $http.get('/sys/user/saveThirdPartyCode', {
    thirdPartyCode: await encryptText(id),
    thirdFieldName: await encryptText('third_party_code'),
  })
  if (!bound.success) return
  const { id: userId = '', staffId = '' } = getStoredUserInfo()
  const names = { wechat_account_name: name, name }
  const [saved] = await Promise.all([
    $http.post('/user/update_user_info', { id: staffId, code: 'STAFF', ...names, is_pushed_zor: '0' }),
    rename(name),
  ])
  if (!saved.success) return
  authApi.setMyTasks('me', userId).catch(() => {})
  $store.SET_INFO({ ...getStoredUserInfo(), haveThirdLogin: true })
  await readStaff()
  return name
}
