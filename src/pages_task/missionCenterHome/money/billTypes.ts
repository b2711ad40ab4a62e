import { formatMoney } from '@/common/util/money'
import { merchantBillTypes as types, serviceFee, type MerchantBill, type MerchantBillType } from '@contract/money'

const icon = (name: string) => `/static/images/pages_task/missionCenterHome/${name}.png`

interface BillLook {
  /** What a filter calls it, and what a bill says before its title. */
  tab: string
  prefix: string
  /** A bill names its amount without one. */
  sign: '+' | '-' | ''
  icon: string
}

const looks: Record<MerchantBillType, BillLook> = {
  [types.in]: { tab: '转入', prefix: '转入', sign: '+', icon: icon('transferto') },
  [types.out]: { tab: '转出', prefix: '转出', sign: '-', icon: icon('rollOut') },
  [types.settlement]: { tab: '结算', prefix: '结算', sign: '-', icon: icon('settleAccount') },
  [types.refund]: { tab: '退款', prefix: '退回', sign: '+', icon: icon('sendBack') },
  [types.freeze]: { tab: '冻结', prefix: '冻结', sign: '', icon: icon('freezeIcon') },
  [types.penalty]: { tab: '罚款', prefix: '罚款', sign: '-', icon: icon('fineIcon') },
}
export const billTypes = Object.values(types).map((type) => ({ type, ...looks[type] }))

export const billTypeOf = ({ type }: Pick<MerchantBill, 'type'>): BillLook =>
  looks[type] ?? { tab: '', prefix: '', sign: '', icon: '' }

/** It is taken at once from what is available. */
export const isServiceFee = ({ title }: Pick<MerchantBill, 'title'>) => title.startsWith(serviceFee)

/** Gift money that a task has used besides the amount of the bill, or that has come back with it. */
export function giftNote({ money, deducting_gift_money }: Pick<MerchantBill, 'money' | 'deducting_gift_money'>) {
  const gift = Number(deducting_gift_money) || 0
  if (!gift || !Number(money)) return ''
  return `${gift > 0 ? '赠送金抵扣' : '赠送金退回'}：${formatMoney(Math.abs(gift))}`
}
