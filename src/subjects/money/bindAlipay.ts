import { authorizeAlipay } from '@/platform/outsideSignIn'
import { PhoneError } from '@/platform/phoneError'
import { $config, $http, $message } from '@/services'
import { readStaff } from '@/store/staff'

/** Binds the account that the user confirms in Alipay, and answers with the staff record that now has it. */
export async function bindAlipay() {
  const asked = await $http.get('/pay/alipay/param')
  const authorization_code = asked.success && (await authorizeAlipay(asked.result, $config.appScheme).catch(tell))
  if (!authorization_code) return
  const bound = await $http.get('/user/bindAlipay', { authorization_code })
  if (!bound.success) return
  const { success, result } = await readStaff()
  return success ? result : undefined
}

function tell(error: unknown) {
  if (!(error instanceof PhoneError)) throw error
  if (!error.cancelled) $message.error(error.errMsg)
}
