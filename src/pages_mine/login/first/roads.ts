import { signInPage } from '@/common/service/authApi'
import { encryptConfirmed } from '@/common/service/encryptText'
import { oneClickAvailable, oneClickNumber, signInOutside } from '@/platform/outsideSignIn'
import { topPage } from '@/platform/pageStack'
import { $config, $http, $message, $Router } from '@/services'
import type { PageParameters } from '@contract/pageParameters'
import { enterApp, logIn } from '../signIn/enterApp'

/** Where the outside services tell our server whom they have just recognised. */
const notify = '/notify/signIn'

/** Whoever has gone on as a guest during a slow answer gets no account, and no page for one. */
const isHere = () => topPage()?.path === signInPage
const register = (params: PageParameters['register']) => isHere() && $Router.push({ name: 'register', params })

const providers = {
  wechat: { provider: 'weixin', type: 'oneclick_wechat', captcha: undefined },
  apple: { provider: 'apple', type: 'oneclick_apple', captcha: 'alternate_field_one' },
} as const

const byAccount = (way: keyof typeof providers) => async () => {
  const { provider, type, captcha } = providers[way]
  const account = await signInOutside(provider, notify).catch(() => undefined)
  if (!account) {
    if (way === 'wechat') $message.error('授权失败！')
    return false
  }
  const { success } = await logIn({ loginType: 1, username: await encryptConfirmed(account.id), captcha })
  return success ? enterApp() : register({ type, openid: account.id, realname: account.name })
}

const oneClickView = {
  logo: '/static/images/login/logo.png',
  terms: {
    prefix: '我已阅读并同意',
    items: [
      { text: '《用户协议》', url: $config.userAgreementUrl },
      { text: '《APP隐私协议》', url: $config.privacyPolicyUrl },
    ],
    suffix: '未注册的手机号将自动创建Tarvo合伙账户。',
  },
}

async function byPhone() {
  const phone = (await oneClickAvailable()) && (await oneClickNumber(oneClickView, notify).catch(() => ''))
  if (!phone) return register({ type: 'other_phone', phone: '' })
  const usable = await $http.get('/user/public/regist/phone/verify', { phone })
  if (!usable.success || !isHere()) return false
  const { success } = await logIn({ loginType: 6, username: phone, captcha: await encryptConfirmed(phone) })
  return success ? enterApp() : register({ type: 'oneclick_phone', phone })
}

/** The ways in. Each answers false when the user is still here, with nothing more to come. */
export const roads = {
  wechat: byAccount('wechat'),
  apple: byAccount('apple'),
  phone: byPhone,
  password: async () => register({ type: 'other_phone', status: 'password' }),
}
export type Way = keyof typeof roads
