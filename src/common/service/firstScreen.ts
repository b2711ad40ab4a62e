/*
 * Chooses the opening page from what the phone has stored: a known user gets messages, a newcomer
 * the guide unless on iOS, and others the sign-in page.
 */
import { signInPage } from '@/common/service/authApi'
import { getStoredUserInfo } from '@/common/service/session'
import { systemInfo } from '@/platform/device'
import { reLaunch, switchTab } from '@/platform/pageStack'
import { storage } from '@/platform/storage'

export const messageTab = '/pages/tabBar/message/index'
const guidePage = '/pages/guidePage/guidePage'

/** The first screen of a cold start, decided in this one place. */
export function firstScreen() {
  if (getStoredUserInfo().id) return messageTab
  if (!storage.get('guide') && systemInfo().platform !== 'ios') return guidePage
  return signInPage
}

/**
 * The default is worked out at each call; reLaunch runs if switchTab returns something falsy.
 */
export const openFirstScreen = (path = firstScreen()) => switchTab(path) || reLaunch(path)
