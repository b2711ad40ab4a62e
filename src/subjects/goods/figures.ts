import { $cal, formatMoney, transformMoney } from '@/common/util/money'
import type { MallGoods } from '@contract/goods/mall'

/** What the cards and pages of the shop's goods promise. */

const share = 0.03
const grouped = (amount: number) => transformMoney(formatMoney(amount))

export const percentOf = ({ commodity_commission_ratio: tenths }: Pick<MallGoods, 'commodity_commission_ratio'>) =>
  $cal.accDiv(tenths || 0, 10)

/** What whoever recommends the goods may expect of one sale. */
export const earningOf = ({ guiding_price }: Pick<MallGoods, 'guiding_price'>) =>
  grouped($cal.accMul(guiding_price || 0, share))

/** What all of them have had so far. */
export const paidOf = ({ guiding_price, sales_volume }: Pick<MallGoods, 'guiding_price' | 'sales_volume'>) =>
  grouped($cal.accMul($cal.accMul(guiding_price || 0, share), sales_volume || 0))
