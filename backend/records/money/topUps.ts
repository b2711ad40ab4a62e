/*
 * Books what merchants pay in, by two routes that both end in topUp. In the app, an order is
 * placed first, and the handler given to whenPaid books it once it has been paid. By hand, the
 * merchant is shown an account and a code, an operator command later matches the arriving transfer
 * to that code, and the merchant can ask whether it has come. The id of the payment or transfer is
 * the key of the booking. Gifts take a way of their own through giveGift.
 */
import { randomInt } from 'node:crypto'
import { messageKinds } from '../../../contract/messages'
import {
  giftPercent,
  leastRecharge,
  noTransferYet,
  payTypes,
  rechargeFee,
  withdrawMethods as methods,
} from '../../../contract/money'
import { operator as operatedBy } from '../../../contract/operator'
import { roles } from '../../../contract/people/roles'
import { centsOf, yuan } from '../../core/cents'
import { before, now } from '../../core/clock'
import { db } from '../../core/database'
import { endpoint, refuse } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { giveGift, repaidInWords, topUp } from '../../core/movements'
import { isServedToOthers, isSwitchedOn, operator } from '../../core/operator'
import { text } from '../../core/read'
import { schema } from '../../core/schema'
import { masked } from '../../core/secrets'
import { setting } from '../../core/setting'
import { momentInWords, notifyUser } from '../messages/notifications'
import { whenClosing } from '../people/closing'
import { needUser, rolesOf } from '../people/users'
import { cardNumber } from './bankCards'
import { whenPaid, type Payment } from './payments'

/**
 * Money that merchants bring in: paid in the app for a fee, or transferred by hand for nothing. Such a
 * transfer is recognised by a code in its message, which stays the merchant's own. The platform gives some as well.
 */
schema('topUps', [
  `CREATE TABLE transfer_codes (
    merchant_id TEXT PRIMARY KEY REFERENCES users (id) ON DELETE CASCADE,
    code TEXT NOT NULL UNIQUE,
    shown_time TEXT NOT NULL
  ) STRICT;
  CREATE TABLE transfers (
    id TEXT PRIMARY KEY,
    merchant_id TEXT NOT NULL,
    cents INTEGER NOT NULL,
    from_card TEXT NOT NULL,
    create_time TEXT NOT NULL
  ) STRICT;
  CREATE INDEX transfers_of_merchant ON transfers (merchant_id, create_time)`,
])

/** A transfer with the code would fill an account that nobody can open. */
whenClosing(({ id }) => void db.run('DELETE FROM transfer_codes WHERE merchant_id = ?', id))

/**
 * Gives cents for an amount in yuan and refuses what lies below the least recharge; exactly the
 * least is accepted.
 */
const amountOf = (yuanText: unknown) => {
  const cents = centsOf(yuanText)
  return cents < leastRecharge ? refuse(`最低充值金额为${leastRecharge / 100}元!`) : cents
}

interface Transfer {
  cents: number
  create_time: string
}

/**
 * Times are compared as text, so the start must be written in the same form as create_time. A
 * transfer at that very moment counts.
 */
const lastTransfer = (merchant: string, since: string) =>
  db.one<Transfer>(
    'SELECT cents, create_time FROM transfers WHERE merchant_id = ? AND create_time >= ? ORDER BY create_time DESC',
    merchant,
    since,
  )

/** Whether money came from this card of late. */
const cameFrom = (merchant: string, card: string) =>
  db.one(
    'SELECT 1 FROM transfers WHERE merchant_id = ? AND from_card = ? AND create_time > ?',
    merchant,
    masked(card),
    before('24h'),
  )

/** The provider's fee is paid on top, so it never reaches the funds. */
const orderRecharge = whenPaid('recharge', ({ id, payerId, payType, about }: Payment<{ cents: number }>) =>
  topUp({
    key: id,
    cents: about.cents,
    merchant: payerId,
    ...(payType === payTypes.wechat
      ? { title: '微信充值', method: methods.wechat }
      : { title: '支付宝充值', method: methods.alipay }),
  }),
)

// Serves two kinds of request. One with a card number and no money only asks whether a transfer
// from that card has arrived within 24 hours, and orders nothing. Any other is a recharge to be
// paid in the app.
endpoint('POST /task/capital/roll/in', { for: roles.merchant }, (caller, sent) => {
  if (sent.money === undefined && sent.bank_card_number !== undefined) {
    const card = cardNumber(sent.bank_card_number)
    // An invalid card number gets the same answer as a card from which nothing came. The transfers
    // hold only masked numbers, so cameFrom masks the given one before it compares.
    return card && cameFrom(caller.id, card) ? { pay: '' } : refuse('暂未查到您的转账记录。', 400)
  }
  const cents = amountOf(sent.money)
  // The fee is in what the merchant pays, but not in "about", which is what the handler books. For
  // 100.00 yuan, the payment is 100.00 plus the fee, and 100.00 reaches the funds.
  return orderRecharge(caller, {
    subject: 'Tarvo合伙 账户充值',
    cents: cents + rechargeFee(cents),
    payType: sent.payType,
    about: { cents },
  })
})

