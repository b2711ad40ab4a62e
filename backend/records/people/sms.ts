import { randomInt } from 'node:crypto'
import { isMobileNumber } from '../../../contract/numbers'
import { isRegistered } from '../../../contract/people/signIn'
import { msAt, msOf, now, type Duration } from '../../core/clock'
import { endpoint, refuse } from '../../core/endpoint'
import { withTheData } from '../../core/memory'
import { isSwitchedOn, operator } from '../../core/operator'
import { askingAddress, countToday } from '../../core/rates'
import { text } from '../../core/read'
import { setting } from '../../core/setting'
import { guesser, guesses } from './knownPhones'
import { needFreePhone, userByPhone } from './users'

/**
 * Codes sent by SMS. A code belongs to one phone number and one purpose (`smsmode`), lives for five
 * minutes and allows five tries. They are kept in memory only: a restart costs a user one more SMS, and
 * no stored file ever holds a code. `GET /operator/sms/PHONE` shows what the phone would have received.
 */
export const smsModes = { newPhone: '1', known: '2', registration: '3', samePerson: '4' } as const
type SmsMode = (typeof smsModes)[keyof typeof smsModes]

const lifetime: Duration = '5m'
/** The app offers another code after a minute. Whole seconds must not refuse whoever taps at once. */
const pause: Duration = '59s'

interface Code {
  digits: string
  sentAt: string
  /** The phone that it has served. */
  usedBy?: string
}
const codes = new Map<string, Code>()
const tries = guesses(5, lifetime)
/** A new code every minute would give guessing all the tries it needs. */
const wrongCodes = guesses(50, '24h')
/** Nobody's phone rings all day because somebody else asks for codes, and its own app still gets some. */
const sentCodes = guesses(50, '24h')
/** The last code that each number received, for the operator. */
const received = new Map<string, string>()
withTheData(() => [codes, received].forEach((known) => known.clear()))

/** How long ago a code was sent is looked at both ways: the clock can be moved back. */
const isWithin = (time: Duration, { sentAt }: Code) => Math.abs(msAt(now()) - msAt(sentAt)) <= msOf(time)

const keyOf = (phone: string, mode: string) => `${phone} ${mode}`

/** How many codes a day one address may have sent: enough for a school or a town behind it. */
const mostOfAddress = 1000
const toAddress = (address: string) => `codes to ${address}`

/** Each code costs money. At the limit only people with an account still get some, and the operator is told. */
const mostADay = Number(setting('SMS_A_DAY', '20000'))
const toAll = 'codes'

function needLimits(isKnown: boolean, address = askingAddress()) {
  if (address && countToday(toAddress(address), 0) >= mostOfAddress)
    refuse('今天从您的网络发送的验证码太多，请明天再试，或使用密码登录。')
  if (countToday(toAll, 0) >= mostADay && !isKnown) refuse('今天发送的验证码太多，新用户请明天再试。')
}

function count(address = askingAddress()) {
  if (address) countToday(toAddress(address))
  if (countToday(toAll) === mostADay)
    console.error(
      `${mostADay} SMS codes have been sent today. Until tomorrow only numbers with an account get more (SMS_A_DAY).`,
    )
}

function send(phone: string, mode: SmsMode, asker: string) {
  // Only the operator's command shows the codes: no message leaves this machine.
  if (!isSwitchedOn()) refuse('短信服务还没有开通，暂时收不到验证码。')
  const who = guesser(phone, asker)
  if (wrongCodes.spent(who)) refuse('验证码错误次数过多，请明天再试。')
  if (sentCodes.spent(who)) refuse('今天发送到该手机号的验证码太多，请明天再试。')
  const key = keyOf(phone, mode)
  const last = codes.get(key)
  // Somebody else may have asked for it, or its answer got lost: the code is good all the same.
  if (last && isWithin(pause, last)) refuse('验证码刚刚发送过，请查看短信，或一分钟后重试。')
  codes.forEach((code, old) => isWithin(lifetime, code) || codes.delete(old))
  const digits = `${randomInt(1_000_000)}`.padStart(6, '0')
  codes.set(key, { digits, sentAt: now() })
  sentCodes.fail(who)
  received.set(phone, digits)
}

/** Whether this is the code. Wrong tries use it up for the phone or the address that asks, many of them for all strangers. */
export function isCode(phone: string, mode: SmsMode, typed: string, asker = '') {
  const key = keyOf(phone, mode)
  const code = codes.get(key)
  if (!code || !isWithin(lifetime, code)) return false
  const guessing = guesser(phone, asker)
  const which = `${key} ${code.sentAt}`
  const trying = { ...guessing, number: which, who: `${which} ${guessing.who}` }
  if (tries.spent(trying) || wrongCodes.spent(guessing)) return false
  if (code.usedBy && code.usedBy !== asker) return false
  if (code.digits === typed) return true
  tries.fail(trying)
  wrongCodes.fail(guessing)
  return false
}

/** Whether this phone has used the code already: it asks again because it got no answer. */
export const isRepeated = (phone: string, mode: SmsMode, typed: string, asker: string) =>
  !!asker && codes.get(keyOf(phone, mode))?.usedBy === asker && isCode(phone, mode, typed, asker)

/** The code can still be used afterwards. */
export function needCode(phone: string, mode: SmsMode, typed: string, refusalCode?: number, asker?: string) {
  if (!isCode(phone, mode, typed, asker)) refuse('验证码错误或已失效。', refusalCode)
}

/**
 * Checks the code for the last time. Do it last, after all that could still refuse the request. The phone that asks, if
 * it is named, may repeat itself: it has perhaps got no answer, and its user would read that the right code is wrong.
 */
export function useCode(phone: string, mode: SmsMode, typed: string, refusalCode?: number, asker?: string) {
  needCode(phone, mode, typed, refusalCode, asker)
  const key = keyOf(phone, mode)
  if (asker) codes.get(key)!.usedBy = asker
  else codes.delete(key)
}

endpoint('GET /sys/sms', { for: 'everybody', most: 5 }, (caller, sent, asker) => {
  const phone = text(sent.mobile).trim()
  if (!isMobileNumber(phone)) refuse('请输入正确的手机号。')
  const mode = Object.values(smsModes).find((one) => one === text(sent.smsmode)) ?? refuse('不支持这种验证码。')
  const account = userByPhone(phone)
  if ((mode === smsModes.known || mode === smsModes.samePerson) && !account) refuse('该手机号尚未注册。')
  if (mode === smsModes.newPhone) needFreePhone(phone)
  // A signed-in merchant proves a contact's number in the same way, and that may well have an account.
  if (mode === smsModes.registration && account && !caller) refuse(`${isRegistered}，请直接登录。`)
  needLimits(!!account)
  send(phone, mode, asker)
  count()
  return null
})

operator('GET sms/PHONE', 'The last code sent to a phone number.', ({ PHONE }) => ({
  code: received.get(text(PHONE)) ?? refuse('No code was sent to this number.'),
}))
