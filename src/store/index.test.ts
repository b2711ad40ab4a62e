// @vitest-environment happy-dom
import { expect, it, vi } from 'vitest'
import { getStoredUserInfo } from '@/common/service/session'
import { keepToken } from '@/common/service/session'
import { storage } from '@/platform/storage'
import { $store } from '.'

it('leaves nothing of another user to whoever signs in by a link', async () => {
  const ended: unknown[] = []
  const answer = {
    success: true,
    code: 200,
    result: { token: 'new', userInfo: { id: '2' }, role: { id: '', name: '' } },
  }
  // Plays the server: the sign-in succeeds, the body of a logout is recorded, and every other
  // request is refused. The sign-in therefore also has to get by without the staff record and the
  // regions.
  vi.stubGlobal('fetch', async (address: string, { body }: RequestInit) => {
    if (address.includes('/sys/logout')) ended.push(JSON.parse(`${body}`))
    return address.includes('/sys/login') ? Response.json(answer) : Response.json({ success: false, code: 400 })
  })
  // The first user leaves traces both in the phone's storage and in the store's memory, since a
  // change of user has to clear both.
  keepToken('old')
  storage.set('login_user_info', { id: '1' })
  storage.set('isVip', '0')
  storage.set('tourist_pattern', 1)
  $store.SET_TASKTOTAL(7)

  await $store.mLogin({ loginType: 4 })
  // The logout has to carry the old token, although the new one is stored right after it is sent.
  expect([getStoredUserInfo().id, $store.token, $store.taskTotal, ended]).toEqual(['2', 'new', '', [{ token: 'old' }]])
  expect([storage.get('isVip') || '', storage.get('tourist_pattern')]).toEqual(['', 0])

  // Whoever signs in once more finds everything where it was.
  storage.set('isVip', '0')
  // The stored id is '2' by now, the same as in the answer, so nobody is signed out.
  await $store.mLogin({ loginType: 4 })
  expect(storage.get('isVip')).toBe('0')
})
