import { notice } from '../../core/app'
import type { Caller } from '../../core/caller'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { text } from '../../core/read'
import { tickets } from '../../core/tickets'
import { tellBound } from '../people/outsideAccounts'
import { changePayees } from '../people/samePerson'
import { staffHas } from '../people/staff'

/**
 * Binding an Alipay account. The app gets a text for Alipay; Alipay asks the user, tells this back end who
 * they are there, and gives the app a code. Only that code binds, for the user who had asked.
 */
const questions = tickets<{ userId: string }>('10m')
const consents = tickets<{ userId: string; openId: string; name: string }>('10m')

endpoint('GET /pay/alipay/param', { for: 'user' }, ({ id }) =>
  JSON.stringify({ notify: `/notify/alipay/${questions.issue({ userId: id })}` }),
)

notice('/notify/alipay/:question', ({ question, openId, name }) => {
  const asked = questions.take(text(question))
  if (!asked || !text(openId)) return refuse('授权已失效，请重新授权。')
  return { authCode: consents.issue({ ...asked, openId: text(openId), name: text(name) }) }
})

endpoint('GET /user/bindAlipay', { for: 'user' }, (caller, sent) => {
  const consent = consents.take(text(sent.authorization_code))
  if (consent?.userId !== caller.id) return refuse('支付宝授权已失效，请重新授权。')
  const isBound = db.one('SELECT 1 FROM staff WHERE id = ? AND alipay_openid = ?', caller.staffId, consent.openId)
  changePayees(caller, () =>
    db.update('staff', caller.staffId, { alipay_openid: consent.openId, alipay_account: consent.name }),
  )
  if (!isBound) tellBound(caller.id, '支付宝', consent.name)
  return true
})

export const hasAlipay = (caller: Caller) => staffHas(caller, "alipay_openid > ''")
