import { namedFrom, secondProofFee, walletWays } from '../../../contract/money'
import { messageKinds } from '../../../contract/messages'
import { isResidentId } from '../../../contract/numbers'
import { numberTaken } from '../../../contract/people/account'
import { profileLimits } from '../../../contract/people/personal'
import type { Caller } from '../../core/caller'
import { today } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { charge } from '../../core/movements'
import { operator } from '../../core/operator'
import { needed, text, whole } from '../../core/read'
import { schema } from '../../core/schema'
import { fingerprint, seal, unseal } from '../../core/secrets'
import { notifyUser } from '../messages/notifications'
import { whenDone } from '../messages/processingCards'
import { noteReturn } from './formerNumbers'
import { giveUpPayees, recognise, shareBans } from './samePerson'
import { isCode, smsModes, useCode } from './sms'
import { profileIn, staffHas } from './staff'
import { dictionary } from '../system/dictionaries'
import { isStillThere, needUser, rename } from './users'

/** Whose real name is proven by which identity number; the tax office gets both with each payout. */
schema('identities', [
  `CREATE TABLE identities (
    staff_id TEXT PRIMARY KEY REFERENCES staff (id) ON DELETE CASCADE,
    identity_number TEXT NOT NULL DEFAULT '',
    refusals INTEGER NOT NULL DEFAULT 0
  ) STRICT`,
  // While a number is proven, it tells which accounts are one person's.
  `ALTER TABLE identities ADD COLUMN number_print TEXT;
  CREATE INDEX identities_by_number ON identities (number_print)`,
  { name: 'prints of the numbers', run: printNumbers },
])

function printNumbers() {
  const proven = `SELECT staff_id, identity_number AS number FROM identities JOIN staff ON id = staff_id
    WHERE is_information_complete = 1 AND identity_number > '' -- reads all: once`
  for (const { staff_id, number } of db.all<{ staff_id: string; number: string }>(proven))
    db.run('UPDATE identities SET number_print = ? WHERE staff_id = ?', fingerprint(unseal(number)), staff_id)
}

const standing = (staffId: string) =>
  db.one<{ proven: number; refusals: number | null }>(
    `SELECT is_information_complete AS proven, refusals FROM staff LEFT JOIN identities ON staff_id = id WHERE id = ?`,
    staffId,
  )!

export const hasProvenName = (caller: Caller) => staffHas(caller, 'is_information_complete = 1')

for (const kind of ['realName', 'nameRefused']) whenDone(kind, (_card, caller) => hasProvenName(caller))
/** The region comes from the position only, which not every phone tells. */
whenDone('profile', (_card, caller) => staffHas(caller, "gender > '' AND staff_age > ''"))

const youngest = 16
const isOldEnough = (identityNumber: string) =>
  Number(today().replaceAll('-', '')) - Number(identityNumber.slice(6, 14)) >= youngest * 10_000

/** The open accounts that have proven a number. */
const holdersOf = (print: string) =>
  db.all<{ id: string; phone: string }>(
    `SELECT users.id, phone FROM identities JOIN users ON users.staff_id = identities.staff_id
     WHERE number_print = ? AND ${isStillThere()}`,
    print,
  )

interface Proof {
  name: string
  identityNumber: string
  /** The phone of an account with the same number; undefined where a page of an earlier version asks. */
  phone?: string
  code: string
}

/**
 * Whose open account has proven the number already. Only the code that its phone has received tells that it is the same
 * person, and nobody learns by asking to whom the number belongs.
 */
function holderOf(print: string, { phone, code }: Proof, asker: string) {
  const holders = holdersOf(print)
  if (!holders.length) return
  const isTaken = '该身份证号已在另一个账号完成实名认证。'
  if (phone === undefined) refuse(`${isTaken}请关闭并重新打开应用后再试，或在“帮助与反馈”中联系我们。`)
  if (!phone) refuse(isTaken, numberTaken)
  const holder = holders.find((one) => one.phone === phone)
  if (!holder || !isCode(phone, smsModes.samePerson, code, asker))
    refuse('验证没有通过，请确认手机号属于已认证的账号，且验证码正确。')
  useCode(phone, smsModes.samePerson, code, undefined, asker)
  return holder.id
}

