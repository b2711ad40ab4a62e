/*
 * Answers what a sign-up page asks before an account exists: whether a phone number has the right
 * form, a code by SMS, a nickname to start with, and the invitation period. Nothing here creates a
 * user.
 */
import { randomInt } from 'node:crypto'
import { isMobileNumber } from '../../../contract/numbers'
import { endpoint, refuse } from '../../core/endpoint'
import { text } from '../../core/read'
import { setting } from '../../core/setting'
import { needCode, smsModes } from './sms'

endpoint('GET /user/public/regist/phone/verify', { for: 'everybody' }, (_caller, sent) => {
  if (!isMobileNumber(text(sent.phone))) refuse('请输入正确的手机号。')
  return null
})

endpoint('POST /user/public/check/phone', { for: 'everybody' }, (_caller, sent, asker) => {
  needCode(text(sent.phone), smsModes.registration, text(sent.captcha), undefined, asker)
  return null
})

/**
 * The upper bound of `randomInt` is exclusive, so 999999 is the highest number; 42 becomes
 * 伙伴000042. Whether the name is taken isn't checked.
 */
export const newNickname = () => `伙伴${randomInt(1_000_000).toString().padStart(6, '0')}`
endpoint('POST /user/public/find/nickname', { for: 'everybody' }, newNickname)

/** The time in which newcomers need an invitation code, as "2027-01-05 08:00:00". */
const [start, end] = [setting('INVITATION_FROM', ''), setting('INVITATION_UNTIL', '')]

// The period counts as in use only with both ends set.
endpoint('GET /global/public/item/config', { for: 'everybody' }, () => [
  { config_key: 'is_using', config_value: start && end ? '1' : '0' },
  { config_key: 'start_date', config_value: start },
  { config_key: 'end_date', config_value: end },
])
