/*
 * Runs sign-in and registration against a started backend: by text message code, by an outside
 * provider and by a number that the carrier confirms, then invitation codes and the agreements.
 * The tests share one database and one clock, which only moves forward, so each registers phone
 * numbers of its own. Most go through the endpoints; a few reach into the database for states that
 * are quicker to set up directly.
 */
import { afterAll, beforeAll, describe, expect, test } from 'vitest'
import type { LoginFields } from '../../../contract/people/account'
import { encipher } from '../../../contract/cipher'
import { db } from '../../core/database'
import { people, startBackend } from '../../testing'
import { giveUpNumber } from './formerNumbers'
import { isCode, isRepeated } from './sms'
import { createUser, phoneOfNobody } from './users'

let backend: Awaited<ReturnType<typeof startBackend>>
/**
 * Filled in before the tests run, but after the describe blocks have been collected. Whatever
 * enciphers with it must therefore do so inside a function, as enter and bind do.
 */
let key: string
beforeAll(async () => {
  backend = await startBackend()
  key = (await backend.call(undefined, 'GET /sys/common/getEncryptedString')).result
})
afterAll(() => backend.stop())

const signIn = (fields: LoginFields) => backend.call(undefined, 'POST /sys/login', fields)
const stamped = (text: string) => encipher(`${text},1700000000000,k3j9x0ab`, key)

/** What an outside service tells about the person at a phone; the requests here come from "test-phone". */
const confirm = (told: object, phone = 'test-phone') =>
  fetch(`${backend.url}/notify/signIn`, {
    method: 'POST',
    body: JSON.stringify({ identification_code: phone, ...told }),
  })

/**
 * Asks for a code as the given user, or signed out without one, and reads it back through the
 * operator's route. The clock moves on by 61 seconds first, so two requests for one number never
 * fall into the same minute.
 */
async function codeFor(mobile: string, who?: { id: string }) {
  await backend.operate('POST clock', { advance: '61s' })
  expect(await backend.call(who, 'GET /sys/sms', { mobile, smsmode: 3 })).toMatchObject({ success: true })
  return (await backend.operate(`GET sms/${mobile}`)).code as string
}
async function register(phone: string, realname = '') {
  const captcha = await codeFor(phone)
  return signIn({ loginType: 2, username: phone, password: 'k3j9x0ab', captcha, realname })
}

test('a code registers its number once, for the phone that asked, and testing it leaves it good', async () => {
  const phone = '13900000001'
  const captcha = await codeFor(phone)
  const check = () => backend.call(undefined, 'POST /user/public/check/phone', { phone, captcha })
  // Checking twice succeeds twice, so a check doesn't use the code up.
  expect([(await check()).code, (await check()).code]).toEqual([200, 200])
  const fields = { loginType: 2, username: phone, password: 'k3j9x0ab', captcha }
  const { result } = await signIn({ ...fields, realname: '新来的' })
  expect(result.userInfo).toMatchObject({ phone, realname: '新来的' })
  // The phone may have got no answer.
  expect((await check()).success).toBe(true)
  // The same request sent again signs in to the account it has made instead of failing or making a
  // second one.
  expect((await signIn(fields)).result.userInfo.id).toBe(result.userInfo.id)
  // From another phone the code counts neither as valid nor as a repetition.
  expect(isCode(phone, '3', captcha, 'another-phone')).toBe(false)
  expect(isRepeated(phone, '3', captcha, 'another-phone')).toBe(false)
  // Nobody can sign in with the nonce, or with anything else, before the user has chosen a password.
  expect((await signIn({ loginType: 4, username: phone, password: encipher('k3j9x0ab', key) })).success).toBe(false)
})

