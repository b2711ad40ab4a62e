import { storage } from '@/platform/storage'
import { getToken, sameSession } from '@/common/service/session'
import { $http } from '@/services'

declare module '@/platform/storage' {
  interface StoredValues {
    IS_FAST_LOGIN: 'yes'
  }
}

const done = 'IS_FAST_LOGIN'

/** Gives a newcomer the first cards of the message tab; once for each sign-in, whichever tab comes first. */
export async function askForFirstCards() {
  if (!getToken() || storage.get(done) === 'yes') return
  const isSame = sameSession()
  const answer = await $http.post('/user/create_task').catch(() => undefined)
  if (answer?.code === 200 && isSame()) storage.set(done, 'yes')
}
