/*
 * Checks the limits on SMS codes: lifetime, purpose, wrong tries, codes sent and who may ask for
 * one. Codes are asked for over HTTP and read back with the operator's command, while `isCode` and
 * `useCode` are also called directly, which works because the backend shares their memory. The
 * clock only moves forward here, and each test counts on numbers whose limits the others have not
 * used up.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { people, startBackend } from '../../testing'
import { askedFrom } from '../../core/rates'
import { rememberPhone } from './knownPhones'
import { isCode, useCode } from './sms'

const { phone } = people.newcomer
let backend: Awaited<ReturnType<typeof startBackend>>
beforeAll(async () => void (backend = await startBackend()))
afterAll(() => backend.stop())

const send = (mobile: string, smsmode: number, who?: { id: string }) =>
  backend.call(who, 'GET /sys/sms', { mobile, smsmode })
/**
 * Moves the backend's clock, so no test really waits.
 */
const wait = (advance: string) => backend.operate('POST clock', { advance })

/** Sends a code and reads it off the phone. */
async function received(mobile: string, smsmode = 2) {
  // As soon as the app offers it.
  await wait('60s')
  expect(await send(mobile, smsmode)).toMatchObject({ success: true })
  return (await backend.operate(`GET sms/${mobile}`)).code as string
}
const signIn = (username: string, password: string) =>
  backend.call(undefined, 'POST /sys/login', { loginType: 2, username, password })

test('a code signs in its own phone in time, and no other one afterwards', async () => {
  const code = await received(phone)
  // A code is kept under the number it was sent to, so it opens nothing for another number.
  expect((await signIn(people.talent.phone, code)).code).toBe(400)
  expect((await signIn(phone, code)).result.userInfo.phone).toBe(phone)
  // The sign-in above has tied the code to the phone that used it. Another phone is refused, while
  // the same one may repeat itself.
  expect(isCode(phone, '2', code, 'another-phone')).toBe(false)
  // The first answer may have got lost.
  expect((await signIn(phone, code)).success).toBe(true)

  const late = await received(phone)
  await wait('290s')
  expect(isCode(phone, '2', late)).toBe(true)
  // Now 301 seconds old, just past the five minutes; at 290 it was still good.
  await wait('11s')
  expect((await signIn(phone, late)).success).toBe(false)
})

test('a code serves its purpose only, and guessing uses it up', async () => {
  const code = await received('13912345678', 3)
  // Number and purpose together find the code, so asking for the wrong purpose finds none and
  // costs no try.
  expect(isCode('13912345678', '2', code)).toBe(false)
  // Codes are random, so the wrong one is chosen to differ from whatever was sent.
  const wrong = code === '000000' ? '000001' : '000000'
  for (let tries = 0; tries < 4; tries++) expect(isCode('13912345678', '3', wrong)).toBe(false)
  // The right code costs no try. Four wrong ones leave one more, and the fifth below uses the code
  // up even for whoever knows it.
  expect(isCode('13912345678', '3', code)).toBe(true)
  expect(isCode('13912345678', '3', wrong)).toBe(false)
  expect(() => useCode('13912345678', '3', code)).toThrow('验证码错误或已失效')
})

test('whoever guesses from many addresses uses a code up, whoever does from one only their own tries', async () => {
  const mobile = '13900000002'
  const code = await received(mobile, 3)
  // Runs the check as if the request came from the given address.
  const isRight = (address: string, typed = code) => askedFrom(address, () => isCode(mobile, '3', typed))
  const wrong = code === '000000' ? '000001' : '000000'
  // Each address has five tries of its own, and using them up does not hurt the next one. After
  // ten addresses 50 wrong tries have come together, and the eleventh is refused without having
  // guessed at all.
  for (let at = 0; at < 10; at++) {
    expect(isRight(`10.0.0.${at}`)).toBe(true)
    for (let tries = 0; tries < 5; tries++) isRight(`10.0.0.${at}`, wrong)
    expect(isRight(`10.0.0.${at}`)).toBe(false)
  }
  expect(isRight('10.0.0.10')).toBe(false)
})

test('new codes give nobody more than a few tries a day', async () => {
  const mobile = '13900000001'
  for (let round = 0; round < 10; round++) {
    const wrong = (await received(mobile, 3)) === '000000' ? '000001' : '000000'
    // Five of the six tries count; the sixth meets a code that is used up already. Ten rounds make
    // the 50 wrong tries allowed in 24 hours.
    for (let tries = 0; tries < 6; tries++) isCode(mobile, '3', wrong)
  }
  // Lets the pause between two codes pass, so that the refusal can only come from the daily limit.
  await wait('61s')
  expect((await send(mobile, 3)).message).toContain('次数过多')
  await wait('24h')
  expect(isCode(mobile, '3', await received(mobile, 3))).toBe(true)
})

test('nobody’s phone rings all day because a stranger asks for codes', async () => {
  const { phone: victim } = people.talent
  for (let at = 0; at < 50; at++) await received(victim, 2)
  await wait('61s')
  // The limit belongs to the number, so neither another purpose nor a signed-in asker gets round
  // it.
  expect((await send(victim, 3, people.merchant)).message).toContain('太多')
  // Once the phone is known as the owner's, it is counted apart from the strangers and gets its
  // code.
  rememberPhone(people.talent.id, 'test-phone')
  expect((await send(victim, 2)).success).toBe(true)
})

test('codes go once a minute, to numbers that can use them', async () => {
  await received(phone)
  expect(await send(phone, 2)).toMatchObject({
    success: false,
    code: 503,
    message: expect.stringContaining('刚刚发送过'),
  })
  expect(await send(phone, 3)).toMatchObject({ code: 503, message: expect.stringContaining('手机号已经注册') })
  // The pause holds for each number and purpose, so the code for signing in sent just before does
  // not stand in the way.
  expect(await send(phone, 3, people.merchant)).toMatchObject({ success: true })
  expect((await send('13987654321', 2)).message).toContain('尚未注册')
  // Empty, a digit short, a prefix that is not in use, and a digit too long.
  for (const mobile of ['', '1391234567', '12912345678', '139123456789'])
    expect((await send(mobile, 3)).success).toBe(false)
})