test('a code that a merchant’s contact passes on does not open the contact’s account', async () => {
  const { phone } = people.talent
  // The merchant asks for the code, yet it goes to the talent's number. Using it to register is
  // refused, because that number has an account.
  const captcha = await codeFor(phone, people.merchant)
  const answer = await signIn({ loginType: 2, username: phone, password: 'k3j9x0ab', captcha })
  expect(answer).toMatchObject({ success: false, message: expect.stringContaining('手机号已经注册') })
})

// Each row gives the provider, the extra captcha field that it sends when signing in, the field
// name used for binding, and a phone number of its own.
describe.each([
  ['WeChat', 'weixin', undefined, 'third_party_code', '13900000002'],
  ['Apple', 'apple', 'alternate_field_one', 'alternate_field_one', '13900000003'],
])('%s', (_name, provider, captcha, field, phone) => {
  // The stamped text joins its parts with commas, so this id makes four pieces out of three. The
  // server has to take the time and the nonce from the end to get the whole id back.
  const id = `${provider},with a comma`
  const enter = () => signIn({ loginType: 1, username: stamped(id), captcha })
  const bind = (who: { id: string }) =>
    backend.call(who, 'GET /sys/user/saveThirdPartyCode', {
      thirdPartyCode: encipher(id, key),
      thirdFieldName: encipher(field, key),
    })

  test('signs in whoever has bound it, when this phone has just confirmed it', async () => {
    // 503 means that nothing fitting is confirmed. A confirmation for another phone, or of another
    // id, leaves it so; only when both fit does the answer become 400, as no user has bound the id
    // yet.
    expect((await enter()).code).toBe(503)
    await confirm({ provider, id }, 'another-phone')
    await confirm({ provider, id: 'somebody else' })
    expect((await enter()).code).toBe(503)
    await confirm({ provider, id })
    expect((await enter()).code).toBe(400)

    const { userInfo } = (await register(phone)).result
    // The confirmation from before the registration still serves here, since the 400 left it
    // unused. Binding uses it up, so the next attempt gives 503, and a new one is good for a
    // single sign-in.
    expect((await bind(userInfo)).success).toBe(true)
    expect((await enter()).code).toBe(503)
    await confirm({ provider, id })
    expect((await enter()).result.userInfo.id).toBe(userInfo.id)
    expect((await enter()).code).toBe(503)
  })

  // Relies on the test before it, where another user has bound this id. The first attempt fails
  // without a confirmation, the second in spite of one.
  test('belongs to one user, and nobody binds it unasked', async () => {
    expect((await bind(people.newcomer)).success).toBe(false)
    await confirm({ provider, id })
    expect((await bind(people.newcomer)).message).toContain('已绑定其他用户')
  })
})

test('a number that the carrier has just confirmed signs in, or registers where it is new', async () => {
  const phone = '13900000004'
  // The number is sent twice, plainly and enciphered. "more" comes last so that a test can replace
  // the plain one.
  const enter = (more = {}) => signIn({ loginType: 6, username: phone, captcha: stamped(phone), ...more })
  const asNewcomer = { password: 'k3j9x0ab', realname: '' }
  expect((await enter(asNewcomer)).code).toBe(503)
  await confirm({ provider: 'carrier', phone })
  // The enciphered number is confirmed, but the plain one is the talent's, so the two don't agree.
  expect((await enter({ username: people.talent.phone })).code).toBe(503)
  // Without the fields of a newcomer a new number gets 400, and the confirmation stays good for
  // the complete request that follows. That one registers the account and uses it up.
  expect((await enter()).code).toBe(400)
  const { userInfo } = (await enter(asNewcomer)).result
  // An empty name is replaced by a made-up one with six digits.
  expect(userInfo.realname).toMatch(/^伙伴\d{6}$/)
  expect((await enter()).code).toBe(503)

  await confirm({ provider: 'carrier', phone })
  expect((await enter()).result.userInfo.id).toBe(userInfo.id)
  await confirm({ provider: 'carrier', phone })
  // After eleven minutes an unused confirmation no longer counts, though the same one would have
  // signed in at once before.
  await backend.operate('POST clock', { advance: '11m' })
  expect((await enter()).code).toBe(503)
})

