import { randomBytes } from 'node:crypto'
import { messageKinds } from '../../../contract/messages'
import { payTypes, type PaymentOrder } from '../../../contract/money'
import { notice } from '../../core/app'
import type { Caller } from '../../core/caller'
import { centsOf, yuan } from '../../core/cents'
import { after, before, now, type Duration } from '../../core/clock'
import { db } from '../../core/database'
import { newId } from '../../core/ids'
import { operator } from '../../core/operator'
import { asTimePasses } from '../../core/passing'
import { text, whole } from '../../core/read'
import { Refusal, refuse } from '../../core/refuse'
import { schema } from '../../core/schema'
import { hashOf } from '../../core/secrets'
import { notifyUser } from '../messages/notifications'
import { whenClosing } from '../people/closing'

/**
 * Orders that users pay through an outside provider. Only the provider's notice makes an order count as
 * paid, once, however often it comes. It is known by a secret in the order, of which only the hash lies here.
 */
schema('payments', [
  `CREATE TABLE payments (
    id TEXT PRIMARY KEY,
    kind TEXT NOT NULL,
    payer_id TEXT NOT NULL,
    subject TEXT NOT NULL,
    cents INTEGER NOT NULL CHECK (cents > 0),
    pay_type INTEGER NOT NULL,
    about TEXT NOT NULL,
    secret_hash TEXT NOT NULL UNIQUE,
    create_time TEXT NOT NULL,
    paid_time TEXT
  ) STRICT`,
  'CREATE INDEX payments_open ON payments (payer_id) WHERE paid_time IS NULL',
  `ALTER TABLE payments ADD COLUMN closed_time TEXT;
  CREATE TABLE refunds (
    id TEXT PRIMARY KEY REFERENCES payments (id),
    reason TEXT NOT NULL,
    create_time TEXT NOT NULL,
    due_time TEXT,
    done_time TEXT
  ) STRICT;
  CREATE INDEX refunds_due ON refunds (due_time) WHERE due_time IS NOT NULL`,
  'CREATE INDEX payments_made ON payments (payer_id, kind) WHERE paid_time IS NOT NULL',
])

/** Nobody is left to get anything for it. */
whenClosing(
  ({ id }) => void db.run('UPDATE payments SET closed_time = ? WHERE payer_id = ? AND paid_time IS NULL', now(), id),
)

export interface Payment<About> {
  id: string
  payerId: string
  cents: number
  /** One of `payTypes`. */
  payType: number
  /** What the order's kind needs to know again when it is paid. */
  about: About
}

interface Order<About> {
  /** What the user reads at the provider. */
  subject: string
  /** Always worked out here, never taken from the app. */
  cents: number
  payType: unknown
  about: About
}

const consequences = new Map<string, (payment: Payment<never>) => unknown>()

/**
 * Says what happens when an order of this kind is paid, in one transaction with the notice, and answers how such
 * an order is made:
 *
 *     const orderMembership = whenPaid('membership', ({ payerId, about }: Payment<{ months: number }>) => …)
 *
 * A refusal there means that the money buys nothing any more: it goes back to the payer, who is told why. So does
 * what comes in for an order after `orderMembership.close(payerId, about)`. `giveBack` returns what has bought
 * something, once the payer has no use for it.
 */
export function whenPaid<About extends object>(kind: string, happens: (payment: Payment<About>) => unknown) {
  if (consequences.has(kind)) throw new Error(`Two records wait for payments of the kind "${kind}".`)
  consequences.set(kind, happens)
  const close = (payerId: string, about: About) =>
    void db.run(
      'UPDATE payments SET closed_time = ? WHERE payer_id = ? AND kind = ? AND about = ? AND paid_time IS NULL',
      now(),
      payerId,
      kind,
      JSON.stringify(about),
    )
  const giveBack = (payerId: string, about: About, reason: string) =>
    refund(
      db.one<Row>(
        `SELECT * FROM payments WHERE payer_id = ? AND kind = ? AND about = ? AND paid_time IS NOT NULL
           AND id NOT IN (SELECT id FROM refunds)`,
        payerId,
        kind,
        JSON.stringify(about),
      ) ?? refuse('没有找到这笔付款，请联系客服。'),
      reason,
    )
  return Object.assign((payer: Caller, order: Order<About>) => place(kind, payer, order), { close, giveBack })
}

