import { hideLoading, showLoading, showToast } from '@/platform/overlay'
import { reLaunch, topPage } from '@/platform/pageStack'
import { storage } from '@/platform/storage'
import { signInPage } from './authApi'
import { keepPlace } from './place'
import { getToken } from './session'

/** Looking around without an account. */
export const isGuest = () => Number(storage.get('tourist_pattern')) === 1

export const isSignedIn = () => !!getToken() && !isGuest()

/** Leads a guest who wants more than to look around to the sign-in page, and from there back to where they were. */
export function askToSignIn() {
  const asked = topPage()
  showLoading({ title: '请先登录', mask: true })
  setTimeout(() => {
    hideLoading()
    if (topPage() !== asked) return
    keepPlace()
    reLaunch(signInPage)
  }, 1000)
}

const guestRefused = '游客模式，操作失败。请重新登录'

/** Says why the server has refused. A guest has read it by the time the sign-in page comes. */
export function tellRefusal(message: string) {
  showToast({ title: message, duration: 3000, mask: true })
  if (message === guestRefused) setTimeout(askToSignIn, 3000)
}
