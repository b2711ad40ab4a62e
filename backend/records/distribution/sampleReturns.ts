import { messageKinds } from '../../../contract/messages'
import { yuan } from '../../core/cents'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { earn, repaidInWords } from '../../core/movements'
import { notifyUser } from '../messages/notifications'
import { hasLeft } from '../people/users'
import type { OrderRow } from './sampleOrders'

export interface LastingSale {
  expert_id: string
  product_id: string
  create_time: string
}

/** An influencer has another entry in the book each time the cooperation begins anew. */
const entriesOfSame = `SELECT same.id FROM experts AS sold JOIN experts AS same
  ON same.user_id = sold.user_id AND same.platform = sold.platform AND same.daren_account = sold.daren_account WHERE sold.id = ?`

/** However it comes about, the price of a sample comes back once. */
export const payBack = ({ id, user_id: user, cents, product_name: remark }: OrderRow) =>
  earn({ key: `influencer sample ${id}`, cents, user, by: 'cashBack', remark })

/** The sample that a sale brings back, besides those that other sales do. */
const sampleOf = (user: string, { expert_id, product_id, create_time }: LastingSale, besides: OrderRow[] = []) =>
  db.one<OrderRow>(
    `SELECT * FROM sample_orders WHERE user_id = ? AND expert_id IN (${entriesOfSame}) AND product_id = ? AND cents > 0
       AND returned_time IS NULL AND payment_time <= ? AND id NOT IN (SELECT value FROM json_each(?))
     ORDER BY payment_time, id LIMIT 1`,
    user,
    expert_id,
    product_id,
    create_time,
    JSON.stringify(besides.map(({ id }) => id)),
  )

/** What the prices come to that sales will bring back, in cents. */
export function priceToReturn(user: string, sales: LastingSale[]) {
  const samples: OrderRow[] = []
  for (const sale of sales) {
    const sample = sampleOf(user, sale, samples)
    if (sample) samples.push(sample)
  }
  return samples.reduce((sum, { cents }) => sum + cents, 0)
}

/**
 * Whoever pays for a sample has the price back once the influencer has sold the goods and nobody can return them any
 * more. One sale brings back one sample.
 */
export function returnSample(user: string, sale: LastingSale) {
  const order = sampleOf(user, sale)
  // A sale that brings no commission keeps nobody from leaving.
  if (!order || hasLeft(user)) return
  const { id, cents, product_name: goods, exexpert_nickname: name } = order
  const arrived = payBack(order)
  db.update('sample_orders', id, { returned_time: now() })
  notifyUser(user, {
    kind: messageKinds.user,
    title: '样品费用已返还',
    content: `“${name}”卖出了“${goods}”，您付的样品费用${yuan(cents)}元已返还到余额${repaidInWords(...arrived)}。`,
  })
}
