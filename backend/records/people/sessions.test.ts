/*
 * Drives signing in, signing out, lockouts, expiry and bans through HTTP against one started
 * backend. The tests share that backend, its clock, the encryption string and the counters of
 * wrong passwords, so what one test leaves behind is there for the next. Most requests go through
 * `backend.call`; where the token, the phone or the address matters, a request is signed by hand
 * and sent with `fetch`.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { encipher } from '../../../contract/cipher'
import { accountBanned } from '../../../contract/envelope'
import { after, now } from '../../core/clock'
import { people, signedRequest, startBackend } from '../../testing'
import { ban as banUser, banOf, unban } from './bans'

let backend: Awaited<ReturnType<typeof startBackend>>
let key: string
beforeAll(async () => {
  backend = await startBackend()
  // Passwords enciphered with any other string are refused, so this has to be fetched before the
  // first sign-in.
  key = (await backend.call(undefined, 'GET /sys/common/getEncryptedString')).result
})
afterAll(() => backend.stop())

/**
 * `more` is spread last, so it can replace `loginType` and take another way in with the same
 * fields.
 */
const signIn = (username: string, password: string, more = {}) =>
  backend.call(undefined, 'POST /sys/login', { loginType: 4, username, password, ...more })

/**
 * Takes a bare token instead of a person, so that two sessions of one user can be told apart. The
 * raw response is returned because the tests look at its status.
 */
const staffAs = (token: string) => {
  const { path, ...request } = signedRequest('GET /user/getStaff', {}, token)
  return fetch(backend.url + path, request)
}

test('a password opens a session that lasts until its sign-out', async () => {
  const { result } = await signIn(people.merchant.phone, encipher('Tarvo2026', key))
  expect(result.userInfo).toMatchObject({ id: people.merchant.id, staffId: people.merchant.staffId, roleName: '商家' })
  const other = (await signIn(people.merchant.phone, encipher('Tarvo2026', key))).result.token

  expect(await (await staffAs(result.token)).json()).toMatchObject({ result: { id: people.merchant.staffId } })
  const left = await backend.call(undefined, 'POST /sys/logout', { token: result.token })
  expect(left.result).toContain('退出登录成功')
  expect((await staffAs(result.token)).status).toBe(401)
  // Signing out ends the one session whose token was sent; the second session of the same user
  // goes on.
  expect((await staffAs(other)).status).toBe(200)
})

test('nothing but the right password signs in, and guessing ends', async () => {
  const { phone } = people.newcomer
  // In turn: wrong in one capital letter, enciphered with the wrong key, not enciphered at all,
  // and empty.
  const wrong = [encipher('tarvo2026', key), encipher('Tarvo2026', 'another key'), 'Tarvo2026', '']
  for (const password of wrong) {
    expect(await signIn(phone, password)).toMatchObject({ success: false, code: 503, result: null })
  }
  expect(await signIn(phone, '', { loginType: 2 })).toMatchObject({ success: false, code: 400 })
  // Four wrong passwords above and six here make the ten that `wrongPasswords` allows. The attempt
  // with `loginType` 2 does not count, as it never reaches `rightPassword`. From then on even the
  // right password is refused.
  for (let more = 0; more < 6; more++) await signIn(phone, '')
  expect((await signIn(phone, encipher('Tarvo2026', key))).message).toContain('次数过多')
  // One minute more than the 15 minutes for which wrong passwords count.
  await backend.operate('POST clock', { advance: '16m' })
  expect((await signIn(phone, encipher('Tarvo2026', key))).success).toBe(true)
})

test('strangers who guess lock out themselves, not the owner on a known phone or elsewhere', async () => {
  const { phone } = people.merchant
  // Signs in from a chosen phone and address and returns only the message, which tells a lockout
  // from a wrong password.
  const from = async (device: string, password: string, address = '203.0.113.7') => {
    const sent = { loginType: 4, username: phone, password: encipher(password, key) }
    const { path, ...request } = signedRequest('POST /sys/login', sent, '', device)
    return (
      (await (
        await fetch(backend.url + path, { ...request, headers: { ...request.headers, 'X-Forwarded-For': address } })
      ).json()) as { message: string; success: boolean }
    ).message
  }
  // This success makes the phone a known one through `rememberPhone`, so its later attempts are
  // counted apart from those of strangers.
  expect(await from('own phone', 'Tarvo2026')).toBe('操作成功')
  // All at once, and each from a phone of its own: they are one stranger.
  const guesses = await Promise.all(Array.from({ length: 12 }, (_, at) => from(`phone ${at}`, `guess ${at}`)))
  // Each guess is counted before its password is looked at, so of twelve at once ten are tried and
  // two are turned away. Counting after the slow check would let all twelve through.
  expect(guesses.filter((message) => message.includes('次数过多'))).toHaveLength(2)
  expect(await from('phone 99', 'Tarvo2026')).toContain('次数过多')
  expect(await from('own phone', 'Tarvo2026')).toBe('操作成功')
  expect(await from('new phone', 'Tarvo2026', '198.51.100.9')).toBe('操作成功')
})

test('a session ends when its phone was long unused', async () => {
  const token = backend.tokenOf(people.partner)
  // Every use starts the time anew: the second request comes 160 days after the start and still
  // passes, because only 80 have gone by since the last one. After 91 idle days the session is
  // over.
  for (const [days, status] of [
    [80, 200],
    [80, 200],
    [91, 401],
  ] as const) {
    await backend.operate('POST clock', { advance: `${days}d` })
    expect((await staffAs(token)).status).toBe(status)
  }
  // The clock is shared, and the tests that follow would otherwise run 251 days ahead.
  await backend.operate('POST clock', { reset: true })
})

test('a banned user learns until when, and can do nothing else', async () => {
  const ban = (start_time_sealing: string, end_time_sealing: string) =>
    banUser(people.talent.id, 'signing in', {
      start_time_sealing,
      end_time_sealing,
      reason_for_suspension: '私下交易',
      sealing_operation_name: '许宁',
    })
  const allowed = async () =>
    (await backend.call(people.talent, 'GET /sys/permission/getUserPermissionByToken', { scope: 'phone' })).success
  // One ban is over and the other has not begun, so neither holds now.
  ban('2020-01-01 00:00:00', '2020-01-02 00:00:00')
  ban('2098-01-01 00:00:00', '2100-01-01 00:00:00')
  expect(await allowed()).toBe(true)
  ban(now(), '2099-01-01 00:00:00')
  // Two bans run at once, and the one added last ends first. The later end must win, whatever the
  // order.
  ban(now(), after('1d'))
  // The profile still answers a banned user, and that is how the app learns the date.
  expect((await backend.call(people.talent, 'GET /user/getStaff')).result.end_time_sealing).toBe('2099-01-01 00:00:00')
  const asked = await backend.call(people.talent, 'GET /sys/permission/getUserPermissionByToken', { scope: 'phone' })
  expect(asked).toMatchObject({ success: false, code: accountBanned, message: expect.stringContaining('2099-01-01') })
  // One call lifts both running bans.
  unban(people.talent.id, 'signing in')
  expect(await allowed()).toBe(true)
  expect(banOf(people.talent.id, 'signing in')).toBeUndefined()
})
