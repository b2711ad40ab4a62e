import { randomBytes } from 'node:crypto'
import { payTypes, type PaymentOrder } from '../../../contract/money'
import { notice } from '../../core/app'
import type { Caller } from '../../core/caller'
import { centsOf, yuan } from '../../core/cents'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { refuse } from '../../core/endpoint'
import { newId } from '../../core/ids'
import { text, whole } from '../../core/read'
import { schema } from '../../core/schema'
import { hashOf } from '../../core/secrets'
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
])

/** Nobody is left to get anything for it: the notice finds no order, and the provider gives the money back. */
whenClosing(({ id }) => void db.run('DELETE FROM payments WHERE payer_id = ? AND paid_time IS NULL', id))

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
 */
export function whenPaid<About extends object>(kind: string, happens: (payment: Payment<About>) => unknown) {
  if (consequences.has(kind)) throw new Error(`Two records wait for payments of the kind "${kind}".`)
  consequences.set(kind, happens)
  return (payer: Caller, order: Order<About>) => place(kind, payer, order)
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
  cents: number
  pay_type: number
  about: string
  paid_time: string | null
}

function paid(secret: string, amount: unknown) {
  const order = db.one<Row>('SELECT * FROM payments WHERE secret_hash = ?', hashOf(secret)) ?? refuse('No such order.')
  const happens = consequences.get(order.kind)
  if (!happens) throw new Error(`Nobody knows what a paid "${order.kind}" is for.`)
  if (centsOf(amount) !== order.cents) refuse('This is not what the order costs.')
  if (order.paid_time) return
  db.update('payments', order.id, { paid_time: now() })
  const { id, payer_id: payerId, cents, pay_type: payType } = order
  happens({ id, payerId, cents, payType, about: JSON.parse(order.about) as never })
}

notice('/notify/payments/:secret', ({ secret, amount }) => {
  paid(text(secret), text(amount))
  return { success: true }
})
