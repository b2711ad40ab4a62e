/*
 * Adds up the orders that carry a take's id into pieces, revenue and commission, and refuses an
 * order that names a take of another kind of work. Work that isn't distribution gets zeros without
 * a query. For the rest, the last even hour is both the bound of the query and the time reported,
 * so the figures fit the time shown beside them.
 */
import { taskTypes } from '../../../contract/tasks/tasks'
import { partOf, yuan } from '../../core/cents'
import { now } from '../../core/clock'
import { db } from '../../core/database'
import { refuse } from '../../core/refuse'
import { orderCounts, whenOrder } from '../customers/shopOrders'
import { promisedRate } from '../partners/commissions'
import { findTake, type Take } from './takes'
import { taskById } from './tasks'

/** What the shop has sold through a talent's distribution work. The merchant reads it, and settles as for other work. */

const isDistribution = ({ task_id }: Pick<Take, 'task_id'>) => taskById(task_id).task_type === taskTypes.distribution

whenOrder('ordered', ({ take_id }) => {
  const take = take_id ? findTake(take_id) : undefined
  if (take_id && !(take && isDistribution(take))) refuse('这不是一份分销工作，不能带来订单。', 400)
})

/** The figures are renewed every two hours, as the page says. */
function lastRenewal() {
  // Rounds the hour down to an even one: at 13:45 it is 13 - 1 = 12, which gives 12:00:00, and at
  // 00:30 it gives 00:00:00 of the same day.
  const [day, hour] = [now().slice(0, 10), Number(now().slice(11, 13))]
  return `${day} ${`${hour - (hour % 2)}`.padStart(2, '0')}:00:00`
}

export function soldThrough(take: Pick<Take, 'id' | 'task_id'>) {
  if (!isDistribution(take))
    return { sales_volume: 0, sales_revenue: yuan(0), commission: yuan(0), sales_update_time: null }
  const sales_update_time = lastRenewal()
  // Grouped by goods, since the commission rate is looked up for each of them. Without orders the
  // sums below start and end at 0.
  const goods = db.all<{ id: string; pieces: number; cents: number }>(
    `SELECT goods_id AS id, sum(quantity) AS pieces, sum(receivable_cents) AS cents FROM customer_orders
     WHERE take_id = ? AND take_id <> '' AND trade_time < ? AND ${orderCounts} GROUP BY goods_id`,
    take.id,
    sales_update_time,
  )
  const sum = (of: (sold: (typeof goods)[number]) => number) => goods.reduce((total, sold) => total + of(sold), 0)
  return {
    sales_volume: sum(({ pieces }) => pieces),
    sales_revenue: yuan(sum(({ cents }) => cents)),
    commission: yuan(sum(({ id, cents }) => partOf(cents, promisedRate(id)))),
    sales_update_time,
  }
}
