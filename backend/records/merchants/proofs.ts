import { isMobileNumber } from '../../../contract/numbers'
import type { Caller } from '../../core/caller'
import { before, now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { countToday } from '../../core/rates'
import { text } from '../../core/read'
import { schema } from '../../core/schema'
import { fingerprint } from '../../core/secrets'
import { bannedUntil } from '../people/bans'
import { needCode, smsModes } from '../people/sms'
import { hasLeft } from '../people/users'

/**
 * Phone numbers that applicants have proven to be their contact's. The code counts on for whoever comes back a step; a
 * later entry needs a new one.
 */
schema('merchantProofs', [
  `CREATE TABLE proven_contacts (
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    phone TEXT NOT NULL,
    create_time TEXT NOT NULL,
    PRIMARY KEY (user_id, phone)
  ) STRICT`,
  "ALTER TABLE proven_contacts ADD COLUMN code_print TEXT NOT NULL DEFAULT ''",
])

const proofOf = ({ id }: Caller, phone: string) =>
  db.one<{ code_print: string }>(
    'SELECT code_print FROM proven_contacts WHERE user_id = ? AND phone = ? AND create_time > ?',
    id,
    phone,
    before('24h'),
  )

export function needProvenContact(caller: Caller, phone: string, code?: number) {
  if (!proofOf(caller, phone)) refuse('请先验证联系电话。', code)
}

/**
 * Only staff who have seen the card let somebody keep a number from others. The applicant's own record doesn't count:
 * whoever applies again has the same one. Nor does that of an account which was closed during a ban that is over.
 */
export function needFreeIdNumber({ id }: Pick<Caller, 'id'>, idNumber: string, code?: number) {
  const print = fingerprint(idNumber.toUpperCase())
  const holders = db.all<{ id: string }>(
    'SELECT id FROM merchants WHERE approved_number_print = ? AND id <> ?',
    print,
    id,
  )
  if (holders.some((holder) => !hasLeft(holder.id) || bannedUntil(holder.id, 'publishing')))
    refuse('该身份证号已被其他商家使用。', code)
}

/** Whoever knows a birthday and a home town has few numbers left to try. */
export function checkIdNumber(caller: Caller, idNumber: string, code?: number) {
  if (countToday(`identity numbers of ${caller.id}`) > 40) refuse('今天核对身份证号的次数已用完，请明天再试。', code)
  needFreeIdNumber(caller, idNumber, code)
}

endpoint('GET /task/checkIdCard', { for: 'user' }, (caller, sent) => {
  checkIdNumber(caller, text(sent.id_number).trim(), 400)
  return null
})

endpoint('POST /task/public/checkSmscode', { for: 'user' }, (caller, sent) => {
  const phone = text(sent.phone).trim()
  const typed = text(sent.smsmode).trim()
  const code_print = fingerprint(`${phone} ${typed}`)
  if (proofOf(caller, phone)?.code_print === code_print) return null
  if (!isMobileNumber(phone)) refuse('请填写正确的联系电话！', 400)
  needCode(phone, smsModes.registration, typed, 400)
  db.run('INSERT OR REPLACE INTO proven_contacts VALUES (?, ?, ?, ?)', caller.id, phone, now(), code_print)
  return null
})
