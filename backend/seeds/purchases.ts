/*
 * Makes shop orders for the other seeds and carries each one to a wanted outcome. buy places the
 * order, then calls the steps that lead there, all tied together by the order number.
 */
import { customerOrderStates as states, type CustomerOrderState } from '../../contract/customers/orders'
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

/** An order, told of as far as it has come. */
export function buy(
  { number = newNumber(), ...purchase }: Omit<Purchase, 'number'> & { number?: string },
  outcome: CustomerOrderState = states.paid,
  time?: string,
) {
  const { id } = ordered({ number, ...purchase })
  if (outcome === states.unpaid) return id
  paid(number, time)
  if (outcome === states.cancelled) cancelled(number)
  if (outcome === states.refunded) refunded(number)
  // The parcel number is SF and the first 13 digits of the order number: T1780000000000050001
  // gives SF1780000000000. Orders alike in those digits share it.
  if (outcome === states.sent || outcome === states.received)
    sent(number, '顺丰', `SF${number.replace(/\D/g, '').slice(0, 13)}`, time)
  if (outcome === states.received) received(number)
  return id
}
