import { hideLoading, showLoading } from '@/platform/overlay'
import { reLaunch, topPage } from '@/platform/pageStack'
import { storage } from '@/platform/storage'
import { signInPage } from './authApi'

/** Looking around without an account. */
export const isGuest = () => Number(storage.get('tourist_pattern')) === 1

/** Leads a guest who wants more than to look around to the sign-in page. */
export function askToSignIn() {
  const asked = topPage()
  showLoading({ mask: true })
  setTimeout(() => {
    hideLoading()
    if (topPage() === asked) reLaunch(signInPage)
  }, 1000)
}
