import { storage } from '@/platform/storage'
import type { UserInfo } from '@contract/people/account'
import { ACCESS_TOKEN, USER_INFO } from './sessionKeys'

export const getToken = () => storage.get(ACCESS_TOKEN) || ''

/** Whoever is signed in. For nobody it is the empty text, whose fields are all absent. */
export const getStoredUserInfo = () => (storage.get(USER_INFO) || '') as Partial<UserInfo>

const leaving = new Set<() => void>()
/** What the app remembers of a user outside the storage is forgotten here, before the next one signs in. */
export const onSignOut = (forget: () => void) => {
  leaving.add(forget)
  return () => leaving.delete(forget)
}

/** For answers that arrive late: tells whether whoever has asked is still the one who is signed in. */
export function sameSession() {
  const token = getToken()
  return () => getToken() === token
}

/**
 * Ends the session on this phone and answers with the token that the server still has to end. Whoever had one
 * needs no guide any more.
 */
export function forgetSession() {
  const token = getToken()
  storage.clear()
  storage.set('guide', 1)
  leaving.forEach((forget) => forget())
  return token
}