/** Without characters that are taken for one another. */
const newCode = () => Array.from({ length: 8 }, () => '23456789ABCDEFGHJKMNPQRSTUVWXYZ'[randomInt(31)]).join('')

endpoint('POST /pay/accountRecharge', { for: roles.merchant }, ({ id }, sent) => {
  // Called for its refusal alone: the amount is stored nowhere, and what counts later is the sum
  // that really arrives.
  amountOf(sent.recharge_amount)
  // What is transferred arrives by the operator's command only.
  const account = setting('TRANSFER_ACCOUNT', isServedToOthers() ? '' : 'pay@tarvo.example')
  // Refuses before a code is stored, so nobody is handed one while transfers are not accepted.
  if (!account || !isSwitchedOn()) refuse('暂未开通转账充值，请不要转账。')
  // A merchant who already has a code keeps it: the new one is dropped and only the time moves, so
  // a message typed earlier still finds its owner. That is why the code is read back below. If a
  // new code belongs to another merchant, the UNIQUE constraint makes the insert fail rather than
  // share it.
  db.run(
    `INSERT INTO transfer_codes VALUES (?, ?, ?) ON CONFLICT (merchant_id) DO UPDATE SET shown_time = excluded.shown_time`,
    id,
    newCode(),
    now(),
  )
  return {
    household_name: setting('OPERATOR_NAME', operatedBy.name),
    alipay_ccount: account,
    describe: db.one<{ code: string }>('SELECT code FROM transfer_codes WHERE merchant_id = ?', id)!.code,
  }
})

endpoint('POST /pay/queryAccount', { for: roles.merchant }, ({ id }) => {
  const asked = db.one<{ shown_time: string }>('SELECT shown_time FROM transfer_codes WHERE merchant_id = ?', id)
  // Whoever comes back from the bank may see the code anew, and the money can have arrived before.
  const lately = before('1h')
  // Searches from the earlier of the two moments. Asked at 11:30, a code shown at 09:00 is
  // searched from 09:00, and one shown at 11:20 from 10:30. A merchant without a code gets
  // noTransferYet.
  const transfer = asked && lastTransfer(id, asked.shown_time < lately ? asked.shown_time : lately)
  return transfer ? `您${momentInWords(transfer.create_time)}转入的${yuan(transfer.cents)}元已到账。` : noTransferYet
})

operator(
  'POST transfers',
  'A transfer made by hand arrives: {"message": "CODE", "amount": "100.00"}, with "number" once however often, with "card" from there.',
  (sent) => {
    // Codes consist of digits and capitals, so one typed in small letters or with spaces around it
    // still matches.
    const owner = db.one<{ merchant_id: string }>(
      'SELECT merchant_id FROM transfer_codes WHERE code = ?',
      text(sent.message).trim().toUpperCase(),
    )
    const merchant = owner?.merchant_id ?? refuse('No merchant has this code.')
    // The given number becomes the id and makes the command repeatable. Without a number, each
    // call has an id of its own and counts as another transfer.
    const [id, cents] = [text(sent.number) || newId(), centsOf(sent.amount)]
    if (!cents) refuse('Give the "amount" in yuan.')
    const transfer = { id, merchant_id: merchant, cents, from_card: masked(cardNumber(sent.card)), create_time: now() }
    // This number has been booked before, so it ends here, ahead of the insert, the booking and
    // the message.
    if (db.one('SELECT 1 FROM transfers WHERE id = ?', id)) return
    db.insert('transfers', transfer)
    const byCard = { title: '银行卡转账', method: methods.bankCard }
    // A transfer with a known card is titled as one from a bank card and carries that method.
    // Otherwise it is titled as Alipay, with no method given.
    const arrived = topUp({ key: id, cents, merchant, ...(transfer.from_card ? byCard : { title: '支付宝转账' }) })
    // If repaidInWords has nothing to tell, the sentence ends by saying that the money can now pay
    // for work.
    notifyUser(merchant, {
      kind: messageKinds.work,
      title: '转账已到账',
      content: `您转入的${yuan(cents)}元已到账${repaidInWords(...arrived) || '，现在可以用来发布工作'}。`,
    })
  },
)

operator(
  'POST merchants/PHONE/gift',
  `The platform gives a merchant money that pays ${giftPercent}% of their work: {"amount": "50.00"}.`,
  (sent) => {
    const { id } = needUser(sent.PHONE)
    const cents = centsOf(sent.amount)
    if (!rolesOf(id).includes(roles.merchant) || !cents)
      refuse('Give the phone of a merchant, and the "amount" in yuan.')
    // The key is new at each call, so two calls are two gifts.
    giveGift({ key: newId(), cents, merchant: id })
    notifyUser(id, {
      kind: messageKinds.work,
      title: '收到平台赠送金',
      content: `平台送您${yuan(cents)}元赠送金，发布工作时可以抵扣酬劳的${giftPercent}%。`,
    })
  },
)
