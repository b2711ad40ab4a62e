import { isBankCard, isMobileNumber } from '@/common/util/checks'
import type { BankCard } from '@contract/money'

export interface CardForm {
  branchName: string
  cardNo: string
  phone: string
  city: string
}

interface Field {
  name: keyof CardForm
  label: string
  /** The most digits of a number. */
  digits?: number
  phone?: boolean
  accepts?: (text: string) => boolean
  wrong?: string
}

/** In the order in which they are checked. */
export const fields: Field[] = [
  { name: 'branchName', label: '支行信息' },
  { name: 'cardNo', label: '银行卡号', digits: 19, accepts: isBankCard, wrong: '银行卡号格式不正确' },
  { name: 'phone', label: '绑定手机号', phone: true, accepts: isMobileNumber, wrong: '手机号格式不正确' },
  { name: 'city', label: '开户地' },
]

/** What is wrong with the first field that can't stay as it is. */
export function problemOf(form: CardForm) {
  for (const { name, label, accepts = () => true, wrong = '' } of fields) {
    if (!form[name].trim()) return `请输入${label}`
    if (!accepts(form[name])) return wrong
  }
  return ''
}

export const formOf = (card: Partial<BankCard> = {}): CardForm => ({
  branchName: card.branch_information ?? '',
  cardNo: card.bank_card_number ?? '',
  phone: card.bind_mobile_number ?? '',
  city: card.place_account_opening ?? '',
})
