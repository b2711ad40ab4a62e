import type { UserInfo } from '../../../contract/people/account'
import { decipher } from '../../../contract/cipher'
import { roleNames } from '../../../contract/people/roles'
import { isRegistered } from '../../../contract/people/signIn'
import { endSession, openSession } from '../../core/caller'
import { endpoint, refuse } from '../../core/endpoint'
import { isPassword } from '../../core/passwords'
import { askingAddress } from '../../core/rates'
import { text, whole } from '../../core/read'
import { needConfirmation, useConfirmation } from './confirmations'
import { guesser, guesses, rememberPhone } from './knownPhones'
import { apple, userByOutsideAccount, wechat } from './outsideAccounts'
import { newNickname } from './registration'
import { encryptionString } from '../system/settings'
import { isRepeated, smsModes, useCode } from './sms'
import { createUser, rolesOf, userByPhone, userInfo, type User } from './users'

/**
 * Signing in. The answer's `token` opens everything else in the header "X-Access-Token". Passwords, and what
 * an outside service has confirmed, arrive as `encipher(text, encryption string)` of `contract/cipher`; a code
 * from "/sys/sms" as typed.
 */
interface Fields {
  loginType: number
  username: string
  password: string
  captcha: string
  realname: string
  /** Which phone asks. */
  phone: string
  /** What `rightPassword` has found. */
  proven?: string
}

/** Whoever proves the number by a code starts afresh. */
export const wrongPasswords = guesses(10, '15m')

/** Who has registered by a code has no password. Everybody reads of the code, so that it tells nobody which accounts exist. */
const wrongPassword = '账号或密码错误。没有设置过密码的，请用验证码登录。'

/** The stored form of the password that was typed, once it is found right: a slow thing to find out. */
async function rightPassword({ username, password, phone }: Fields) {
  const who = guesser(username, phone)
  if (wrongPasswords.spent(who)) refuse('密码错误次数过多，请15分钟后再试，或使用验证码登录。')
  // Counted before it is known, or many guesses at once would all be let in.
  wrongPasswords.fail(who)
  const stored = userByPhone(username)?.password
  const typed = decipher(password, encryptionString)
  // A proxy that names nobody would make one of all.
  const address = askingAddress()
  const sides = [`account ${who.who}`, ...(address ? [`address ${address}`] : [])]
  if (!stored || typed === undefined || !(await isPassword(typed, stored, ...sides))) return refuse(wrongPassword)
  wrongPasswords.forget(who)
  return stored
}

function byPassword({ username, proven }: Fields): User {
  const user = userByPhone(username)
  return proven && user?.password === proven ? user : refuse(wrongPassword)
}

/** The page of this way in shows the refusal by itself. */
function bySmsCode({ username, password, phone }: Fields): User {
  const user = userByPhone(username) ?? refuse('该手机号尚未注册。', 400)
  useCode(username, smsModes.known, password, 400, phone)
  return user
}

/** What stands before the time and the nonce. */
const confirmedIn = (enciphered: string) =>
  decipher(enciphered, encryptionString)?.split(',').slice(0, -2).join(',') ?? ''

const byOutsideAccount =
  (kind: typeof wechat | typeof apple) =>
  ({ username, phone }: Fields) =>
    userByOutsideAccount(phone, kind, confirmedIn(username))

const create = (phone: string, realname: string) => {
  createUser({ phone, realname: realname.trim().slice(0, 20) || newNickname() })
  return userByPhone(phone)!
}

/**
 * A code for registering is also sent to contacts of merchants, who pass it on. So it never opens an account
 * that is there already, but for the phone that has just opened it by this code.
 */
function bySmsRegistration({ username, captcha, realname, phone }: Fields) {
  const known = userByPhone(username)
  if (known && isRepeated(username, smsModes.registration, captcha, phone)) return known
  if (known) refuse(`${isRegistered}，请直接登录。`)
  useCode(username, smsModes.registration, captcha, undefined, phone)
  return create(username, realname)
}

function byCarrier({ username, captcha, phone, password, realname }: Fields) {
  if (confirmedIn(captcha) !== username) refuse('授权已失效，请重新授权。')
  needConfirmation(phone, 'carrier', username)
  const user = userByPhone(username) ?? (password ? create(username, realname) : refuse('该手机号尚未注册。', 400))
  useConfirmation(phone, 'carrier', username)
  return user
}

const passwordType = 4

/** The type alone does not tell the ways in apart: the first row that fits the fields is the one. */
const waysIn: { fits: (sent: Fields) => boolean; find: (sent: Fields) => User }[] = [
  {
    fits: ({ loginType, captcha }) => loginType === 1 && captcha === 'alternate_field_one',
    find: byOutsideAccount(apple),
  },
  { fits: ({ loginType }) => loginType === 1, find: byOutsideAccount(wechat) },
  { fits: ({ loginType, captcha }) => loginType === 2 && !captcha, find: bySmsCode },
  { fits: ({ loginType }) => loginType === 2, find: bySmsRegistration },
  { fits: ({ loginType }) => loginType === passwordType, find: byPassword },
  // With a password field it comes from the registration page, and creates the account.
  { fits: ({ loginType }) => loginType === 6, find: byCarrier },
]

/** Enciphered, a text is more than twice as long. */
const enciphered = 500

endpoint(
  'POST /sys/login',
  {
    for: 'everybody',
    most: 60,
    long: { username: enciphered, password: enciphered, captcha: enciphered },
    async prepare(_caller, sent, phone): Promise<Fields> {
      const given = {
        loginType: whole(sent.loginType),
        username: text(sent.username).trim(),
        password: text(sent.password),
        captcha: text(sent.captcha),
        realname: text(sent.realname),
        phone,
      }
      return given.loginType === passwordType ? { ...given, proven: await rightPassword(given) } : given
    },
  },
  (_caller, _sent, phone, given) => {
    const way = waysIn.find(({ fits }) => fits(given)) ?? refuse('暂不支持这种登录方式。')
    const user = way.find(given)
    rememberPhone(user.id, phone)
    return signIn(user)
  },
)

function signIn(user: User): { userInfo: UserInfo; role: { id: string; name: string }; token: string } {
  const [role] = rolesOf(user.id)
  return {
    userInfo: userInfo(user),
    role: { id: role ?? '', name: role ? roleNames[role] : '普通用户' },
    token: openSession(user.id),
  }
}

/** The phone has forgotten its token by now, so it comes in the body: who holds it may end it. */
endpoint('POST /sys/logout', { for: 'everybody' }, (_caller, sent) => {
  endSession(text(sent.token))
  return '退出登录成功'
})
