import { labourTax } from '../../../contract/money/labourTax'
import {
  namedFrom,
  nameMissing,
  payoutHours,
  payTypes,
  quoteChanged,
  walletWays,
  wechatDay,
  withdrawalLimits as limits,
  wechatMissing,
  moneyStates,
} from '../../../contract/money'
import type { Caller } from '../../core/caller'
import { centsOf, yuan } from '../../core/cents'
import { after, today, type Duration } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { needIntention } from '../../core/intentions'
import { holdings } from '../../core/ledger'
import { charge, untaxedIn, withdraw } from '../../core/movements'
import { isServedToOthers } from '../../core/operator'
import { whole } from '../../core/read'
import { hasAlipay } from './alipay'
import { cardNumber, ownsCard } from './bankCards'
import { needWithdrawing } from '../people/bans'
import { mayGiveUp } from '../people/closing'
import { hasProvenName } from '../people/profile'
import { taxedWith } from '../people/samePerson'
import { staffHas } from '../people/staff'

/**
 * The pay of a month is taxed as one, whichever of their accounts a person has it paid to, so each withdrawal bears
 * what it adds to the month's tax. After one has failed the others may have borne too little; the next one doesn't make
 * up for it, or nothing might be left of it.
 */
function taxOn(caller: Caller, cents: number) {
  const month = db.one<{ paid: number; taxed: number; tax: number }>(
    `SELECT coalesce(-sum(money), 0) AS paid, coalesce(sum(untaxed - money), 0) AS taxed, coalesce(sum(tax), 0) AS tax FROM bills
     WHERE account = 'wallet' AND owner_id IN (SELECT value FROM json_each(?)) AND movement = 'withdraw' AND state <> ${moneyStates.withdrawalFailed}
       AND create_time LIKE ?`,
    JSON.stringify(taxedWith(caller)),
    `${today().slice(0, 7)}%`,
  )!
  const taxed = month.taxed + cents - untaxedIn(caller.id, cents)
  const tax = Math.max(labourTax(taxed).tax - Math.max(labourTax(month.taxed).tax, month.tax), 0)
  return { tax, paid: month.paid + cents, taxed, monthsTax: month.tax + tax }
}

endpoint('POST /pay/transfer/getTexes', { for: 'user' }, (caller, sent) => {
  const cents = centsOf(sent.amount)
  const { tax, paid, taxed, monthsTax } = taxOn(caller, cents)
  return {
    paying_taxes: tax / 100,
    actual_amount: (cents - tax) / 100,
    sum_amount: paid / 100,
    taxed_amount: taxed / 100,
    sum_paying_taxes: monthsTax / 100,
  }
})

interface Way {
  name: string
  least: number
  most?: number
  takes: Duration
}

const alipay: Way = { name: walletWays.toAlipay, ...limits.alipay, takes: `${payoutHours.alipay}h` }
const bankCard: Way = { name: walletWays.toBankCard, ...limits.bankCard, takes: `${payoutHours.bankCard}h` }
const wechat: Way = { name: walletWays.toWechat, ...limits.wechat, takes: `${wechatDay.minutes}m` }

interface Wish {
  key: string
  cents: number
  /** The tax that the user has seen. */
  tax: number
}

function payOut(caller: Caller, wish: Wish, { name, least, most = Infinity, takes }: Way, code?: number) {
  const { key, cents } = wish
  needWithdrawing(caller.id, code)
  if (cents < least) refuse(`${name}每次最低${yuan(least)}元。`, code)
  if (cents > most) refuse(`${name}每次最高${yuan(most)}元，更多请提现到银行卡。`, code)
  if (cents >= namedFrom && !hasProvenName(caller))
    refuse(`提现${namedFrom / 100}元及以上需要先完成实名认证。`, code ?? nameMissing)
  const { available } = holdings('wallet', caller.id)
  if (cents > available) refuse(`提现金额不能超过可提现余额${yuan(available)}元。`, code)
  const { tax } = taxOn(caller, cents)
  if (tax !== wish.tax) refuse('个税金额已变化，请重新确认。', quoteChanged)
  withdraw({ key, owner: caller.id, cents, tax, way: name, arrives: after(takes) })
  return { received_amount: (cents - tax) / 100 }
}

// The page shows the refusals of this one by itself.
endpoint('POST /pay/transfer', { for: 'user' }, (caller, sent) => {
  const cents = centsOf(sent.amount, 400)
  const wish = { key: needIntention(caller, sent, 400), cents, tax: centsOf(sent.paying_taxes ?? 0, 400) }
  switch (whole(sent.payType)) {
    case payTypes.alipay:
      if (!hasAlipay(caller)) refuse('请先绑定支付宝。', 400)
      return payOut(caller, wish, alipay, 400)
    case payTypes.bankCard:
      if (!ownsCard(caller, cardNumber(sent.bank_card_number))) refuse('请选择您自己的银行卡。', 400)
      return payOut(caller, wish, bankCard, 400)
    default:
      return refuse('请选择到账方式。', 400)
  }
})

/** Small amounts arrive soon; a person looks at the others. */
endpoint('POST /wx/pay/withdraw/deposit', { for: 'user' }, (caller, sent) => {
  if (!staffHas(caller, "wechat_openid > ''")) refuse(wechatMissing, 400)
  const { count, paid } = db.one<{ count: number; paid: number }>(
    `SELECT count(*) AS count, coalesce(-sum(money), 0) AS paid FROM bills
     WHERE account = 'wallet' AND owner_id = ? AND movement = 'withdraw' AND way = ? AND state <> ${moneyStates.withdrawalFailed} AND create_time LIKE ?`,
    caller.id,
    wechat.name,
    `${today()}%`,
  )!
  if (count >= wechatDay.most) refuse(`每日只能提现${wechatDay.most}次。`)
  const cents = centsOf(sent.amount)
  // Former versions show no quote for these, so the tax is whatever it is.
  const wish = { key: needIntention(caller, sent), cents, tax: taxOn(caller, cents).tax }
  const takes = paid + cents > wechatDay.atOnce ? '24h' : wechat.takes
  return { ...payOut(caller, wish, { ...wechat, takes }), arrival_time: after(takes) }
})

/** Where nobody can withdraw, a balance would keep its owner here for ever. */
mayGiveUp({
  name: '余额（请先联系客服领取）',
  cents: ({ id }) => (isServedToOthers() && holdings('wallet', id).available) || undefined,
  giveUp: ({ id: user }) =>
    void charge({
      key: `wallet rest of ${user}`,
      cents: holdings('wallet', user).available,
      user,
      way: '注销时放弃的余额',
      remark: '',
    }),
})
