import { leaveSession } from '@/common/service/authApi'
import { encryptText } from '@/common/service/encryptText'
import { $http, $message } from '@/services'

/** Gives the number's account a new password by a code from its phone. The user then signs in with it. */
export async function resetPassword(phone: string, smscode: string, password: string) {
  const missing = !smscode ? '请填写短信验证码' : !password ? '请填写新密码' : ''
  if (missing) {
    $message.toast(missing)
    return false
  }
  $message.loading('重置中...')
  try {
    const sent = { phone, smscode, password: await encryptText(password) }
    const answer = await $http.post('/sys/user/public/passwordChange', sent)
    if (answer.success) {
      $message.success('重置成功！')
      leaveSession('/pages_mine/login/login')
    }
    return answer
  } finally {
    $message.loaded()
  }
}