test('an invitation code names the inviter, once and never in a circle', async () => {
  const codeOf = async (who: { id: string }) => (await backend.call(who, 'GET /user/getStaff')).result.invitation_code
  const accept = (who: { id: string }, invitationCode: string) =>
    backend.call(who, 'GET /user/createInvitationCode', { id: who.id, invitationCode })
  const exists = async (invitationCode: string) =>
    (await backend.call(undefined, 'GET /user/public/isExistenceInvitationCode', { invitationCode })).success
  const ofPartner = await codeOf(people.partner)
  // An empty code passes as well, as giving one is optional, and lower case is accepted.
  expect([await exists(''), await exists(ofPartner.toLowerCase()), await exists('NOBODYS')]).toEqual([
    true,
    true,
    false,
  ])

  // Going without an inviter decides nothing for good: a code can still be given afterwards. Once
  // one is accepted, a second is refused.
  expect((await accept(people.newcomer, '')).result.director_id).toBe('')
  expect((await accept(people.newcomer, ofPartner)).result.director_id).toBe(people.partner.staffId)
  expect((await accept(people.newcomer, await codeOf(people.talent))).success).toBe(false)
  // The partner has invited the newcomer, so taking the newcomer's code would close a circle of
  // two; using one's own code would be a circle of one.
  expect((await accept(people.partner, await codeOf(people.newcomer))).success).toBe(false)
  expect((await accept(people.talent, await codeOf(people.talent))).success).toBe(false)
})

interface Friend {
  id: string
  staffId: string
  code: string
}

test('a code leads to the account that its owner has now, and whoever was invited by somebody who has left is free', async () => {
  const person = (phone: string) =>
    db.one<Friend>(
      `SELECT users.id, staff_id AS staffId, invitation_code AS code FROM users JOIN staff ON staff.id = staff_id
       WHERE users.id = ?`,
      createUser({ phone, realname: phone }),
    )!
  const [left, friend, other] = ['13900000061', '13900000062', '13900000063'].map(person) as [Friend, Friend, Friend]
  const bind = async (who: Friend, { code }: Friend) =>
    (await backend.call(who, 'GET /user/bindInvitationCode', { invitationCode: code })).result?.director_id
  expect(await bind(friend, left)).toBe(left.staffId)
  // Stands for leaving: the account keeps its row but loses its number. The friend then reads as
  // having no inviter, the old code binds nobody, and the friend may accept another.
  db.update('users', left.id, { phone: phoneOfNobody(left.id) })
  expect((await backend.call(friend, 'GET /user/getStaff')).result.director_id).toBe('')
  expect(await bind(other, left)).toBeUndefined()
  expect(await bind(friend, other)).toBe(other.staffId)

  // Notes that the old account had this number before a new one is made with it. The old code then
  // leads to the new account, so the result is its staff id and not the former one.
  giveUpNumber({ id: left.id, phone: '13900000061' })
  const again = person('13900000061')
  expect(await bind(other, left)).toBe(again.staffId)
})

test('agreements come by their titles, filled in and with links that lead somewhere', async () => {
  const read = (title: string) => backend.call(undefined, 'GET /commmon/public/agreement', { title })
  for (const title of ['用户协议', '隐私协议', '任务中心入驻协议']) {
    const { content } = (await read(title)).result
    expect(content).toContain('Tarvo合伙')
    // No placeholder and no main heading may be left, and each link has to start with a slash,
    // tel:, mailto: or http(s). A link to "terms.html" would fail, one to "/terms" passes.
    expect(content).not.toMatch(/{{|<h1|href="(?!\/|tel:|mailto:|https?:)/)
  }
  // A title is neither a file path nor a name that every object inherits; both get the answer for
  // an unknown title.
  for (const title of ['../../package.json', '__proto__']) expect((await read(title)).code).toBe(503)
})
