import { quietly } from '@/common/util/quietly'
import { preloadPage, switchTab } from '@/platform/pageStack'
import { pushClientId } from '@/platform/push'
import { storage } from '@/platform/storage'
import { $http, $message, $store, authApi, getStoredUserInfo } from '@/services'
import { messageTab } from '@/common/service/firstScreen'
import { isForAnother } from '@/common/service/http'
import { returnToPlace } from '@/common/service/place'
import { returnWork } from '@/common/service/session'
import { isBanned, tellBan } from '@/store/staff'
import { staffInfo } from '@/store'
import type { LoginFields } from '@contract/people/account'
import { bindOutsideAccount, type OutsideAccount } from './outsideAccount'

/** Nobody is signed in, and nothing of whoever was is left. The guide counts as seen. */
export function becomeGuest() {
  if (isForAnother()) return
  authApi.logout().catch(() => {})
  storage.set('guide', 1)
  storage.set('tourist_pattern', 1)
}

export function logIn(fields: LoginFields) {
  $message.loading('登录中...')
  return $store.mLogin(fields).finally($message.loaded)
}

async function savePushClient() {
  const id = await pushClientId()
  if (id === getStoredUserInfo().mobilePhoneCode) return
  const answer = await $http.get(`/sys/user/saveMobilePhoneCode?mobilePhoneCode=${encodeURIComponent(id)}`)
  const user = getStoredUserInfo()
  if (answer.success && user.id) $store.SET_INFO({ ...user, mobilePhoneCode: id })
}

async function keepCarousel() {
  const answer = await $http.post('/homepage/carouselChart', { position: 'home_page' })
  if (answer.success) storage.set('homeIndexSwiperList', answer.result)
}

/**
 * Every way into the app ends here, once the server has accepted it. What is saved on the way keeps nobody
 * waiting. False: the account is banned, so nobody is signed in.
 */
export async function enterApp(outside?: OutsideAccount) {
  const staff = staffInfo()
  if (staff && isBanned(staff)) {
    becomeGuest()
    void tellBan(staff.end_time_sealing!)
    return false
  }
  returnWork()
  quietly(savePushClient())
  quietly(keepCarousel())
  if (outside) quietly(bindOutsideAccount(outside))
  const settled = new Promise((resolve) => setTimeout(resolve, 500))
  quietly(preloadPage(messageTab))
  await settled
  const opened = switchTab(messageTab)
  returnToPlace()
  return opened
}
