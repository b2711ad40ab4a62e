import { $cal, exactMoney } from '@/common/util/money'
import { isIn } from '@contract/states'
import {
  handedOver,
  merchantBillTypes as types,
  movedBack,
  type MerchantBill,
  type MerchantBillType,
} from '@contract/money'

type Counted = Pick<MerchantBill, 'type' | 'title' | 'money'>

/** Money that leaves a task again, also for another one, where it is frozen anew. */
const signed = ({ title, money }: Counted) => ([movedBack, handedOver].includes(title) ? -money : Number(money))

const sums: [label: string, types: readonly MerchantBillType[]][] = [
  ['收入（含退款）', [types.in, types.refund]],
  ['支出（含提现）', [types.out, types.settlement, types.penalty]],
  ['保证金', [types.freeze]],
]

/** From ten thousand on only whole ten-thousands are shown, for there is little room. */
const short = (amount: number) => (amount >= 10_000 ? `${Math.floor(amount / 10_000)}万` : exactMoney(amount))

/** What a month has brought, cost and frozen. */
export const monthSums = (bills: Counted[]) =>
  sums.map(([label, counted]) => {
    const amounts = bills.filter(({ type }) => isIn(counted, Number(type))).map(signed)
    return { label, text: `¥${short(Math.abs(amounts.filter(Number.isFinite).reduce($cal.accAdd, 0)))}` }
  })
