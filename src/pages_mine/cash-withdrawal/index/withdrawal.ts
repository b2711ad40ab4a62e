import type { Limit } from '@/common/use/useMoneyField'
import { formatMoney, roundTo, transformMoney } from '@/common/util/money'
import type { StaffInfo } from '@contract/people/account'
import { namedFrom, payTypes, withdrawalLimits, type BankCard } from '@contract/money'

export const leastToCard = withdrawalLimits.bankCard.least / 100
export const leastToAlipay = withdrawalLimits.alipay.least / 100
export const mostToAlipay = withdrawalLimits.alipay.most / 100

/** As on a bank statement: "1,234.50". */
export const moneyText = (amount: number | string | undefined) => transformMoney(formatMoney(amount))

export const tooMuch = (available: number) =>
  `您的可提现金额为${moneyText(available)}(超出账户余额和预估收益金额部分不可提现)`

export const isTooLittleForCard = (amount: number) => amount < leastToCard

interface Corrections {
  /** More than Alipay pays goes to the bank card. */
  useCard: () => void
  explain: (text: string) => void
}

/** What a typed amount must keep to. An unknown balance limits nothing. */
export function typedLimits(way: number, balance = Infinity, { useCard, explain }: Corrections): Limit[] {
  const toBalance: Limit = { above: balance, becomes: balance, tell: () => explain(tooMuch(balance)) }
  return way === payTypes.bankCard
    ? [{ below: leastToCard, becomes: 0, tell: `银行卡提现金额不能低于${leastToCard}元` }, toBalance]
    : [{ above: mostToAlipay, tell: useCard }, toBalance]
}

/** What "everything" means for Alipay. */
export const alipayLimits: Limit[] = [
  { below: leastToAlipay, becomes: 0, tell: `每次提现金额最低为${leastToAlipay}元！` },
  { above: mostToAlipay, becomes: mostToAlipay, tell: `每次提现金额最高为${mostToAlipay}元！` },
]

interface Attempt {
  way: number
  amount: number
  /** What the account holds, and what of it can be withdrawn. Unknown balances limit nothing. */
  total?: number
  withdrawable?: number
  staff: Pick<StaffInfo, 'is_information_complete' | 'alipay_openid'>
  card?: BankCard
}

export type Obstacle = 'name' | 'alipay' | 'card' | 'least' | 'total' | 'balance' | 'most'

/** What keeps a withdrawal from being asked for; the first thing counts. */
export function obstacleTo(attempt: Attempt): Obstacle | undefined {
  const { way, amount, total = Infinity, withdrawable = Infinity, staff, card } = attempt
  const toCard = way === payTypes.bankCard
  if (amount >= namedFrom / 100 && Number(staff.is_information_complete) !== 1) return 'name'
  if (!toCard && !staff.alipay_openid) return 'alipay'
  if (toCard && !card) return 'card'
  if (toCard && isTooLittleForCard(amount)) return 'least'
  if (toCard && amount > total) return 'total'
  if (amount > roundTo(withdrawable, 2)) return 'balance'
  return !toCard && amount > mostToAlipay ? 'most' : undefined
}

/** The first and the last character of a name; of a short one the first alone. */
export const maskedName = (name: string) =>
  name.length > 2 ? name[0] + '*'.repeat(name.length - 2) + name.at(-1) : name && `${name[0]}*`

export const cardLabel = ({ account_holder, bank_card_number }: BankCard) =>
  `${maskedName(account_holder)}（${bank_card_number.slice(-4)}）`
