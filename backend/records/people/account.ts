import { decipher } from '../../../contract/cipher'
import { moneyStates } from '../../../contract/money'
import { isMobileNumber } from '../../../contract/numbers'
import { endSessionsOf, type Caller } from '../../core/caller'
import { yuan } from '../../core/cents'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { answer, endpoint, refuse } from '../../core/endpoint'
import { holdings } from '../../core/ledger'
import { hashPassword } from '../../core/passwords'
import { text } from '../../core/read'
import { tickets } from '../../core/tickets'
import { closeAll, lossesOf, tryClosing, whenClosing } from './closing'
import { comeBack, giveUpNumber } from './formerNumbers'
import { unbindOutsideAccounts } from './outsideAccounts'
import { wrongPasswords } from './sessions'
import { accountsAnswering, giveUpPayees, othersWithNumber, recognise } from './samePerson'
import { encryptionString } from '../system/settings'
import { isCode, needCode, smsModes, useCode } from './sms'
import { guesser } from './knownPhones'
import { noteStep } from '../system/usage'
import { changeNumber, hasLeft, needFreePhone, phoneOfNobody, userByPhone } from './users'

/**
 * Which session has just proven the account's phone number, and by which code: it frees no other phone that is signed in.
 * One proof serves one change of the account. Whoever moves to a new number may have to change the phone's card first.
 */
const proofs = tickets<string>('15m')

endpoint('GET /sys/user/validationCode', { for: 'user' }, ({ session, phone }, sent, asker) => {
  const code = text(sent.smscode).trim()
  if (!isCode(phone, smsModes.known, code, asker)) refuse('验证码错误，请重新输入验证码。', 400)
  proofs.keep(session!, code)
  return null
})

function needProof({ session }: Caller, refusalCode?: number) {
  if (!proofs.find(session!)) refuse('请先验证手机号。', refusalCode)
}

/** Do it last: a refused change may be tried again with the same proof. */
function spendProof({ session, phone }: Caller) {
  const code = proofs.take(session!)
  if (code && isCode(phone, smsModes.known, code)) useCode(phone, smsModes.known, code)
}

const [shortest, longest] = [8, 64]

function newPassword(enciphered: unknown, phone: string) {
  const password = decipher(text(enciphered), encryptionString) ?? refuse('密码无法识别，请重新打开应用后再试。')
  if (password.length < shortest) refuse(`密码至少需要${shortest}位。`)
  if (password.length > longest) refuse(`密码最多${longest}位。`)
  if (phone.includes(password)) refuse('密码不能是手机号的一部分。')
  return password
}

/** Whoever else is signed in with the old password has to sign in again, and nothing that they have bound lets them. */
function changePassword(
  { id, phone }: { id: string; phone: string },
  password: string,
  asker: string,
  session?: string,
) {
  wrongPasswords.forget(guesser(phone, asker))
  db.update('users', id, { password, password_time: now() })
  endSessionsOf(id, session)
  unbindOutsideAccounts(id)
}

/**
 * The password that an account was created with may be known to others, so changing it asks for nothing. Whoever has
 * none signs in by codes, and nobody else may give them one.
 */
function needProofForPassword(caller: Caller) {
  const isFirst = 'SELECT 1 FROM users WHERE id = ? AND password IS NOT NULL AND password_time IS NULL'
  if (!db.one(isFirst, caller.id)) needProof(caller, 400)
}

endpoint(
  'POST /user/setPassword',
  {
    for: 'user',
    most: 20,
    long: { password: 500 },
    prepare(caller, sent) {
      needProofForPassword(caller)
      return hashPassword(newPassword(sent.password, caller.phone))
    },
  },
  (caller, _sent, asker, password) => {
    needProofForPassword(caller)
    changePassword(caller, password, asker, caller.session)
    spendProof(caller)
    return answer(null, { message: '密码设置成功！' })
  },
)

endpoint(
  'POST /sys/user/public/passwordChange',
  {
    for: 'everybody',
    most: 20,
    long: { password: 500 },
    async prepare(_caller, sent, asker) {
      const user = userByPhone(text(sent.phone).trim()) ?? refuse('该手机号尚未注册。')
      const password = newPassword(sent.password, user.phone)
      const code = text(sent.smscode).trim()
      needCode(user.phone, smsModes.known, code, undefined, asker)
      return { user, code, password: await hashPassword(password) }
    },
  },
  (_caller, _sent, asker, { user, code, password }) => {
    useCode(user.phone, smsModes.known, code, undefined, asker)
    changePassword(user, password, asker)
    return null
  },
)

