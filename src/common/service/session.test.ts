// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { $cache } from '../util/MinCache'
import { storage } from '@/platform/storage'
import { forgetSession, returnWork, setWorkAside } from './session'
import { USER_INFO } from './sessionKeys'

/**
 * The prefix `typed ` is what makes `setWorkAside` pick this entry up.
 */
const form = 'typed /pages_mine/user/edit 7'
const signIn = (id: string) => {
  storage.set(USER_INFO, { id })
  returnWork()
}
/** The landing page makes a guest of whoever arrives there, which ends the session once more. */
const loseSession = () => {
  // Has to come first: `forgetSession` clears both the work and the user id that it is filed
  // under. The second clearing must still carry `unfinished` over.
  setWorkAside()
  forgetSession()
  forgetSession()
}

test('what somebody was typing when the server ended their session waits for them alone', () => {
  signIn('a')
  $cache.set(form, { typed: { nickname: '林一' } }, 86_400)
  $cache.set('userInformation_cache', true)
  loseSession()
  expect($cache.get(form)).toBeNull()
  signIn('a')
  expect([$cache.get(form), $cache.get('userInformation_cache')]).toEqual([{ typed: { nickname: '林一' } }, null])

  loseSession()
  // b's sign-in discards the work set aside for a, so a finds nothing afterwards.
  signIn('b')
  expect($cache.get(form)).toBeNull()
  forgetSession()
  signIn('a')
  expect($cache.get(form)).toBeNull()
})
