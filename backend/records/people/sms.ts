import { randomInt } from 'node:crypto'
import { attempts } from '../../core/attempts'
import { after, now, type Duration } from '../../core/clock'
import { endpoint, refuse } from '../../core/endpoint'
import { operator } from '../../core/operator'
import { isPhone, text } from '../../core/read'
import { needFreePhone, userByPhone } from './users'

/**
 * Codes sent by SMS. A code belongs to one phone number and one purpose (`smsmode`), lives for five
 * minutes and allows five tries. They are kept in memory only: a restart costs a user one more SMS, and
 * no stored file ever holds a code. `GET /operator/sms/PHONE` shows what the phone would have received.
 */
export const smsModes = { newPhone: '1', known: '2', registration: '3' } as const
type SmsMode = (typeof smsModes)[keyof typeof smsModes]

const lifetime: Duration = '5m'
const pause: Duration = '60s'
const mostTries = 5

interface Code {
  digits: string
  sentAt: string
  tries: number
}
const codes = new Map<string, Code>()
/** By phone number: a new code every minute would give guessing all the tries it needs. */
const wrongCodes = attempts(50, '24h')
/** The last code that each number received, for the operator. */
const received = new Map<string, string>()

const keyOf = (phone: string, mode: string) => `${phone} ${mode}`

function send(phone: string, mode: SmsMode) {
  if (wrongCodes.spent(phone)) refuse('验证码错误次数过多，请明天再试。')
  const key = keyOf(phone, mode)
  const last = codes.get(key)
  if (last && after(pause, last.sentAt) > now()) refuse('验证码发送过于频繁，请稍后再试。')
  codes.forEach((code, old) => after(lifetime, code.sentAt) < now() && codes.delete(old))
  const digits = `${randomInt(1_000_000)}`.padStart(6, '0')
  codes.set(key, { digits, sentAt: now(), tries: 0 })
  received.set(phone, digits)
}

/** Whether this is the code; it can still be used afterwards. Wrong tries use it up. */
export function isCode(phone: string, mode: SmsMode, typed: string) {
  const code = codes.get(keyOf(phone, mode))
  if (!code || after(lifetime, code.sentAt) < now() || code.tries >= mostTries || wrongCodes.spent(phone)) return false
  if (code.digits === typed) return true
  code.tries++
  wrongCodes.fail(phone)
  return false
}

/** Checks the code for the last time. Do it last, after all that could still refuse the request. */
export function useCode(phone: string, mode: SmsMode, typed: string, refusalCode?: number) {
  if (!isCode(phone, mode, typed)) refuse('验证码错误或已失效。', refusalCode)
  codes.delete(keyOf(phone, mode))
}

endpoint('GET /sys/sms', { for: 'everybody' }, (caller, sent) => {
  const phone = text(sent.mobile).trim()
  if (!isPhone(phone)) refuse('请输入正确的手机号。')
  const mode = Object.values(smsModes).find((one) => one === text(sent.smsmode)) ?? refuse('不支持这种验证码。')
  const account = userByPhone(phone)
  if (mode === smsModes.known && !account) refuse('该手机号尚未注册。')
  if (mode === smsModes.newPhone) needFreePhone(phone)
  // A signed-in merchant proves a contact's number in the same way, and that may well have an account.
  if (mode === smsModes.registration && account && !caller) refuse('手机号已经注册，请直接登录。')
  send(phone, mode)
  return null
})

operator('GET sms/PHONE', 'The last code sent to a phone number.', ({ PHONE }) => ({
  code: received.get(text(PHONE)) ?? refuse('No code was sent to this number.'),
}))
