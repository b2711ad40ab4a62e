import { storage, type StoredKey } from '@/platform/storage'
import type { UserInfo } from '@contract/people/account'
import { ACCESS_TOKEN, USER_INFO } from './sessionKeys'

export const getToken = () => storage.get(ACCESS_TOKEN) || ''

/** For whom this window was opened, or has signed somebody in. The other windows of a browser share the storage. */
let own = getToken()
export function keepToken(token: string) {
  storage.set(ACCESS_TOKEN, token)
  own = token
}

/** Another window has signed out, or in as somebody else, while this one still shows whoever was here before. */
export const isReplaced = () => getToken() !== own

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

declare module '@/platform/storage' {
  interface StoredValues {
    /** What somebody was writing when the server ended their session. */
    unfinished: { owner: string; work: [StoredKey, unknown][] }
    /** The code of whoever has sent the link that led here, until somebody has registered on this phone. */
    invitation: string
  }
}
const isUnfinished = (key: string) => /^(typed|reserved|newTaskEdit|intention) /.test(key)

/** For a session that the server ends: what its user was writing waits on this phone until they are back. */
export function setWorkAside() {
  const owner = getStoredUserInfo().id
  const work = storage
    .keys()
    .filter(isUnfinished)
    .map((key): [StoredKey, unknown] => [key, storage.get(key)])
  if (owner && work.length) storage.set('unfinished', { owner, work })
}

/** Once somebody has signed in: hands their own work back, and forgets that of anybody else. */
export function returnWork() {
  const { owner, work = [] } = storage.get('unfinished') ?? {}
  storage.remove('unfinished')
  if (owner === getStoredUserInfo().id) work.forEach(([key, value]) => storage.set(key, value as never))
}

const outlasting = ['unfinished', 'invitation', 'place'] as const

/**
 * Ends the session on this phone and answers with the token that the server still has to end. Whoever had one
 * needs no guide any more.
 */
export function forgetSession() {
  const token = getToken()
  const kept = outlasting.map((key) => [key, storage.get(key)] as const)
  storage.clear()
  own = ''
  storage.set('guide', 1)
  for (const [key, value] of kept) if (value) storage.set(key, value as never)
  leaving.forEach((forget) => forget())
  return token
}
