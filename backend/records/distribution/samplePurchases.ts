/*
 * Sells samples in bundles and takes back those not used. A purchase is recorded, and the caller's
 * count raised, only when `buy` is called back after payment; `giveBack` undoes both and returns
 * the money. Granted and bought samples share one count, so a purchase passes for unused as long
 * as that many samples are left, whichever were used.
 */
import type { Caller } from '../../core/caller'
import { centsOf, yuan } from '../../core/cents'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { answer, endpoint, refuse } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { needIntention } from '../../core/intentions'
import { owned } from '../../core/owned'
import { text, whole } from '../../core/read'
import { schema } from '../../core/schema'
import { whenPaid, type Payment } from '../money/payments'
import { whenClosing } from '../people/closing'
import { configurationOf } from '../system/configuration'
import { giveSamples, samplesOf, useSample } from './agents'

/** Samples beyond those that the platform grants. What isn't used goes back for its price. */
schema('samplePurchases', [
  `CREATE TABLE sample_purchases (
    id TEXT PRIMARY KEY,
    user_id TEXT NOT NULL REFERENCES users (id) ON DELETE CASCADE,
    samples INTEGER NOT NULL,
    cents INTEGER NOT NULL,
    create_time TEXT NOT NULL
  ) STRICT;
  CREATE INDEX sample_purchases_of ON sample_purchases (user_id, samples)`,
])

/** The type under which the configuration has their prices; the name is how many one gets. */
export const samplePrices = '寄样次数'

interface Purchase {
  id: string
  samples: number
  cents: number
}
const purchases = owned<Purchase>('sample_purchases', 'user_id')

endpoint('GET /workSample/buyer/FrequencyPrice', { for: 'user' }, () =>
  configurationOf(samplePrices).map(({ name, config_value }) => ({ name, config_value })),
)

/**
 * The purchase has its id before it is paid, so the row and a later repayment name the same one.
 */
const buy = whenPaid('samples', ({ payerId, cents, about }: Payment<{ purchase: string; samples: number }>) => {
  const { purchase: id, samples } = about
  db.insert('sample_purchases', { id, user_id: payerId, samples, cents, create_time: now() })
  giveSamples(payerId, samples)
})

endpoint('POST /workSample/pay/payForFrequency', { for: 'user' }, (caller, sent) => {
  needIntention(caller, sent)
  const offer =
    configurationOf(samplePrices).find(({ name }) => name === text(sent.name)) ?? refuse('该套餐已下架，请重新选择。')
  const cents = centsOf(offer.config_value)
  // Compares what the user saw with the price as it is now, both in cents, so a change in between
  // stops the payment.
  if (centsOf(sent.payment_amount) !== cents) refuse('价格已更新，请重新选择。')
  // The name doubles as the amount: an offer named "10" gives 10 samples.
  const samples = whole(offer.name)
  return buy(caller, {
    subject: `购买${samples}次寄样`,
    cents,
    payType: sent.payType,
    about: { purchase: newId(), samples },
  })
})

/** The dearest purchase of which nothing needs to be used yet: a smaller one would leave less to give back. */
const unusedOf = (caller: Caller) =>
  purchases
    .of(caller)
    .all('SELECT * FROM mine WHERE samples <= ? ORDER BY cents DESC, id DESC LIMIT 1', samplesOf(caller))[0]

/**
 * Removing the row keeps a purchase from being given back twice: the next request for it no longer
 * finds one.
 */
function giveBack(caller: Caller, { id, samples }: Purchase, reason: string) {
  useSample(caller, samples)
  purchases.of(caller).remove(id)
  buy.giveBack(caller.id, { purchase: id, samples }, reason)
}

// With 7 samples left and purchases of 10 and 5, the one of 5 is offered; null means that none
// fits.
endpoint('GET /workSample/buyer/unused', { for: 'user' }, (caller) => {
  const purchase = unusedOf(caller)
  return purchase ? { id: purchase.id, samples: purchase.samples, payment_amount: yuan(purchase.cents) } : null
})

endpoint('POST /workSample/pay/refund', { for: 'user' }, (caller, sent) => {
  giveBack(caller, purchases.of(caller).get(sent.id, '这些寄样次数已经退款。'), '您已申请退款。')
  return answer(null, { message: '退款已提交，预计几分钟内原路退回' })
})

whenClosing((caller) => {
  // Looks anew each round because the count has fallen. With 12 left and purchases of 10, 5 and 2,
  // dearest first, the 10 go back, then the 2; the 5 no longer fit.
  for (let left = unusedOf(caller); left; left = unusedOf(caller)) giveBack(caller, left, '您的账号已注销。')
})
