import type { BrowserContextOptions } from 'playwright-core'
import { staffOf } from '../backend/records/people/staff'
import { callerById, userByPhone, userInfo } from '../backend/records/people/users'

export const phone: BrowserContextOptions = {
  viewport: { width: 390, height: 844 },
  hasTouch: true,
  isMobile: true,
  locale: 'zh-CN',
  timezoneId: 'Asia/Shanghai',
  // Pages slide for a quarter of a second otherwise, and each step would wait for it.
  reducedMotion: 'reduce',
  userAgent: 'Mozilla/5.0 (Linux; Android 14; Pixel 8) AppleWebKit/537.36 Chrome/150 Mobile Safari/537.36',
}

interface Person {
  id: string
  phone: string
}

/** What the phone of somebody who has signed in remembers. */
export function signedIn(backend: { url: string; tokenOf: (person: Person) => string }, person: Person) {
  const stored = {
    'Access-Token': backend.tokenOf(person),
    login_user_info: userInfo(userByPhone(person.phone)!),
    userInformation: { data: staffOf(callerById(person.id)!) },
  }
  const localStorage = Object.entries(stored).map(([name, value]) => ({ name, value: JSON.stringify(value) }))
  return { storageState: { cookies: [], origins: [{ origin: backend.url, localStorage }] } }
}
