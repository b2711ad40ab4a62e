import { formatMoney } from '@/common/util/money'
import { rechargeFee } from '@contract/money'

/** What topping up by this amount costs inside the app, in yuan with two decimals. */
export function costOf(amount: number) {
  const cents = Math.round(amount * 100)
  const fee = rechargeFee(cents)
  return { procedureAmount: formatMoney(fee / 100), totalAmount: formatMoney((cents + fee) / 100) }
}

/** The two ways in: a transfer made by hand, and a payment inside the app. */
export const kindList = [
  {
    name: '支付宝转账',
    zero: '转帐金额不能为0',
    notice: '使用支付宝转账充值免收服务费。',
    button: '生成转账单',
  },
  { name: '支付宝充值', zero: '转入金额不能为0', notice: '注：该服务费为支付宝平台收取。', button: '确认' },
] as const
