import { newId } from '../core/ids'
import { cancelled, ordered, paid, received, refunded, sent, type Purchase } from '../records/customers/shopOrders'
import { offeredGoods } from '../records/goods/library'
import './library'

export const newNumber = () => `T${newId()}`

/** Goods of the shop by their name. */
export function goodsNamed(name: string) {
  const goods = offeredGoods(name)
  if (!goods) throw new Error(`The shop has no ${name}.`)
  return goods
}

export type Outcome = '待付款' | '已付款' | '已发货' | '已完成' | '已取消' | '已退款'

/** An order, told of as far as it has come. */
export function buy(
  { number = newNumber(), ...purchase }: Omit<Purchase, 'number'> & { number?: string },
  outcome: Outcome = '已付款',
  time?: string,
) {
  const { id } = ordered({ number, ...purchase })
  if (outcome === '待付款') return id
  paid(number, time)
  if (outcome === '已取消') cancelled(number)
  if (outcome === '已退款') refunded(number)
  if (outcome === '已发货' || outcome === '已完成') sent(number, '顺丰', `SF${number.replace(/\D/g, '').slice(0, 13)}`)
  if (outcome === '已完成') received(number)
  return id
}