function place(kind: string, payer: Caller, { subject, cents, payType, about }: Order<object>): PaymentOrder {
  const secret = randomBytes(24).toString('hex')
  db.insert('payments', {
    id: newId(),
    kind,
    payer_id: payer.id,
    subject,
    cents,
    pay_type: [payTypes.alipay, payTypes.wechat].find((type) => type === whole(payType)) ?? refuse('请选择付款方式。'),
    about: JSON.stringify(about),
    secret_hash: hashOf(secret),
    create_time: now(),
  })
  // The form in which the phone's payment reads an order.
  return { pay: JSON.stringify({ subject, amount: yuan(cents), notify: `/notify/payments/${secret}` }) }
}

interface Row {
  id: string
  kind: string
  payer_id: string
  subject: string
  cents: number
  pay_type: number
  about: string
  create_time: string
  paid_time: string | null
  closed_time: string | null
}

/** So long a price holds that somebody has confirmed. Else orders could be laid by until it has risen. */
const payTime: Duration = '24h'

/** Why the money buys nothing any more; nothing when all is well. */
function problemOf({ id, kind, payer_id: payerId, cents, pay_type: payType, about, ...order }: Row) {
  const happens = consequences.get(kind)
  if (!happens) throw new Error(`Nobody knows what a paid "${kind}" is for.`)
  if (order.closed_time) return '订单已关闭。'
  if (order.create_time < before(payTime)) return '订单已过期，请重新下单。'
  try {
    db.transaction(() => happens({ id, payerId, cents, payType, about: JSON.parse(about) as never }))
  } catch (error) {
    if (error instanceof Refusal) return error.message
    throw error
  }
}

const refundTime: Duration = '5m'

function refund({ id, payer_id, subject, cents }: Row, reason: string) {
  db.insert('refunds', { id, reason, create_time: now(), due_time: after(refundTime) })
  if (!db.one('SELECT 1 FROM users WHERE id = ?', payer_id)) return
  const content = `您为“${subject}”支付的${yuan(cents)}元将原路退回，预计几分钟内到账。原因：${reason}`
  notifyUser(payer_id, { kind: messageKinds.user, title: '付款已退回', content })
}

/** The provider carries refunds out by itself. */
asTimePasses(() => void db.run('UPDATE refunds SET done_time = due_time, due_time = NULL WHERE due_time <= ?', now()))

function paid(secret: string, amount: unknown) {
  const order = db.one<Row>('SELECT * FROM payments WHERE secret_hash = ?', hashOf(secret)) ?? refuse('No such order.')
  if (centsOf(amount) !== order.cents) refuse('This is not what the order costs.')
  if (!order.paid_time) {
    db.update('payments', order.id, { paid_time: now() })
    const problem = problemOf(order)
    if (problem) refund(order, problem)
  }
  return db.one<{ reason: string }>('SELECT reason FROM refunds WHERE id = ?', order.id)
}

/** For samples, in which people have paid without a phone. */
export function payPlayed({ pay }: PaymentOrder) {
  const { notify, amount } = JSON.parse(pay) as { notify: string; amount: string }
  paid(notify.split('/').at(-1)!, amount)
}

notice('/notify/payments/:secret', ({ secret, amount }) => {
  const refunded = paid(text(secret), text(amount))
  return { success: true, ...(refunded && { refunded: refunded.reason }) }
})

operator(
  'GET refunds',
  'The last payments that bought nothing any more, and when the provider has given them back.',
  () =>
    db.all(
      `SELECT payments.id, payer_id, subject, cents, reason, refunds.create_time, done_time
     FROM refunds JOIN payments USING (id) ORDER BY refunds.id DESC LIMIT 50 -- reads all: the last of them`,
    ),
)