/** Who asks about many numbers wants to know who is registered. */
const aboutNumbers = { for: 'user', most: 10 } as const

endpoint('POST /qelapi/user/modifyMobile', aboutNumbers, (caller, sent) => {
  const phone = text(sent.mobile).trim()
  if (phone !== caller.phone) needFreePhone(phone)
  return null
})

endpoint('GET /sys/user/bindPhone', aboutNumbers, (caller, sent) => {
  const phone = text(sent.phone).trim()
  if (!isMobileNumber(phone)) refuse('请输入正确的手机号。')
  needFreePhone(phone)
  needProof(caller)
  useCode(phone, smsModes.newPhone, text(sent.smscode).trim(), 400)
  giveUpNumber(caller)
  changeNumber(caller.id, phone)
  endSessionsOf(caller.id, caller.session)
  unbindOutsideAccounts(caller.id)
  spendProof(caller)
  return null
})

/** Binding has changed the number for every record here, and only for the caller. */
endpoint('POST /user/public/phone', { for: 'user' }, () => null)

whenClosing(({ id }) => {
  const [wallet, funds] = [holdings('wallet', id), holdings('funds', id)]
  const standing: [number, string][] = [
    [wallet.available, '您的余额还有%元，请提现后再注销。'],
    [wallet.frozen, '您还有%元收入未到账，请等到账并提现后再注销。'],
    [funds.available, '您的商家账户还有%元可用金额，请转出后再注销。'],
    [funds.frozen, '您发布的工作还冻结着%元，请结算后再注销。'],
    [funds.debt, '您的商家账户还欠款%元，请充值补足后再注销。'],
  ]
  for (const [cents, reason] of standing) if (cents) refuse(reason.replace('%', yuan(cents)))
  const onItsWay = "SELECT 1 FROM bills WHERE account IN ('wallet', 'funds') AND owner_id = ? AND state = ?"
  if (db.one(onItsWay, id, moneyStates.withdrawing)) refuse('您有提现正在处理，请等到账后再注销。')
})

const totalOf = (losses: { cents: number }[]) => yuan(losses.reduce((sum, { cents }) => sum + cents, 0))

endpoint('GET /user/logout/record', { for: 'user' }, (caller) => {
  noteStep('closing', caller.id)
  const losses = lossesOf(caller)
  // Nobody is asked to give up money for a closing that is then refused.
  tryClosing(caller, () => losses.forEach((loss) => loss.giveUp(caller)))
  return {
    losses: losses.map(({ name, cents }) => ({ name, amount: yuan(cents) })),
    total: totalOf(losses),
    debt: yuan(holdings('wallet', caller.id).debt),
  }
})

/** Former pages send no sum: what is still to come is waited for then. */
function giveUp(caller: Caller, confirmed: string) {
  if (!confirmed) return
  const losses = lossesOf(caller)
  if (confirmed !== totalOf(losses)) refuse('您将放弃的金额刚刚有变化，请核对后重新注销。')
  for (const loss of losses) loss.giveUp(caller)
}

/** What others share with the account stays, under no name. The number is free for a new account. */
endpoint('DELETE /sys/user/cancellation', { for: 'user' }, (caller, sent) => {
  const { id, staffId } = caller
  needProof(caller)
  const alike = othersWithNumber(caller)
  giveUpPayees(caller)
  closeAll(caller, () => giveUp(caller, text(sent.given_up)))
  const name = '已注销用户'
  db.update('users', id, {
    phone: phoneOfNobody(id),
    password: null,
    realname: name,
    mobile_phone_code: '',
    alternate_field_one: '',
    third_party_code: null,
    apple_id: null,
  })
  db.update('staff', staffId, {
    name,
    real_name: '',
    photo: '',
    gender: null,
    staff_age: null,
    occupation: null,
    region: null,
    hobby: null,
    wechat_number: null,
    wechat_account_name: null,
    wechat_openid: null,
    alipay_account: null,
    alipay_openid: null,
    // Whoever comes back is invited anew, and counts for one.
    director_id: '',
  })
  db.run('DELETE FROM user_roles WHERE user_id = ?', id)
  endSessionsOf(id)
  spendProof(caller)
  // Whoever has another account already needn't come back, and would be rid of what is decided from now on.
  for (const other of accountsAnswering(id)) if (!hasLeft(other)) comeBack(other, [id])
  for (const other of alike) if (!hasLeft(other)) recognise(other)
  return null
})
