/*
 * Lets merchants take money out of their funds and keep a list of their bank accounts. A
 * withdrawal has to pass all checks before transferOut books it with its time of arrival, and what
 * remains when an account closes is handled through mayGiveUp. Card numbers are stored sealed.
 * They are unsealed here to be masked for the list, or to find out whether a card is already
 * there.
 */
import { payoutHours, withdrawalLimits, type MerchantBankAccount } from '../../../contract/money'
import { isMobileNumber } from '../../../contract/numbers'
import { roles } from '../../../contract/people/roles'
import type { ApplicationRecord } from '../../../contract/forms/tables'
import { centsOf, yuan } from '../../core/cents'
import { after, now } from '../../core/clock'
import { endpoint, refuse } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { needIntention } from '../../core/intentions'
import { holdings } from '../../core/ledger'
import { giveUpRest, transferOut } from '../../core/movements'
import { isServedToOthers } from '../../core/operator'
import { owned } from '../../core/owned'
import { needed, text } from '../../core/read'
import { limited } from '../../core/room'
import { schema } from '../../core/schema'
import { masked, seal, unseal } from '../../core/secrets'
import { mayGiveUp, whenClosing } from '../people/closing'
import { needWithdrawing } from '../people/bans'
import { hasAlipay } from './alipay'
import { cardNumber } from './bankCards'
import { table } from '../forms/tables'

const way = '提现到支付宝'
const { least, most } = withdrawalLimits.funds

/** A merchant takes money out of the funds, to Alipay. */
endpoint('POST /task/capital/roll/out', { for: roles.merchant }, (caller, sent) => {
  // Stands first, so whoever may not withdraw learns that before hearing about the amount.
  needWithdrawing(caller.id)
  const cents = centsOf(sent.money)
  // Both limits are allowed amounts themselves: only less than the least or more than the most is
  // refused.
  if (cents < least) refuse(`提现金额不能小于${least / 100}元`)
  if (cents > most) refuse(`提现金额不能大于${most / 100}元`)
  if (!hasAlipay(caller)) refuse('请先绑定支付宝。')
  const { available } = holdings('funds', caller.id)
  if (cents > available) refuse(`提现金额不能大于可提现金额${yuan(available)}元。`)
  // The key comes from the merchant's confirmation and not from newId, so a request sent again
  // carries the same key as the first.
  transferOut({
    key: needIntention(caller, sent),
    owner: caller.id,
    cents,
    way,
    arrives: after(`${payoutHours.funds}h`),
  })
  return null
})

mayGiveUp({
  // A getter, because the answer depends on isServedToOthers when it is asked for, not when the
  // module is loaded.
  get name() {
    return isServedToOthers() ? '商家账户余额（请先联系客服领取）' : '商家账户里不够提现的余额'
  },
  cents({ id }) {
    const { available } = holdings('funds', id)
    // Undefined means that there is nothing to give up. Usually that is so for an empty account
    // and for one that still holds enough to withdraw; where the app is served to others, any
    // remaining sum counts.
    return available && (available < least || isServedToOthers()) ? available : undefined
  },
  // Reads the balance again at this moment instead of relying on what cents said earlier. The key
  // is the same for a merchant each time.
  giveUp: ({ id }) => void giveUpRest({ key: `rest of ${id}`, cents: holdings('funds', id).available, merchant: id }),
})

/** A merchant's bank accounts. They are only ever chosen from a list, so their numbers stay masked. */
schema('merchantAccounts', [
  `CREATE TABLE merchant_accounts (
    id TEXT PRIMARY KEY,
    merchant_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    create_time TEXT NOT NULL,
    bank_name TEXT NOT NULL,
    bank_card_number TEXT NOT NULL,
    payee TEXT NOT NULL,
    mobile_phone_number TEXT NOT NULL,
    branch TEXT NOT NULL
  ) STRICT;
  CREATE INDEX merchant_accounts_of_user ON merchant_accounts (merchant_id)`,
])
limited('merchant_accounts', { of: 'merchant_id', most: 20, full: '最多绑定20张银行卡。' })

const shown = (account: ApplicationRecord) =>
  'bank_card_number' in account ? { ...account, bank_card_number: masked(unseal(account.bank_card_number)) } : account

table('RWSJZHGL', {
  table: 'merchant_accounts',
  columns: ['merchant_id', 'create_time', 'bank_name', 'bank_card_number', 'payee', 'mobile_phone_number', 'branch'],
  owner: ({ id }) => ({ merchant_id: id }),
  read: shown,
})

const banks = [
  '招商银行',
  '中国工商银行',
  '中国农业银行',
  '中国银行',
  '中国建设银行',
  '交通银行',
  '中国邮政储蓄银行',
  '中信银行',
  '中国光大银行',
  '中国民生银行',
  '兴业银行',
  '上海浦东发展银行',
  '平安银行',
]

// The value is the place in the list counted from 1, so a bank inserted further up shifts the
// values of those below it. Binding a card goes by the name instead.
endpoint('POST /task/capital/bank/list', { for: 'user' }, () => banks.map((text, at) => ({ value: `${at + 1}`, text })))

const accounts = owned<{ id: string; bank_card_number: string }>('merchant_accounts', 'merchant_id')

endpoint('POST /task/capital/bind/bank/card', { for: roles.merchant }, (caller, sent): MerchantBankAccount => {
  const number = cardNumber(sent.bank_card_number) || refuse('银行卡号格式不正确')
  const phone = text(sent.mobile_phone_number).trim()
  // The numbers are sealed in the table, so finding a known card means unsealing the merchant's
  // accounts one by one. The limit of 20 keeps that short.
  const mine = accounts.of(caller)
  // Whoever got no answer sends the same account again, and a corrected one replaces the first.
  const known = mine.all().find((one) => unseal(one.bank_card_number) === number)
  // A known account keeps its id. Each field that can be refused is checked while this object is
  // built, so a refusal leaves the table as it was.
  const account = {
    id: known?.id ?? newId(),
    merchant_id: caller.id,
    bank_name: banks.find((bank) => bank === sent.bank_name) ?? refuse('请选择银行'),
    payee: needed(sent.payee, '请输入持卡人姓名'),
    mobile_phone_number: isMobileNumber(phone) ? phone : refuse('手机号格式不正确'),
    branch: needed(sent.branch, '请输入开户行'),
  }
  // A change leaves the stored number and create_time alone, for the number is what the account
  // was recognised by.
  if (known) mine.change(known.id, account)
  else mine.add({ ...account, bank_card_number: seal(number), create_time: now() })
  return { ...account, bank_card_number: masked(number) }
})

// The cascade in the table acts only when the user's row is deleted. This removes the accounts on
// closing, whatever happens to that row.
whenClosing((caller) => accounts.of(caller).removeAll())