/** Entries that the tax office had to refuse cost a fee the next time, as the form announces. */
function proveName({ id, staffId }: Caller, proof: Proof, asker: string) {
  const { name, identityNumber } = proof
  if (!/^[\u4e00-\u9fa5]{2,50}$/.test(name)) refuse('请输入真实姓名。')
  if (!isResidentId(identityNumber)) refuse('身份证号格式不正确。')
  if (!isOldEnough(identityNumber)) refuse(`实名认证需满${youngest}岁。`)
  const { proven, refusals } = standing(staffId)
  if (proven) refuse('您已完成实名认证。')
  const number = identityNumber.toUpperCase()
  const print = fingerprint(number)
  const holder = holderOf(print, proof, asker)
  if (refusals) {
    const remark = '实名信息填写错误，重新认证'
    charge({ key: `${staffId} ${refusals}`, cents: secondProofFee, user: id, way: walletWays.proof, remark })
  }
  db.run(
    `INSERT INTO identities (staff_id, identity_number, number_print) VALUES (?, ?, ?)
     ON CONFLICT DO UPDATE SET identity_number = excluded.identity_number, number_print = excluded.number_print`,
    staffId,
    seal(number),
    print,
  )
  db.update('staff', staffId, { real_name: name, is_information_complete: 1 })
  // They may bear the one that the tax office has refused.
  db.run('UPDATE bank_cards SET account_holder = ? WHERE parent_id = ?', name, staffId)
  if (holder) {
    noteReturn(holder, id)
    shareBans(id)
  }
  recognise(id)
}

endpoint('POST /user/edit/info', { for: 'user', long: profileLimits }, (caller, sent, asker) => {
  const { real_name, identity_number, holder_phone, smscode, ...given } = sent as Record<string, unknown>
  if (real_name !== undefined || identity_number !== undefined) {
    const typed = (value: unknown) => text(value).trim()
    const proof = { name: typed(real_name), identityNumber: typed(identity_number), code: typed(smscode) }
    proveName(caller, { ...proof, phone: holder_phone === undefined ? undefined : typed(holder_phone) }, asker)
  }
  db.update('staff', caller.staffId, profileIn(caller, given))
  if ('name' in given) rename(caller, newName(given.name))
  return true
})

dictionary('dict_staff_occupation', ['学生', '上班族', '自由职业', '个体经营', '宝妈宝爸', '退休', '其他'])

function newName(value: unknown) {
  const name = needed(value, '昵称不能为空！')
  return name.length > profileLimits.name ? refuse(`昵称最多${profileLimits.name}个字。`) : name
}

endpoint('POST /sys/user/appEdit', { for: 'user' }, (caller, sent) => {
  rename(caller, newName(sent.realname))
  return null
})

/** The account itself has been bound by then, with a proof of who the user is at WeChat. */
endpoint('POST /user/update_user_info', { for: 'user' }, (caller, sent) => {
  if (!staffHas(caller, "wechat_openid > ''")) refuse('请先完成微信授权。')
  const name = newName(sent.name)
  rename(caller, name)
  db.update('staff', caller.staffId, { wechat_account_name: text(sent.wechat_account_name) || name })
  return null
})

/** Only Alipay can be let go of: with WeChat people sign in. */
endpoint('POST /user/unbind', { for: 'user' }, (caller, sent) => {
  if (whole(sent.type) !== 2) refuse('该账号不支持解除绑定。')
  giveUpPayees(caller)
  db.update('staff', caller.staffId, { alipay_openid: null, alipay_account: null })
  return null
})

operator('GET names/NUMBER', 'The phones of the accounts that have proven an identity number.', ({ NUMBER }) => ({
  phones: holdersOf(fingerprint(text(NUMBER).toUpperCase())).map(({ phone }) => phone),
}))

operator(
  'POST names/PHONE/refuse',
  'The tax office refuses a user’s real name: it has to be proven anew, and its number is free for somebody else.',
  ({ PHONE }) => {
    const { id, staffId } = needUser(PHONE)
    db.run(
      `INSERT INTO identities (staff_id, refusals) VALUES (?, 1)
       ON CONFLICT DO UPDATE SET refusals = refusals + 1, number_print = NULL`,
      staffId,
    )
    db.update('staff', staffId, { is_information_complete: 0 })
    notifyUser(id, {
      kind: messageKinds.user,
      title: '实名认证没有通过',
      content: `税务平台核实不到您填写的姓名和身份证号。单笔提现${namedFrom / 100}元及以上，需要先重新认证，${secondProofFee / 100}元认证费从余额中扣除。`,
      door: ['去认证', 'cash-withdrawal-index', { form: 'realName' }],
      card: {
        kind: 'nameRefused',
        profile_picture: '/static/images/employees/visit_icon_02.png',
        result_verification_method: '2',
      },
    })
  },
)

/** Where the user's phone is reached by push messages. */
endpoint('GET /sys/user/saveMobilePhoneCode', { for: 'user' }, ({ id }, sent) => {
  db.update('users', id, { mobile_phone_code: text(sent.mobilePhoneCode).slice(0, 200) })
  return null
})
