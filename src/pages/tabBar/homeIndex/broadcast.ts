/*
 * Builds the words around a name in a notice; an ending that closes with ￥ gets the amount
 * appended.
 */
import type { BroadcastNotice } from '@contract/goods/shop'

/** What stands before and after the name. */
const wordings: Record<string, [before: string, after: string]> = {
  register: ['欢迎', '加入Tarvo合伙一起赚钱。'],
  addMerchant: ['恭喜', '入驻商家成功认证。'],
  order: ['', '刚刚通过购物省了￥'],
  task: ['', '刚刚完成工作领取了￥'],
  income: ['', '刚刚成功提现了￥'],
}

function computedMoney(amount: string | number = 0) {
  const value = Number(amount)
  // Written as a negation so that NaN is caught as well: "abc" and -5 both give "0".
  if (!(value >= 0)) return '0'
  // Below ten thousand the amount keeps its spelling, so "88.50" stays as it is.
  return value < 10_000 ? `${amount}` : `${(value / 10_000).toFixed(2)}万`
}

export function wordingOf({ type, savings }: BroadcastNotice) {
  const [before, after] = wordings[type] ?? ['', '']
  return { before, after: after.endsWith('￥') ? after + computedMoney(savings) : after }
}
